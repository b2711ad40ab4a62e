import { expect, test } from 'vitest'
import { fields, problemOf } from './cardForm'

const typed = (name: string, text: string) => fields.find((field) => field.name === name)!.formatter!(text)
const form = { branchName: '郑州支行', cardNo: '6214850102030407', phone: '13800000001', city: '郑州' }

test.each([
  [{}, ''],
  [{ branchName: '', cardNo: '', phone: '', city: '' }, '请输入支行信息'],
  [{ branchName: '  ' }, '请输入支行信息'],
  [{ cardNo: '' }, '请输入银行卡号'],
  [{ cardNo: '621485010203' }, '银行卡号格式不正确'],
  [{ cardNo: '6214850102030408' }, '银行卡号格式不正确'],
  [{ cardNo: typed('cardNo', '6222 0200 0000 0000 0004 7') }, ''],
  [{ phone: '' }, '请输入绑定手机号'],
  [{ phone: '12800000001' }, '手机号格式不正确'],
  [{ city: '' }, '请输入开户地'],
])('%o: %s', (changes, problem) => {
  expect(problemOf({ ...form, ...changes })).toBe(problem)
})

test('a card number takes digits only, and no twentieth', () => {
  expect(typed('cardNo', 'abc6214 8501-0203 0407')).toBe('6214850102030407')
  expect(typed('cardNo', '12345678901234567890')).toBe('1234567890123456789')
})
