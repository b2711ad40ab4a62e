import type { Endpoint } from '../envelope'
import type { ComplaintFormDialogue } from './workOrders'

/** What senior staff work through, by its number in the address of their page. */
export const problemKinds = { appeals: 0, complaints: 1, suggestions: 2 } as const

/** `delivery_type`: what kind of work order it is. */
export const disputeKinds = { complaint: 0, report: 1, appeal: 2, seniorComplaint: 3 } as const
export type DisputeKind = (typeof disputeKinds)[keyof typeof disputeKinds]

/** A work order about a task: one side complains about the other, or reports it. */
export interface TaskComplaintForm {
  id: string
  /** Who complains, and about whom. */
  user_id: string
  complaint_id: string
  task_id: string
  reason_for_complaint: string | null
  explain: string
  /** Comma-joined addresses. */
  picture: string
  /** 0 a talent about the merchant, 1 a merchant about a talent. */
  type: number
  delivery_type: DisputeKind
  create_time: string
}

/** `status` of a `TaskComplaint`. */
export const taskComplaintStates = {
  /** The merchant can still take it back. */
  open: 0,
  withSeniors: 1,
  ended: 2,
} as const
export type TaskComplaintState = (typeof taskComplaintStates)[keyof typeof taskComplaintStates]

/** A complaint as the task's merchant reads it among the talents of the task. */
export interface TaskComplaint {
  id: string
  time: string
  complaintContent: string
  /** Comma-joined addresses. */
  attachment: string
  /** 2 about the merchant, 1 the merchant's own. */
  type: 1 | 2
  status: TaskComplaintState
  /** The other side. */
  avatar: string
  nickname: string
  childPage: { records: Pick<ComplaintFormDialogue, 'type' | 'by_merchant' | 'content' | 'picture'>[] }
}

/** What the merchant asks for a complaint of their own. */
export const complaintRequests = { solved: 10, withdrawn: 20 } as const
export type ComplaintRequest = (typeof complaintRequests)[keyof typeof complaintRequests]

/** How long the reasons of a complaint, a report or an appeal may be, and what is said about them later. */
export const disputeLimits = { explain: 500, content: 500 } as const

export interface ComplaintsApi {
  /** The reasons to choose from: `type` -1 to report, -2 for a talent's complaint, -3 for a merchant's. */
  'POST /customer/service/complaint/type': Endpoint<{ type: number | null }, { value: string; name: string }[]>
  /** Whether the caller may still complain about, or report, this task. */
  'GET /complaints/getRepetitionData': Endpoint<
    {
      user_id: string
      task_id: string
      delivery_type: DisputeKind
      /** Merchants complain about each talent once. */
      complaint_id?: string
    },
    boolean
  >
  'POST /complaints/saveComplaint': Endpoint<Omit<TaskComplaintForm, 'id' | 'create_time'>, TaskComplaintForm>
  /** Passes a new work order on to customer service. */
  'GET /customer/service/uin/id/add': Endpoint<{ id: string }, null>

  /** A merchant's complaint about a talent: `taskId` and `userId` come from the page that led there. */
  'GET /common/tasks/complaint': Endpoint<
    { taskId?: string; userId?: string; type: 1; content: string; attachmentUrl: string },
    null
  >
  'GET /common/tasks/changeTaskComplaintStatus': Endpoint<{ complaintId: string; status: ComplaintRequest }, null>
}

declare module '../envelope' {
  interface Api extends ComplaintsApi {}
}
