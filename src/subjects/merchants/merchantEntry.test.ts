/*
 * Feeds answers about a merchant into merchantEntry and checks which page each one leads to and
 * with which params.
 */
import { entryStates, type Merchant } from '@contract/merchants'
import { expect, it } from 'vitest'
import { merchantEntry, type MerchantAnswer } from './merchantEntry'

const record = (fields: Partial<Merchant>): MerchantAnswer => ({ code: 200, result: fields as Merchant })

// States come as numbers and as texts, and both have to work: 2 and '3' lead to the same page.
it.each<[string, MerchantAnswer, string | undefined, object?]>([
  ['no record', { code: 503, result: null }, 'task-index'],
  ['no record, told by a text', { code: 200, result: '未入驻任务商家中心' }, 'task-index'],
  ['an entry whose fee is paid', record({ state: '0', is_fee_due: 0 }), 'task-index', { result: { state: 0 } }],
  [
    'an entry without its fee',
    record({ state: '0', is_fee_due: 1, entry_type: 1 }),
    'settledMerchant',
    { entry_type: 1 },
  ],
  ['a rejected entry', record({ state: '1', remark: '照片不清楚' }), 'entryFailure', { remark: '照片不清楚' }],
  ['an approved merchant', record({ state: 2 }), 'missionCenterHome'],
  ['an approved merchant whose changes are audited', record({ state: '3' }), 'missionCenterHome'],
  ['an answer that failed', { code: 500, result: null }, undefined],
])('leads %s to its page', (_, answer, name, params = {}) => {
  const request = merchantEntry(answer)
  expect(request?.name).toBe(name)
  // toMatchObject ignores further params, so a row names just those that matter; the failed answer
  // has no request to look into.
  if (request) expect(request.params ?? {}).toMatchObject(params)
})

it('keeps papers and balances out of the address of a rejected entry', () => {
  const merchant = {
    state: entryStates.rejected,
    remark: '照片不清楚',
    id_number: '410105199403160055',
    id_number_front_url: '/a.jpg',
    name: '赵小满',
  }
  // Three of these keys aren't in the record above: they are present with undefined values, since
  // merchantEntry picks its five by name. Another field of the record stays out until it is picked
  // there.
  expect(Object.keys(merchantEntry(record(merchant))!.params!)).toEqual([
    'state',
    'entry_type',
    'remark',
    'tmp_state',
    'payment_time',
  ])
})
