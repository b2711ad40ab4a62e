import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { Yuan } from '../money'
import type { DisputeKind, TaskComplaintForm } from './complaints'

/** `complaint_status` of a complaint, and of the senior complaint that its proposal becomes. */
export const complaintStates = { filed: 0, accepted: 10, handled: 20, proposed: 30, done: 40 } as const
export type ComplaintState = (typeof complaintStates)[keyof typeof complaintStates]

/** `state` of a report. */
export const reportStates = { filed: 0, accepted: 10, handled: 20, decided: 30, appealed: 40, done: 50 } as const
export type ReportState = (typeof reportStates)[keyof typeof reportStates]

/** `state` of an appeal. A senior complaint is done at 50 as well. */
export const appealStates = { filed: 0, accepted: 10, handled: 40, done: 50 } as const
export type AppealState = (typeof appealStates)[keyof typeof appealStates]

/** `advanced_status`: how far senior staff have come with what reaches them. */
export const seniorMarks = { fresh: 0, opened: 10, takenUp: 30 } as const
export type SeniorMark = (typeof seniorMarks)[keyof typeof seniorMarks]

/** A work order as staff and its two sides read it, in lists and alone. */
export interface WorkOrder extends TaskComplaintForm {
  /** The number that people tell each other. */
  work_order: string
  /** What an appeal or a senior complaint follows up. */
  parent_id: string | null
  /** The agent who handles it, or has handled what it follows up. */
  customer_service_id: string | null
  job_id: string
  approval_time: string | null
  /** The reader has decided what it follows up, so it waits for somebody else. */
  needs_other_staff: boolean

  complaint_status: ComplaintState
  state: ReportState | AppealState
  advanced_status: SeniorMark
  /** A report's progress in the steps of a complaint. */
  status: ComplaintState | ReportState
  /** The same in words. */
  complaintStatus: string
  advancedStatusShow: string
  statusShow: string

  /** Who has filed it; empty for whom a report is about. */
  drivingUserName: string
  drivingMerchantName: string
  userName: string
  /** Whom it is about. */
  passiveUserName: string
  passiveMerchantName: string
  passiveName: string
  merchant_uinid: string
  merchantName: string
  merchantAvatar: string
  /** For staff, who ring up both sides. */
  merchantPhone: string
  userPhone: string

  /** In lists the reason that was chosen, alone the task's difficulty. */
  name: string
  NAME: string
  task_title: string
  task_total: Yuan
  /** The most that interactions add to the pay of one talent. */
  interaction_pay: Yuan
  overview: string
  task_type_name: string
  estimated_time: number
  expected_time_unit: string
  is_level_system_task: number
  salaryType: number
  minimumWage: string
  maximumSalary: string
  salaryUnit: string
}

export interface ComplaintFormDialogue {
  id: string
  task_complaint_form_id: string
  /** 0 customer service, 1 one of the two sides. */
  type: number
  /** 1 when the side is the merchant. */
  by_merchant: number
  content: string
  /** What proves it: addresses, comma-joined. */
  picture: string
  dialog_type: number
  create_time: string
}

interface OrderList extends PageRequest {
  delivery_type: DisputeKind
  search?: string
  /** "all" lists what is done as well. */
  allDate?: 'all' | ''
  /** Agents are shown their own work orders, whatever these say. */
  customer_service_id?: string
  state?: string
  tableName?: string
}

/** Exactly one of the three codes. */
interface StatusChange {
  id: string
  complaint_status?: ComplaintState
  state?: ReportState
  advanced_status?: SeniorMark
  /** Why a penalty is appealed. */
  explain?: string
}

/** Of one answer in the dialogue. */
export const mostProofs = 6

export interface WorkOrdersApi {
  'GET /complaints/taskComplaintFormPage': Endpoint<OrderList, PageResult<WorkOrder>>
  'GET /complaints/taskComplaintFormInfo': Endpoint<{ complaint_form_id: string }, WorkOrder>
  'POST /complaints/taskComplaintFormUpdateStatus': Endpoint<StatusChange, boolean>
  /** Notes when staff have opened it first. */
  'POST /complaints/updateApprovaltime': Endpoint<{ id: string }, null>
  'POST /complaints/saveComplaintFormDialogue': Endpoint<
    Pick<ComplaintFormDialogue, 'task_complaint_form_id' | 'type' | 'content' | 'dialog_type'> & { picture?: string },
    boolean
  >
  'GET /complaints/complaintFormDialoguePage': Endpoint<
    PageRequest & { task_complaint_form_id: string; dialog_type: number },
    PageResult<ComplaintFormDialogue>
  >
  /** The reported side accepts the penalty. */
  'POST /operation/task/giveUp': Endpoint<{ id: string }, null>
}

declare module '../envelope' {
  interface Api extends WorkOrdersApi {}
}
