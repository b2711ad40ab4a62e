/*
 * Takes both versions of a task through tabs, menu, offers and questions. In taskOf, 1 leads to
 * the current version and 0 to the first; the work is the same for both, so a difference in offers
 * or questions comes from the version or the list.
 */
import { expect, test } from 'vitest'
import { reviewLists as lists, type MerchantTake } from '@contract/tasks/reviews'
import { taskStates, type Task } from '@contract/tasks/tasks'
import { offersOf } from './buttons'
import { questionOf } from './reasons'
import { firstTab } from './tabs'
import { entriesFor } from './taskMenu'
import { reviewVersions } from './versions'

const taskOf = (task_function_version: number, task_status: number = taskStates.approved) =>
  ({ task_function_version, task_status }) as Task
const take = { status: 10, feedback_deadline: null } as MerchantTake

// Code 0 opens the list that zero names, whereas undefined gives lists.all before zero is looked
// at. That is why the first version opens applications for 0 and everything for undefined.
test.each([
  ['current', 0, lists.all],
  ['current', undefined, lists.all],
  ['current', 1, lists.submissions],
  ['first', 0, lists.applications],
  ['first', undefined, lists.all],
  // Nobody is shown a list that this version hasn't.
  ['first', lists.working, lists.all],
] as const)('the %s page opened with code %s begins with list %i', (version, code, list) => {
  const { tabs, zero } = reviewVersions[version]
  expect(firstTab(code, tabs, zero)).toBe(list)
})

test('what a merchant can decide depends on the version of the work', () => {
  const menu = (...given: Parameters<typeof taskOf>) => entriesFor(taskOf(...given)).map(({ text }) => text)
  // Both entries of the first version's menu need a running task, so a stopped one leaves nothing.
  expect([menu(1), menu(0), menu(0, taskStates.stopped)]).toEqual([
    ['撤销', '工作续费', '反馈导出', '终止'],
    ['更改', '终止'],
    [],
  ])
  expect([offersOf(taskOf(1), take).length, offersOf(taskOf(0), take).length]).toEqual([1, 0])
  // questionOf gives undefined where nothing is asked, and the double negation turns that into
  // false.
  const asks = (version: number, list: number) => !!questionOf('reject', list, take, taskOf(version))
  expect([asks(1, lists.all), asks(0, lists.all), asks(0, lists.applications)]).toEqual([true, false, true])
  const missing = (version: number) => questionOf('return', lists.all, take, taskOf(version))?.missing
  expect([missing(1), missing(0)]).toEqual(['', '请输入退回原因'])
})
