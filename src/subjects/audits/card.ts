import type { NavigationRequest } from '@/common/service/router'
import type { ApiResponse, PageRequest, PageResult } from '@contract/envelope'
import { entryStates, type EntryState } from '@contract/merchants'
import { taskStates, type TaskState } from '@contract/tasks/tasks'

/** One thing that waits for an agent or was decided by one, as its card shows it. */
export interface AuditCard {
  id: string
  title: string
  badge?: keyof typeof badges
  rows: { label: string; text: string }[]
  /** Nothing more has to be decided. */
  isDone: boolean
  /** What the button says. */
  action: string
  page: NavigationRequest
  /** What has to succeed before the page opens. */
  before?: () => Promise<unknown>
}

export const badges = {
  waiting: { text: '待审核', color: 'amber' },
  rejected: { text: '未通过', color: 'red' },
  passed: { text: '已通过', color: 'green' },
  cancelled: { text: '已取消', color: 'grey' },
  filed: { text: '待处理', color: 'amber' },
  handled: { text: '处理中', color: 'green' },
  decided: { text: '处理结果', color: 'red' },
}

/** What has become of a merchant's papers. */
export const entryBadges = {
  [entryStates.applied]: 'waiting',
  [entryStates.rejected]: 'rejected',
  [entryStates.approved]: 'passed',
  [entryStates.changed]: 'waiting',
} as const satisfies Record<EntryState, AuditCard['badge']>

/** What has become of a task that was sent to the audit. */
export const taskBadges = {
  [taskStates.audit]: 'waiting',
  [taskStates.rejected]: 'rejected',
  [taskStates.approved]: 'passed',
  [taskStates.stopped]: 'passed',
  [taskStates.finished]: 'passed',
  // Whatever was decided before, merchants may take their work back.
  [taskStates.cancelled]: 'cancelled',
} as const satisfies Record<TaskState, AuditCard['badge']>

/** `state` "0" asks for what waits, "" for everything. */
export interface Asked extends PageRequest {
  state: '0' | ''
  search: string
  customer_service_id: string
}

export async function cards<Item>(answer: Promise<ApiResponse<PageResult<Item>>>, cardOf: (item: Item) => AuditCard) {
  const { result, ...envelope } = await answer
  return { ...envelope, result: { ...result, records: (result?.records ?? []).map(cardOf) } }
}
