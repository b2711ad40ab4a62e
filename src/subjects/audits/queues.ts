/*
 * Describes the queues that an agent works through and how each loads a page of cards. Merchants'
 * applications and tasks are requested here and mapped by `entryCard` and `taskCard`; complaints
 * and reports come from `disputeQueue`. All of them answer in the same shape, so a caller can
 * treat every kind alike.
 */
import { pageFor } from '@contract/tasks/firstVersion'
import { $http } from '@/services'
import type { ApiResponse, PageResult } from '@contract/envelope'
import { statesToAudit, type EntryState } from '@contract/merchants'
import { auditQueues, type AuditedEntry, type AuditedTask } from '@contract/tasks/audits'
import { taskStates } from '@contract/tasks/tasks'
import { cards, entryBadges, taskBadges, type Asked, type AuditCard } from './card'
import { disputeQueue } from './disputeQueue'

export interface Queue {
  index: number
  title: string
  page: (asked: Asked) => Promise<ApiResponse<PageResult<AuditCard>>>
}

function entryCard(entry: AuditedEntry): AuditCard {
  const { id, contact_number, company_address, payment_time } = entry
  // Type 0 is a person, who is the contact under their own name; a company gives its linkman
  // instead. After the conversion "0" and 0 mean the same, and so does null.
  const isPerson = Number(entry.entry_type) === 0
  // Converted before the lookup, because `includes` compares strictly and wouldn't find a state
  // that came as text.
  const state = Number(entry.state) as EntryState
  const waits = statesToAudit.includes(state)
  return {
    id,
    title: `${isPerson ? '个人' : '企业'}入驻申请`,
    badge: entryBadges[state],
    rows: [
      { label: '联系人', text: isPerson ? entry.name : entry.linkman },
      { label: '联系电话', text: contact_number },
      { label: '联系地址', text: company_address },
      { label: '创建时间', text: payment_time ?? '' },
    ],
    isDone: !waits,
    action: waits ? '去审核' : '去查看',
    page: { name: 'entryAudit', params: { id } },
  }
}

function taskCard(task: AuditedTask): AuditCard {
  const { id, task_status: status, approval_time } = task
  // Only a task in the audit state still waits; with any other status the card counts as done and
  // its button merely offers a look. The comparison is strict and nothing is converted, so the
  // status has to arrive in the same type as taskStates.
  const waits = status === taskStates.audit
  return {
    id,
    title: '工作审核',
    badge: taskBadges[status],
    rows: [
      { label: '工作类型', text: task.task_type_name },
      { label: '工作标题', text: task.task_title },
      { label: '商家名称', text: task.merchant_name },
      { label: '创建时间', text: task.createTimeHmS },
      ...(approval_time ? [{ label: '审核时间', text: approval_time }] : []),
    ],
    isDone: !waits,
    action: waits ? '去审核' : '去查看',
    page: { name: pageFor(task, 'taskAuditNew'), params: { id } },
  }
}

/** What an agent works through, by kind. */
export const queues: Queue[] = [
  {
    index: auditQueues.entries,
    title: '入驻审核',
    // The question goes out as it is, with its state, whereas the dispute queues translate the
    // state first.
    page: (asked) => cards($http.post('/customer/service/enter/list', asked), entryCard),
  },
  {
    index: auditQueues.tasks,
    title: '工作审核',
    page: (asked) => cards($http.post('/customer/service/task/list', asked), taskCard),
  },
  { index: auditQueues.complaints, title: '投诉处理', page: disputeQueue('complaint') },
  { index: auditQueues.reports, title: '举报处理', page: disputeQueue('report') },
]
