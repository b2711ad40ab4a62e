/*
 * Checks which tabs a work shows for its kind and state; their texts are joined in order, so a
 * changed order fails as much as a missing tab.
 */
import type { TakeState } from '@contract/tasks/takes'
import { expect, it } from 'vitest'
import { tabsOf } from './tabs'

it.each<[string, string, TakeState, string]>([
  ['videos of chosen clips, just taken', '3', 10, '反馈要求 已选素材 反馈信息'],
  ['the same, sent back', '3', 40, '反馈要求 已选素材 反馈信息'],
  ['the same, paid', '3', 50, '反馈要求 已选素材 反馈信息 结算明细'],
  ['a copy, handed in', '2', 30, '反馈要求 反馈信息 结算明细'],
  ['pictures of a sample, too late', '1', 22, '反馈要求 反馈信息'],
])('%s', (_, kind, status, shown) => {
  expect(
    tabsOf(kind, status)
      .map(({ text }) => text)
      .join(' '),
  ).toBe(shown)
})
