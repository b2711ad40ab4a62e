import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { Merchant } from '../merchants'
import type { Yuan } from '../money'
import type { TaskState } from './tasks'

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
> & { state: number }

/** An agent's own record: a row of the table "KFXX", found by its `user_id`. */
export interface AgentRecord {
  id: string
  user_id: string
  name: string
  job_id: string
  /** 0 on duty, 1 frozen, 2 left. */
  state: number
  /** 0 online, 1 offline. */
  working_state: number
  /** The ids of the agent's roles, comma-joined; "0" for none. */
  customer_service_role: string
}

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

  /** In per cent. */
  'GET /customer/service/favorableRate': Endpoint<Nothing, { scoreAvg: number }>
  /** What the agent has earned so far, and what today is expected to add. */
  'GET /customer/service/anticipatedRevenue': Endpoint<
    { customer_service_id: string },
    { incomes: Yuan; predictMonet: Yuan }
  >
  'POST /customer/service/working/state/edit': Endpoint<{ id: string; working_state: 0 | 1 }, null>
}

declare module '../envelope' {
  interface Api extends AuditsApi {}
}

declare module '../forms/tables' {
  interface TableRecords {
    KFXX: AgentRecord
  }
}
