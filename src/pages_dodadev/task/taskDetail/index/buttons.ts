import type { PointsTaskState } from '@contract/tasks/points'

export type FooterButton = 'getConsult' | 'onReceive' | 'onSubmit' | 'onEdit'

const next: Record<PointsTaskState, FooterButton | undefined> = {
  已领取: 'onSubmit',
  待审核: undefined,
  已通过: undefined,
  退回: 'onEdit',
  未通过: undefined,
}

/** What the user can do with the task. Without a state it has not been claimed. */
export function showButtons(state?: PointsTaskState): FooterButton[] {
  const own = state ? next[state] : 'onReceive'
  return own ? ['getConsult', own] : ['getConsult']
}
