/*
 * Checks which actions a task offers by state and bin flag. Order counts, as toEqual compares
 * lists place by place: 'again' has to follow 'remove' or 'restore'.
 */
import { expect, test } from 'vitest'
import type { TaskState } from '@contract/tasks/tasks'
import { actionsOf } from './buttons'

test.each<[TaskState, number, string[]]>([
  [0, 0, ['cancel']],
  [20, 0, ['cancel', 'publish']],
  [10, 0, ['remove', 'again']],
  [10, 1, ['restore', 'again']],
  [90, 0, ['remove', 'again']],
  [90, 1, ['restore']],
  [50, 1, ['restore']],
  [50, 0, []],
  [31, 0, []],
])('a task at %i, in the bin %i, offers %j', (task_status, recycle_bin, actions) => {
  expect(actionsOf({ task_status, recycle_bin })).toEqual(actions)
})
