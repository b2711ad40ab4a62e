/*
 * Checks where a task leads its merchant, first from a list row by stage and version, then from an
 * old message by the task's present state. Version 0 must give the older page names.
 */
import { expect, test } from 'vitest'
import type { TaskRow, TaskState } from '@contract/tasks/tasks'
import { pageOnceLive, pageOnceSent, taskPage } from './pages'

test.each([
  [0, 1, 'toBePublishedNew', undefined],
  [20, 0, 'toBePublished', undefined],
  [90, 1, 'toBePublishedNew', undefined],
  [10, 1, 'createPostTask', undefined],
  [10, 0, 'postTask', undefined],
  [30, 1, 'newTasksDetail', 0],
  [40, 1, 'newTasksDetail', 1],
  [45, 0, 'tasksDetail', 4],
  [70, 1, 'newTasksDetail', 0],
  [50, 0, 'tasksDetail', 0],
])('a task at %i of version %i goes on in %s', (status, task_function_version, name, currentIndex) => {
  const row = { id: 't', status, task_function_version } as TaskRow
  const page = taskPage(row, { memberStatus: 1, unused_gift_money: 5 })
  // A row with undefined leaves currentIndex unchecked here, since toMatchObject passes over what
  // isn't named.
  expect(page).toMatchObject({ name, params: { id: 't', ...(currentIndex !== undefined && { currentIndex }) } })
})

// A release time alone opens the live page, even at 20 where the task is waiting again; the bin
// (50 with 1) or cancellation (90) prevents it. The sent page depends on the state only, so a
// binned task still gets it.
test.each<[TaskState, string | null, number, string | undefined, string | undefined]>([
  [0, null, 0, 'toBePublishedNew', undefined],
  [10, null, 0, undefined, undefined],
  [20, null, 0, 'toBePublishedNew', undefined],
  [20, '2026-01-01 01:00:00', 0, 'toBePublishedNew', 'newTasksDetail'],
  [50, '2026-01-01 01:00:00', 1, 'toBePublishedNew', undefined],
  [90, '2026-01-01 01:00:00', 0, undefined, undefined],
])(
  'an old message about a task now at %i, live since %s, in the bin %i',
  (task_status, release_time, recycle_bin, sent, live) => {
    const task = { id: 't', task_status, release_time, recycle_bin }
    expect([pageOnceSent(task)?.name, pageOnceLive(task)?.name]).toEqual([sent, live])
  },
)
