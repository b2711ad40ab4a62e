/*
 * Pins the day count of a ban and the labels that an account's card shows, in their order. One
 * plain user and one merchant share the same ban fields and are varied by state and entry type.
 */
import { expect, test } from 'vitest'
import type { UserAccount } from '@contract/people/bans'
import { accountRows, daysOf, type Account } from './accounts'

// Both ends count: 27 February to 1 March 2026 is two days apart, so 3. An empty end gives 0
// instead of a count.
test.each([
  ['2026-03-05', '2026-03-05', 1],
  ['2026-03-01', '2026-03-08', 8],
  ['2026-02-27', '2026-03-01', 3],
  ['2026-03-01', '', 0],
])('from %s to %s are %i days', (first, last, days) => expect(daysOf(first, last)).toBe(days))

const account: Omit<UserAccount, 'phone' | 'job_date'> = {
  id: '1',
  name: '岚记点心',
  state: 1,
  reason_for_suspension: '拒绝结算',
  sealing_operation_name: '许宁',
  start_time_sealing: '2026-03-01 00:00:00',
  end_time_sealing: '2026-03-08 23:59:59',
  sealing_operation_time: null,
}
const merchant = {
  contact_number: '',
  create_date: '',
  job_date: '',
  company_name: '公司',
  company_address: '',
  ...account,
}
const labels = (shown: Account) => accountRows(shown).map(({ label }) => label)

test('a card tells of a ban while there is one, and of a company only if there is one', () => {
  const user = { ...account, phone: '', job_date: '' }
  expect(accountRows(user)).toContainEqual(
    expect.objectContaining({ label: '封号时间', text: '2026.03.01 00:00:00 - 2026.03.08 23:59:59' }),
  )
  expect(labels(user)).toEqual(['昵称', '手机号', '注册时间', '封号时间', '封号人员', '封号原因'])
  expect(labels({ ...user, state: 0 })).toEqual(['昵称', '手机号', '注册时间'])
  // A merchant's card gives the period of the ban but neither who set it nor why, and entry type 0
  // leaves the company rows out.
  expect(labels({ ...merchant, entry_type: 0 })).toEqual(['商家名称', '手机号', '注册时间', '入驻时间', '封号时间'])
  expect(labels({ ...merchant, entry_type: 1, state: 0 })).toEqual(expect.arrayContaining(['公司名称', '公司地址']))
})
