import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { EntryState, Merchant } from '../merchants'
import type { TaskState } from './tasks'

/** What an agent works through, by its number in the addresses of pages. */
export const auditQueues = { entries: 0, tasks: 1, complaints: 2, reports: 3 } as const

/** A task in the queue of those who audit it. */
export interface AuditedTask {
  id: string
  task_function_version: number
  task_status: TaskState
  task_type_name: string
  task_title: string
  task_number: string
  merchant_name: string
  createTimeHmS: string
  approval_time: string | null
}

/** A merchant's entry in the queue of those who audit it. */
export type AuditedEntry = Pick<
  Merchant,
  'id' | 'entry_type' | 'name' | 'linkman' | 'contact_number' | 'company_address' | 'payment_time'
> & { state: EntryState }

/** `state` "0" lists what waits, "" everything that waits or that the caller has decided. */
type QueueRequest = PageRequest & { state: '0' | ''; search?: string; customer_service_id?: string }

export interface AuditsApi {
  'POST /customer/service/task/list': Endpoint<QueueRequest, PageResult<AuditedTask>>
  'POST /customer/service/enter/list': Endpoint<QueueRequest, PageResult<AuditedEntry>>
  /** `task_status` "20" approves the `version` that was read, "10" rejects it for the reason in `review_remarks`. */
  'POST /customer/service/task/check': Endpoint<
    { id: string; version: number; task_status: '10' | '20'; review_remarks?: string },
    null
  >
}

declare module '../envelope' {
  interface Api extends AuditsApi {}
}
