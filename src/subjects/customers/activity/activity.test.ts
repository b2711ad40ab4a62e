/*
 * Checks the wording of customers' doings, long and short, and their grouping by day.
 */
import { expect, test } from 'vitest'
import { groupByDay, labelOf, sentenceOf } from './activity'

// `turntable` has a sentence but no label, so its raw type shows. `toString` guards the lookup:
// without the own-key check, the method inherited by every object would be taken for a sentence.
test.each([
  [{ type: 'zero', flag: 'browse', goods_name: '茶' }, '用户浏览了茶0元购产品', '0元购茶'],
  [{ type: 'zero', flag: 'unclaimed' }, '用户参与了0元购活动获得，未领取请及时联系用户领取', '0元购'],
  [{ type: 'zero', flag: 'other', goods_name: '茶' }, '用户参与了0元购活动获得茶', '0元购茶'],
  [{ type: 'turntable', goods_name: '茶' }, '用户完成了转盘抽奖活动，获得了茶', 'turntable茶'],
  [{ type: 'toString', goods_name: '茶' }, '茶', 'toString茶'],
  [{}, '', ''],
])('%j reads "%s", in short "%s"', (doing, sentence, label) => {
  expect([sentenceOf(doing), labelOf(doing)]).toEqual([sentence, label])
})

test('days come latest first, with their entries as they arrived', () => {
  const at = (create_time: string, goods_name = '') => ({ create_time, goods_name })
  const entries = [at('2026-05-04 23:59:00', 'a'), at('2026-05-05 07:30:00'), at(''), at('2026-05-04 08:00:00', 'b')]
  // The entry without a time belongs to no day and drops out.
  expect(groupByDay(entries).map(({ day, list }) => [day, ...list.map((entry) => entry.goods_name)])).toEqual([
    ['2026-05-05', ''],
    ['2026-05-04', 'a', 'b'],
  ])
})
