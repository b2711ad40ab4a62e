/*
 * Checks the page and the opening tab that taskPage picks for a task by its stage and version.
 */
import { expect, test } from 'vitest'
import type { TaskRow } from '@contract/tasks/tasks'
import { taskPage } from './stages'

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
  expect(page).toMatchObject({ name, params: { id: 't' } })
  // Compared apart from the object above so that undefined counts too: the wizard pages must carry
  // no tab, while a stage without its own tab, such as 30 or 70, must give 0.
  expect(page.params?.currentIndex).toBe(currentIndex)
})
