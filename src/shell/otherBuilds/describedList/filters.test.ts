/*
 * Checks how `listFilters` joins its sources and which of them it drops when they are empty.
 * `told` turns each filter into a short text, so that order, comparison and value are compared at
 * once.
 */
import { expect, it } from 'vitest'
import { listFilters, stateOfTab } from './filters'

it('asks for what the tab, the search and the host want, in this order', () => {
  const tab = [{ fieldName: 'kind', compareSymbols: 'like' as const, value: 'a' }]
  const wishes = { searchFieldName: 'title', searchValue: '茶', searchModel: { userid: '1' }, extraParam: {} }
  const told = (...filters: ReturnType<typeof listFilters>) =>
    filters.map((one) => `${one.fieldName} ${one.compareSymbols} ${one.value}`)
  expect(told(...listFilters({ ...wishes, tab }))).toEqual(['kind like a', 'title = 茶', 'userid = 1'])
  // An empty state drops the whole of `extraParam`, the month included.
  expect(told(...listFilters({ ...wishes, searchFieldName: '', extraParam: { state: '', month: '2026-01' } }))).toEqual(
    ['userid = 1'],
  )
  // Tab 3 lies past the three listed states and gets the last one. With a state set, even the
  // empty `mobile_code` is sent, compared with "like".
  const extraParam = { state: stateOfTab(3), mobile_code: '' }
  expect(told(...listFilters({ ...wishes, searchValue: '', searchModel: {}, extraParam }))).toEqual([
    'state = 已确认',
    'mobile_code like ',
  ])
})
