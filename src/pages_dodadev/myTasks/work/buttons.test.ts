import type { TakeState } from '@contract/tasks/takes'
import { expect, test } from 'vitest'
import { barOf } from './buttons'

test.each<[TakeState, boolean, string]>([
  [10, false, '联系商家 提交'],
  [10, true, '联系商家 请按步骤提交'],
  [22, true, ''],
  [30, false, '联系商家 已反馈'],
  [32, true, '联系商家 请按步骤提交'],
  [32, false, '联系商家 请按步骤提交'],
  [40, false, '联系商家 重新提交'],
  [40, true, '联系商家 请按步骤提交'],
  [46, false, '结算金额'],
  [48, false, ''],
  [50, false, '预计待结算金额 去评价'],
  [51, false, '实际结算金额 去评价'],
  [52, false, '预计待结算金额'],
  [60, false, '实际结算金额 已结算'],
  [70, true, ''],
])('work at %i, to go on through a gate %s: %s', (status, stepConfirm, shown) => {
  const { contact, submit, pay, evaluate, label } = barOf(status, stepConfirm) ?? {}
  expect([contact && '联系商家', submit, pay, evaluate && '去评价', label].filter(Boolean).join(' ')).toBe(shown)
})
