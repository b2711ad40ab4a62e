import { roles } from '../../../contract/people/roles'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { ordersWaiting } from '../disputes/lists'
import { whenDone } from '../messages/processingCards'
import { suggestionsWaiting } from '../people/suggestions'
import { tasksToAudit } from '../tasks/audits'
import { tasksWaiting } from '../tasks/merchantTasks'

const merchantsToAudit = () =>
  db.one<{ count: number }>('SELECT count(*) AS count FROM merchants WHERE state IN (0, 3) AND NOT is_fee_due')!.count

whenDone('merchantAudits', () => !merchantsToAudit())

/** What waits for the caller. Each kind of work that comes to the platform is added to where it is done. */
endpoint('GET /global/pending', { for: 'user' }, (caller) => {
  const disputes = ordersWaiting(caller)
  return {
    operation: disputes.senior + suggestionsWaiting(caller),
    service: (caller.roles.includes(roles.entryAudit) ? merchantsToAudit() : 0) + tasksToAudit(caller) + disputes.agent,
    taskCentre: tasksWaiting(caller.id),
  }
})
