/*
 * Checks the number texts, the reading of the statistics envelope, the place badges and the
 * wording of notices on the home tab.
 */
import type { StatsResponse } from '@contract/envelope'
import type { BroadcastNotice } from '@contract/goods/shop'
import { describe, expect, it } from 'vitest'
import { wordingOf } from './broadcast'
import { customerFigures, dataOf, formatStatNumber, zeroBuyRow } from './figures'

describe('figures of the home tab', () => {
  // As a binary fraction 1.005 lies slightly below its written value, so a plain toFixed(2) would
  // give 1.00; this row demands 1.01.
  it.each([
    [2.5, '2.5'],
    ['100.00', '100'],
    [1.005, '1.01'],
    [undefined, '0'],
    [null, '0'],
    ['', '0'],
    ['many', '0'],
  ])('%s reads as %s', (value, text) => expect(formatStatNumber(value)).toBe(text))

  it('counts an answer only when its status is zero', () => {
    // The status may be text or a number, and needs at least one zero: an empty one is refused.
    const read = (status: unknown, data: unknown = { a: 1 }) => dataOf({ status, data } as StatsResponse)
    expect(['0000', 0, '0'].map((status) => read(status))).toEqual([{ a: 1 }, { a: 1 }, { a: 1 }])
    expect(['500', '', undefined, null, 'ok'].map((status) => read(status))).toEqual(Array(5).fill(undefined))
    // Two kinds of nothing are kept apart: an accepted answer with null data shows six "0", a
    // refused one six "--".
    const shown = (summary?: object) => customerFigures('all', summary).map(({ value }) => value)
    expect([shown(read('0000', null)), shown(read('500'))]).toEqual([Array(6).fill('0'), Array(6).fill('--')])
  })

  it('marks the first three places only', () => {
    // A rank may come as text or as a number; 4, 0, undefined and "x" must all go without a mark.
    const badges = ['1', 3, 4, 0, undefined, 'x'].map((rank) => zeroBuyRow({ rank } as never).badge)
    expect(badges.map((badge) => badge.match(/one|three/)?.[0])).toEqual(['one', 'three', ...Array(4).fill(undefined)])
  })
})

it.each<[Partial<BroadcastNotice>, string]>([
  [{ type: 'register' }, '欢迎某人加入Tarvo合伙一起赚钱。'],
  [{ type: 'task', savings: '88.50' }, '某人刚刚完成工作领取了￥88.50'],
  [{ type: 'income', savings: '12345' }, '某人刚刚成功提现了￥1.23万'],
  [{ type: 'order' }, '某人刚刚通过购物省了￥0'],
  [{ type: 'something new' }, '某人'],
])('words the notice %o', (notice, text) => {
  const { before, after } = wordingOf(notice as BroadcastNotice)
  expect(`${before}某人${after}`).toBe(text)
})
