import type { PointsTaskState } from '@contract/tasks/points'

export type FooterButton = 'getConsult' | 'onReceive' | 'onSubmit' | 'onEdit'

const next: Partial<Record<PointsTaskState, FooterButton>> = { 已领取: 'onSubmit', 退回: 'onEdit' }

/** What the user can do with the task. Without a state it has not been claimed. */
export function showButtons(state?: PointsTaskState): FooterButton[] {
  const own = state ? next[state] : 'onReceive'
  return own ? ['getConsult', own] : ['getConsult']
}
