import { expect, test } from 'vitest'
import { emptyAddress, fieldsIn, gapsOf, handedAddress, placed } from './address'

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
  expect([handedAddress('{'), handedAddress(undefined)]).toEqual([undefined, undefined])
})

test('a mobile number comes before another phone', () => {
  expect(fieldsIn({ mobile: '13900000001', phone: '0571-1', city: '' })).toEqual({ phone: '13900000001' })
})

test('what is there already stays', () => {
  const typed = { ...emptyAddress(), name: '张小丽' }
  expect(gapsOf(typed, { name: '张丽', phone: '13900000001' })).toEqual({ phone: '13900000001' })
})

test.each([
  [{ province: '江苏省' }, { province: '江苏省', city: '', area: '' }],
  [
    { province: '浙江省', city: '宁波市' },
    { province: '浙江省', city: '宁波市', area: '' },
  ],
  [
    { province: '浙江省', detail: '人民路1号' },
    { province: '浙江省', detail: '人民路1号' },
  ],
])('a pasted %j leaves nothing of another place', (found, fields) => {
  expect(placed(handedAddress(stored)!.form, found)).toEqual(fields)
})
