/*
 * Changes one valid bank card form at a time and checks the first problem that problemOf reports.
 */
import { expect, test } from 'vitest'
import { problemOf } from './cardForm'

const form = { branchName: '郑州支行', cardNo: '6214850102030407', phone: '13800000001', city: '郑州' }

// With everything empty the branch is named, being first in fields. The number ending in 8 has the
// right length and is refused all the same.
test.each([
  [{}, ''],
  [{ branchName: '', cardNo: '', phone: '', city: '' }, '请输入支行信息'],
  [{ branchName: '  ' }, '请输入支行信息'],
  [{ cardNo: '' }, '请输入银行卡号'],
  [{ cardNo: '621485010203' }, '银行卡号格式不正确'],
  [{ cardNo: '6214850102030408' }, '银行卡号格式不正确'],
  [{ cardNo: '6222020000000000000' }, ''],
  [{ phone: '' }, '请输入绑定手机号'],
  [{ phone: '12800000001' }, '手机号格式不正确'],
  [{ city: '' }, '请输入开户地'],
])('%o: %s', (changes, problem) => {
  expect(problemOf({ ...form, ...changes })).toBe(problem)
})
