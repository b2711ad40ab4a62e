/*
 * Turns complaints and reports into audit cards. Both come from the same address and differ in
 * what the table of kinds holds, such as the field of their state and the rows they show.
 * `disputeQueue` picks a kind and asks for a page of work orders, and `cards` passes each order
 * through `cardOf`.
 */
import { $http } from '@/services'
import { sidesOf } from '@/subjects/disputes/sides'
import { disputeKinds } from '@contract/disputes/complaints'
import { complaintStates, reportStates, type WorkOrder } from '@contract/disputes/workOrders'
import { cards, type Asked, type AuditCard } from './card'

interface Kind {
  title: string
  /** The dictionary of the code that tells how far it has come. */
  tableName: string
  /**
   * Names the field that is read from an order for its state, and also the key under which the new
   * state is sent back.
   */
  code: 'complaint_status' | 'state'
  /** Taken up. */
  handled: number
  page: 'complaint' | 'complaint-report'
  rows: (order: WorkOrder) => AuditCard['rows']
}

const times = (word: string, { create_time, approval_time }: WorkOrder) => [
  { label: `${word}时间`, text: create_time },
  ...(approval_time ? [{ label: '处理时间', text: approval_time }] : []),
]

const kinds: Record<'complaint' | 'report', Kind> = {
  complaint: {
    title: '投诉处理',
    tableName: 'dict_rwtsb_complaint_status',
    code: 'complaint_status',
    handled: complaintStates.handled,
    page: 'complaint',
    rows: (order) => [{ label: '投诉原因', text: order.name }, ...sidesOf(order), ...times('投诉', order)],
  },
  report: {
    title: '举报处理',
    tableName: 'dict_rwtsb_state',
    code: 'state',
    handled: reportStates.handled,
    page: 'complaint-report',
    rows: (order) => [...sidesOf(order, '举报'), ...times('举报', order)],
  },
}

function cardOf(order: WorkOrder, { title, code, handled, page, rows }: Kind): AuditCard {
  const { id, work_order } = order
  const state = Number(order[code])
  const isNew = state === complaintStates.filed
  // The numbers of the states have to rise with the progress, because badge and isDone compare by
  // size. Were `handled` 2, the states 1, 2 and 3 would show as filed, handled and decided.
  return {
    id,
    title,
    badge: state < handled ? 'filed' : state === handled ? 'handled' : 'decided',
    rows: [{ label: '工单号', text: work_order }, ...rows(order)],
    isDone: state > handled,
    action: isNew ? '去处理' : '去查看',
    page: { name: page, params: { id, work_order } },
    /** A new one is the agent's only when the server says so. */
    async before() {
      // Nobody waits for this call and its failure is swallowed, so it can neither delay the page
      // nor keep it shut.
      $http.post('/complaints/updateApprovaltime', { id }).catch(() => {})
      if (!isNew) return true
      const answer = await $http.post('/complaints/taskComplaintFormUpdateStatus', { id, [code]: handled })
      return answer.success && answer.result
    },
  }
}

export const disputeQueue =
  (of: keyof typeof kinds) =>
  ({ state, ...asked }: Asked) => {
    const kind = kinds[of]
    // The asked state itself isn't sent: "0" becomes the table name of the kind, and "" becomes
    // allDate.
    const which = state === '0' ? { tableName: kind.tableName } : ({ allDate: 'all' } as const)
    const answer = $http.get('/complaints/taskComplaintFormPage', {
      ...asked,
      ...which,
      delivery_type: disputeKinds[of],
    })
    return cards(answer, (order) => cardOf(order, kind))
  }
