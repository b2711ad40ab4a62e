/*
 * Checks how an answer about the user's merchant record becomes what the settings know, and which
 * page that knowledge opens. The rows pass through both steps: told gives an answer to
 * readMerchant, and offerPage reads the outcome.
 */
import type { Merchant, EntryState } from '@contract/merchants'
import { expect, test } from 'vitest'
import { offerPage, readMerchant, type MerchantOffer } from './merchantOffer'

const fresh: MerchantOffer = { teskCentre: false, infoState: -1, merchantInfo: {} }
/**
 * Starts from fresh each time, so no case sees the outcome of another. Only code 200 counts as
 * success.
 */
const told = (result: Partial<Merchant> | string | null, code = 200) =>
  readMerchant(fresh, { success: code === 200, code, result: result as Merchant })

// Without a record the state stays at the -1 that fresh holds. A pending change withdraws the
// offer from a rejected user but not from one in state 4, and the page stays the same either way.
test.each<[string, MerchantOffer, boolean, string, number | string]>([
  ['without a record, told by a text', told('未入驻任务商家中心'), true, 'settledMerchant', -1],
  ['without a record, told by a refusal', told(null, 503), true, 'settledMerchant', -1],
  ['whose entry is not paid yet', told({ state: '0', tmp_state: '', is_fee_due: 1 }), true, 'settledMerchant', 0],
  ['rejected', told({ state: '1' }), true, 'entryFailure', '1'],
  ['rejected while a change is audited', told({ state: '1', tmp_state: '1' }), false, 'entryFailure', '1'],
  ['in state 4, whatever is audited', told({ state: 4 as EntryState, tmp_state: '2' }), true, 'settledMerchant', 4],
])('the settings know a user %s', (_case, offer, shown, name, state) => {
  expect(offer.teskCentre).toBe(shown)
  expect(offerPage(offer)).toMatchObject({ name, params: { state } })
})

test('an applicant who waits is told so, and not asked to apply again', () => {
  const offer = told({ state: '0', is_fee_due: 0 })
  // The same state '0' leads to settledMerchant while a fee is due, and to task-index once none
  // is.
  expect([offer.teskCentre, offerPage(offer)]).toEqual([true, { name: 'task-index', params: { result: { state: 0 } } }])
})

test('a failed answer leaves the settings as they were', () => {
  const known = told({ state: '1' })
  // Asks for the very same object, so readMerchant must return what it was given and not a copy.
  expect(readMerchant(known, { success: false, code: 500, result: null })).toBe(known)
})
