/*
 * Checks which page a talent lands on for a task or a take, by its version, state and kind of
 * work. `taskPage` and `takePage` are fed with minimal rows.
 */
import type { TakeState } from '@contract/tasks/takes'
import { expect, it } from 'vitest'
import { takePage, taskPage } from './pages'

const row = { id: '7', taskId: '3', task_classification: '', product_id: '' }
const opened = (task_function_version: number, status: number) =>
  takePage({ ...row, task_function_version, status: status as TakeState })

// States 0 and 20 lead back to the page of the task; 99 shows that a state outside `beforeWork`
// opens the work details.
it.each([
  [0, 'bountyTaskIndexNew', 'bountyTaskIndex'],
  [20, 'bountyTaskIndexNew', 'bountyTaskIndex'],
  [10, 'myTasksDetailsnew', 'myTasksDetails'],
  [22, 'myTasksDetailsnew', 'myTasksDetails'],
  [99, 'myTasksDetailsnew', 'myTasksDetails'],
])('opens a take at %i in the pages of its version', (status, current, first) => {
  const params = { taskId: '3', feedbackId: '7' }
  expect([opened(1, status), opened(0, status)]).toEqual([
    { name: current, params },
    { name: first, params },
  ])
})

// The classification is looked at before the state, so 0, 10 and 22 give the same page.
it('opens work for goods in a page of its own, however it stands', () => {
  const goods = { ...row, task_function_version: 1, task_classification: '2', product_id: '5' }
  const page = { name: 'myTasksTaskDetail', params: { feedbackId: '7', goodsId: '5' } }
  expect(([0, 10, 22] as const).map((status) => takePage({ ...goods, status }))).toEqual([page, page, page])
})

it('opens a task that was found in the page of its version', () => {
  expect([1, 0].map((task_function_version) => taskPage({ id: '3', task_function_version }).name)).toEqual([
    'bountyTaskIndexNew',
    'bountyTaskIndex',
  ])
})
