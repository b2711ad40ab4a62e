/*
 * Walks one cart through selecting, totalling and emptying.
 */
import { expect, it } from 'vitest'
import { useCart } from './useCart'

it('adds up what is selected, and knows when that is everything', () => {
  const { rows, selected, all, total, remove } = useCart()
  const [first, second] = rows.value
  first!.selected = second!.selected = true
  second!.quantity = 2
  // 699 + 2 × 799 = 2297, with two of four rows selected.
  expect([total.value, all.value]).toEqual([2297, false])
  all.value = true
  expect([selected.value.length, all.value]).toEqual([4, true])
  remove(selected.value)
  // An empty cart doesn't count as wholly selected.
  expect([rows.value.length, all.value, total.value]).toEqual([0, false, 0])
})
