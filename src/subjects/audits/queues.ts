import type { NavigationRequest } from '@/common/service/router'
import { $http } from '@/services'
import type { ApiResponse, PageRequest, PageResult } from '@contract/envelope'
import { entryStates } from '@contract/merchants'
import type { AuditedEntry, AuditedTask } from '@contract/tasks/audits'
import { taskStates } from '@contract/tasks/tasks'

/** One thing that waits for an agent or was decided by one, as its card shows it. */
export interface AuditCard {
  id: string
  title: string
  badge?: keyof typeof badges
  rows: { label: string; text: string }[]
  /** Absent while it still has to be decided. */
  isDone: boolean
  page: NavigationRequest
}

export const badges = { waiting: '待审核', rejected: '未通过', passed: '已通过', cancelled: '已取消' }

/** `state` "0" asks for what waits, "" for everything. */
interface Asked extends PageRequest {
  state: '0' | ''
  search: string
  customer_service_id: string
}

export interface Queue {
  /** Its number in the addresses of pages. */
  index: number
  title: string
  page: (asked: Asked) => Promise<ApiResponse<PageResult<AuditCard>>>
}

async function cards<Item>(answer: Promise<ApiResponse<PageResult<Item>>>, cardOf: (item: Item) => AuditCard) {
  const { result, ...envelope } = await answer
  return { ...envelope, result: { ...result, records: (result?.records ?? []).map(cardOf) } }
}

function entryCard(entry: AuditedEntry): AuditCard {
  const { id, contact_number, company_address, payment_time } = entry
  const isPerson = Number(entry.entry_type) === 0
  const state = Number(entry.state)
  const waits = state === entryStates.applied || state === entryStates.changed
  return {
    id,
    title: `${isPerson ? '个人' : '企业'}入驻申请`,
    badge: waits ? 'waiting' : state === entryStates.rejected ? 'rejected' : 'passed',
    rows: [
      { label: '联系人', text: isPerson ? entry.name : entry.linkman },
      { label: '联系电话', text: contact_number },
      { label: '联系地址', text: company_address },
      { label: '创建时间', text: payment_time ?? '' },
    ],
    isDone: !waits,
    page: { name: 'entryAudit', params: { id } },
  }
}

const taskBadges: Record<number, AuditCard['badge']> = {
  [taskStates.audit]: 'waiting',
  [taskStates.rejected]: 'rejected',
  // Whatever was decided before, merchants may take their work back.
  [taskStates.cancelled]: 'cancelled',
}

function taskCard(task: AuditedTask): AuditCard {
  const { id, task_status: status, approval_time } = task
  const waits = status === taskStates.audit
  return {
    id,
    title: '工作审核',
    badge: taskBadges[status] ?? 'passed',
    rows: [
      { label: '工作类型', text: task.task_type_name },
      { label: '工作标题', text: task.task_title },
      { label: '商家名称', text: task.merchant_name },
      { label: '创建时间', text: task.createTimeHmS },
      ...(approval_time ? [{ label: '审核时间', text: approval_time }] : []),
    ],
    isDone: !waits,
    page: { name: Number(task.task_function_version) === 1 ? 'taskAuditNew' : 'taskAudit', params: { id, status } },
  }
}

/** What an agent works through, by kind. */
export const queues: Queue[] = [
  { index: 0, title: '入驻审核', page: (asked) => cards($http.post('/customer/service/enter/list', asked), entryCard) },
  { index: 1, title: '工作审核', page: (asked) => cards($http.post('/customer/service/task/list', asked), taskCard) },
]
