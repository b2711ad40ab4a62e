import { filesOf } from '@/common/util/uploadFile'
import { disputeKinds, type DisputeKind } from '@contract/disputes/complaints'
import type { Task } from '@contract/tasks/tasks'

interface Kind {
  word: string
  delivery_type: DisputeKind
  /** Which reasons are offered, by who complains. */
  reasons: (complaintType: number) => number | null
  /** Where the pictures are kept. */
  owner: (task: Task, userId: string) => string
  /** What is agreed to with it stays in sight. */
  isPinned: boolean
}

/** A complaint waits for an agreement between two sides, a report is about the task itself. */
export const kinds: Record<'complaint' | 'report', Kind> = {
  complaint: {
    word: '投诉',
    delivery_type: disputeKinds.complaint,
    reasons: (type) => ({ 0: -2, 1: -3 })[type] ?? null,
    owner: (task) => `${task.merchant_id}evaluate`,
    isPinned: true,
  },
  report: {
    word: '举报',
    delivery_type: disputeKinds.report,
    reasons: () => -1,
    owner: (_, userId) => `${userId}resume`,
    isPinned: false,
  },
}

export const targetOf = (kind: Kind, task: Task, userId: string) => filesOf(kind.owner(task, userId))
