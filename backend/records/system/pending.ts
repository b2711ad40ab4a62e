import { endpoint } from '../../core/endpoint'
import { ordersWaiting } from '../disputes/lists'
import { suggestionsWaiting } from '../people/suggestions'
import { merchantsToAudit, tasksToAudit } from '../tasks/audits'
import { tasksWaiting } from '../tasks/merchantTasks'

/** What waits for the caller. Each kind of work that comes to the platform is added to where it is done. */
endpoint('GET /global/pending', { for: 'user' }, (caller) => {
  const disputes = ordersWaiting(caller)
  return {
    operation: disputes.senior.length + suggestionsWaiting(caller),
    service: merchantsToAudit(caller) + tasksToAudit(caller) + disputes.complaints.length + disputes.reports.length,
    taskCentre: tasksWaiting(caller.id),
  }
})
