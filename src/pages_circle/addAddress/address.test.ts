/*
 * Checks how an address is taken over from another page and how fields read from a text are merged
 * into a form. filledBy replaces and clears what no longer fits, while gapsOf only fills what is
 * empty.
 */
import { expect, test } from 'vitest'
import { emptyAddress, fieldsIn, gapsOf, handedAddress, filledBy } from './address'

/**
 * The phone is null on purpose: it must become an empty string in the form and leave no "null" or
 * doubled comma in the pasted text.
 */
const stored = {
  id: '1',
  name: '张丽',
  phone: null,
  province: '浙江省',
  city: '杭州市',
  area: '西湖区',
  detail: '文三路88号',
}

test('an address that lacks something is read without traces of it', () => {
  const { id, form } = handedAddress(JSON.stringify(stored))!
  expect([id, form.phone, form.pasted]).toEqual(['1', '', '张丽,浙江省杭州市西湖区文三路88号'])
  // Broken JSON and a missing value both give undefined instead of throwing.
  expect([handedAddress('{'), handedAddress(undefined)]).toEqual([undefined, undefined])
})

test('a mobile number comes before another phone', () => {
  // The empty city is left out altogether, so merging the result can't blank a city that the form
  // has.
  expect(fieldsIn({ mobile: '13900000001', phone: '0571-1', city: '' })).toEqual({ phone: '13900000001' })
})

test('what is there already stays', () => {
  const typed = { ...emptyAddress(), name: '张小丽' }
  expect(gapsOf(typed, { name: '张丽', phone: '13900000001' })).toEqual({ phone: '13900000001' })
})

const nowhere = { province: '', city: '', area: '', detail: '' }
// A changed province or city clears the whole place before the found fields are laid over it. A
// changed detail replaces only itself, as it isn't among the compared fields. A matching name
// counts as the same person, so the address stays; a different name clears the old phone and place
// even if no new ones were found.
test.each<[string, object, object]>([
  ['another province', { province: '江苏省' }, { ...nowhere, province: '江苏省' }],
  ['another city', { province: '浙江省', city: '宁波市' }, { ...nowhere, province: '浙江省', city: '宁波市' }],
  ['another street', { province: '浙江省', detail: '人民路1号' }, { province: '浙江省', detail: '人民路1号' }],
  ['the number of the same person', { name: '张丽', phone: '13900000001' }, { name: '张丽', phone: '13900000001' }],
  ['another person', { name: '李雷', phone: '13900000002' }, { ...nowhere, name: '李雷', phone: '13900000002' }],
  ['another person without a number', { name: '李雷' }, { ...nowhere, name: '李雷', phone: '' }],
])('%s takes away what belongs to others, and no more', (_, found, fields) => {
  // Here the record is passed as an object, which handedAddress accepts as well as JSON.
  expect(filledBy(handedAddress(stored)!.form, found)).toEqual(fields)
})
