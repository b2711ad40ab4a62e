import type { NavigationRequest } from '@/common/service/router'
import {
  complaintStates,
  reportStates,
  seniorMarks,
  appealStates,
  type WorkOrder,
  type AppealState,
  type ComplaintState,
  type ReportState,
} from '@contract/disputes/workOrders'
import { resultForms } from './resultForms'
import { sidesOf, talentIn } from './sides'

type Code = 'complaint_status' | 'state' | 'status' | 'advanced_status'
type Row = { label: string; text: string }

/** What tells the pages of the kinds of work orders apart; `WorkOrderView` draws them all. */
export interface OrderPage {
  /** Stands before the number. */
  title: string
  /** What the text of the filing side is called. */
  said: string
  pay: 'each' | 'total'
  rows: (order: WorkOrder) => Row[]
  progress: Code
  steps: (order: WorkOrder) => string[]
  /** How many steps each code has reached, counted from 0. Codes that aren't here leave it where it is. */
  reached: Partial<Record<ComplaintState | ReportState | AppealState, number>>
  /** Whoever looks at it takes it up, which moves a code on to this one. */
  takesUp?: { code: Exclude<Code, 'status'>; to: number }
  /** The penalty that was decided before belongs to it. */
  showsFormer?: boolean
  /** What was decided, and in the end what holds. */
  showsOutcome?: boolean
  writes?: { as: 0 | 1; placeholder: string; missing?: string }
  result?: { isOpen: (order: WorkOrder) => boolean; page: (order: WorkOrder) => NavigationRequest }
}

const { filed, accepted, handled, proposed, done } = complaintStates

const forAgents = (kind: string) => (order: WorkOrder) => [
  { label: '技能', text: '无' },
  { label: kind, text: order.task_type_name },
  { label: '商家', text: order.merchantName },
]
const forSeniors = (order: WorkOrder) => [
  { label: '简介', text: order.overview },
  { label: '难度', text: order.name },
  { label: '分类', text: order.task_type_name },
]
const forSides = (order: WorkOrder) => [
  { label: '简介', text: order.overview },
  { label: '时间', text: `${order.estimated_time}${order.expected_time_unit}` },
  { label: '难度', text: order.NAME },
]

const complaint = {
  title: '投诉工单：',
  said: '投诉说明',
  progress: 'complaint_status',
  steps: () => ['已受理', '处理中', '等待用户确认结果', '处理完成'],
  reached: { [filed]: -1, [accepted]: 0, [handled]: 1, [proposed]: 2, [done]: 4 },
  takesUp: { code: 'complaint_status', to: handled },
} as const

/** Whoever knows the result has nothing to add. */
export const hasEnded = ({ complaint_status, state }: WorkOrder) =>
  Number(complaint_status) === done || Number(state) === reportStates.done

/** Staff have nothing more to decide on this page, though others may. */
export const isDecided = ({ result }: OrderPage, order: WorkOrder) => (result ? !result.isOpen(order) : hasEnded(order))

const reportSteps = () => ['已受理', '处理中', '处理完成']

export const orderPages = {
  complaint: {
    ...complaint,
    pay: 'each',
    rows: (order) => [...forAgents('工作类型')(order), talentIn(order)],
    showsOutcome: true,
    writes: { as: 0, placeholder: '输入您的反馈...' },
    result: {
      isOpen: resultForms.complaint.isOpen,
      page: ({ id }) => ({ name: 'complaint-penaltyResult', params: { id } }),
    },
  },
  seniorComplaint: {
    ...complaint,
    pay: 'total',
    rows: (order) => [...forSeniors(order), ...sidesOf(order)],
    showsOutcome: true,
    writes: { as: 0, placeholder: '输入反馈' },
    result: {
      isOpen: resultForms.seniorComplaint.isOpen,
      page: ({ id, parent_id }) => ({ name: 'advancedComplaint', params: { id, parent_id } }),
    },
  },
  /** As the two sides see it. */
  merchantComplaint: {
    ...complaint,
    pay: 'total',
    rows: forSides,
    steps: ({ type }) => ['已受理', '处理中', Number(type) === 0 ? '等待商家确认结果' : '等待用户确认结果', '处理完成'],
    reached: { ...complaint.reached, [proposed]: 1 },
    takesUp: undefined,
    showsOutcome: true,
    writes: { as: 1, placeholder: '输入反馈' },
  },
  report: {
    title: '举报工单：',
    said: '举报说明',
    pay: 'each',
    rows: forAgents('任务类型'),
    progress: 'state',
    steps: reportSteps,
    reached: {
      [reportStates.filed]: -1,
      [reportStates.accepted]: 0,
      [reportStates.handled]: 1,
      [reportStates.done]: 2,
    },
    takesUp: { code: 'state', to: reportStates.handled },
    showsOutcome: true,
    result: {
      isOpen: resultForms.report.isOpen,
      page: ({ id, reason_for_complaint: violation_type }) => ({
        name: 'complaint-reportPenaltyResult',
        params: { id, violation_type },
      }),
    },
  },
  /** A report as senior staff see it. */
  advancedReport: {
    title: '举报工单：',
    said: '举报说明',
    pay: 'total',
    rows: forSides,
    progress: 'status',
    steps: reportSteps,
    reached: { [filed]: -1, [accepted]: 0, [handled]: 1, [done]: 4 },
    result: {
      isOpen: resultForms.report.isOpen,
      page: ({ id }) => ({ name: 'complaint-reportPenaltyResult', params: { id } }),
    },
  },
  grievance: {
    title: '申诉工单：',
    said: '申诉原因',
    pay: 'total',
    rows: forSeniors,
    progress: 'state',
    steps: () => ['已受理', '申诉中', '处理完成'],
    reached: {
      [appealStates.filed]: -1,
      [appealStates.accepted]: 0,
      [appealStates.handled]: 1,
      [appealStates.done]: 2,
    },
    takesUp: { code: 'advanced_status', to: seniorMarks.takenUp },
    showsFormer: true,
    showsOutcome: true,
    writes: { as: 0, placeholder: '输入反馈', missing: '请输入您要反馈的内容哟~' },
    result: {
      isOpen: resultForms.appeal.isOpen,
      page: ({ id, parent_id }) => ({
        name: 'advancedReporting',
        params: { id, parent_id },
      }),
    },
  },
} satisfies Record<string, OrderPage>
