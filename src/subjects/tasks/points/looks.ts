import { $Router } from '@/services'
import type { PointsTask, PointsTaskState } from '@contract/tasks/points'

const colors: Record<PointsTaskState, string> = {
  已领取: '#46ADFF',
  待审核: '#FE0100',
  已通过: '#0DC748',
  退回: '#FE0100',
  未通过: '#ADADAD',
}

const stateColor = (state: string) => colors[state as PointsTaskState] as string | undefined

/** How far the user is with a task, or what can be done about that. */
export function lookOf({ state, is_it_over }: Pick<PointsTask, 'state' | 'is_it_over'>) {
  const text = state || (is_it_over ? '已结束' : '去领取')
  return { text, color: stateColor(text) ?? (is_it_over ? '#ADADAD' : 'var(--orange)') }
}

export const onTaskItem = ({ id }: Pick<PointsTask, 'id'>) => $Router.push({ name: 'taskDetail', params: { id } })
