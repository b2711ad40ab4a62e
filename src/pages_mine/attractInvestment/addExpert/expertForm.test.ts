/*
 * Checks which problem the influencer form reports first for what the opening page wants, and what
 * sentOf makes of a filled form.
 */
import { expect, test } from 'vitest'
import { blank, checks, sentOf, wants, type Typed } from './expertForm'

/**
 * Passes when nothing special is wanted: it has no UID and no parcel data.
 */
const filled: Typed = {
  ...blank(),
  platform: 1,
  talent_nickname: '小鹿',
  daren_account: 'deer',
  starting_date_cooperation: '2026-01-01',
}
/**
 * Values come in the order checks writes its keys, so this is the topmost problem; fields in order
 * give false and are skipped.
 */
const first = (form: Partial<Typed>, wanted = 0) => Object.values(checks({ ...filled, ...form }, wanted)).find(Boolean)

// Platform 3 needs a UID of its own, while platform 2 does without.
test.each<[string | undefined, Partial<Typed>, number?]>([
  [undefined, {}],
  ['请选择达人所属平台', { platform: '' }],
  ['请输入达人UID', { platform: 3 }, wants.uid],
  [undefined, { platform: 2 }, wants.uid],
  ['请输入快手号', { platform: 4, daren_account: '' }],
  ['请选择所在地区', { recipient_name: '鹿', delivery_phone_number: '1' }, wants.parcel],
  ['请输入详细地址', { recipient_name: '鹿', delivery_phone_number: '1', area: '河南省,郑州市,金水区' }, wants.parcel],
])('says "%s" for %j', (problem, form, wanted) => expect(first(form, wanted)).toBe(problem))

test('sends the whole address, and the account as the UID where there is no other', () => {
  expect(
    sentOf({ ...filled, platform: 4, uid: 'old', area: '河南省,郑州市,金水区', detailed_address: '花园路1号' }),
  ).toMatchObject({
    uid: 'deer',
    region: '金水区',
    address: '河南省郑州市金水区花园路1号',
  })
  // An empty area leaves just the detailed address.
  expect(sentOf({ ...filled, detailed_address: '花园路1号' })).toMatchObject({ province: '', address: '花园路1号' })
})
