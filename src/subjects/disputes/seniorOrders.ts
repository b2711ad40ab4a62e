import { $http, $Router } from '@/services'
import { disputeKinds as kinds, type DisputeKind } from '@contract/disputes/complaints'
import { complaintStates, seniorMarks, type WorkOrder } from '@contract/disputes/workOrders'
import { hasEnded } from './orderPages'
import { sidesOf } from './sides'

/** What reaches senior staff, as their lists show it: appeals, and complaints about which agents propose something. */
interface SeniorKind {
  delivery_type: DisputeKind
  /** Of the page with all of them. */
  listTitle: string
  title: string
  word: string
  shown: (order: WorkOrder) => string
  isNew: (order: WorkOrder) => boolean
  page: 'grievance' | 'seniorComplaint'
}

/** By the number that pages pass on as `currentIndex`. */
export const seniorKinds: SeniorKind[] = [
  {
    delivery_type: kinds.appeal,
    listTitle: '申诉列表',
    title: '申诉处理-客服',
    word: '申诉',
    shown: ({ advancedStatusShow }) => advancedStatusShow,
    isNew: ({ advanced_status }) => Number(advanced_status) === seniorMarks.fresh,
    page: 'grievance',
  },
  {
    delivery_type: kinds.seniorComplaint,
    listTitle: '投诉列表',
    title: '投诉处理—客服',
    word: '投诉',
    shown: ({ complaintStatus }) => complaintStatus,
    isNew: ({ complaint_status }) => Number(complaint_status) === complaintStates.filed,
    page: 'seniorComplaint',
  },
]

const kindOf = ({ delivery_type }: WorkOrder) =>
  seniorKinds.find((kind) => kind.delivery_type === Number(delivery_type))!

export function seniorRows(order: WorkOrder) {
  const { word, delivery_type } = kindOf(order)
  return [
    { label: '工单号', text: order.work_order },
    { label: `${word}原因`, text: order.explain },
    ...(delivery_type === kinds.seniorComplaint ? sidesOf(order) : [{ label: '申诉用户', text: order.userName }]),
    { label: `${word}时间`, text: order.create_time },
    ...(order.approval_time ? [{ label: '处理时间', text: order.approval_time }] : []),
  ]
}

/** Whoever can't decide about one only looks at it. */
const isToDo = (order: WorkOrder) => !order.needs_other_staff && kindOf(order).isNew(order)

/** Whoever opens a new one has it in hand; the page doesn't wait for the server to know. */
export function openSeniorOrder(order: WorkOrder) {
  const { id } = order
  const { page } = kindOf(order)
  $http.post('/complaints/updateApprovaltime', { id }).catch(() => {})
  if (isToDo(order)) {
    $http.post('/complaints/taskComplaintFormUpdateStatus', { id, advanced_status: seniorMarks.opened }).catch(() => {})
  }
  $Router.push({ name: page, params: { id } })
}

export const seniorLook = (order: WorkOrder) => {
  const { title, shown } = kindOf(order)
  const isDone = hasEnded(order)
  return {
    title: title + order.job_id,
    shown: shown(order),
    isDone,
    /** Also once it has been opened. */
    waits: !isDone && !order.needs_other_staff,
    action: isToDo(order) ? '去处理' : '去查看',
  }
}
