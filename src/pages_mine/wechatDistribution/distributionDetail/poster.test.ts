/*
 * Checks where a goods name breaks on the poster, where it is cut, and how that moves the price.
 */
import { expect, it } from 'vitest'
import type { StoreGoods } from '@contract/goods/library'
import { posterOf } from './poster'

it.each([
  [16, ['字'.repeat(16)], 870],
  [29, ['字'.repeat(16), '字'.repeat(13)], 920],
  [30, ['字'.repeat(16), `${'字'.repeat(13)}...`], 920],
])('a name of %i characters', (length, lines, priceAt) => {
  // The cast lets the goods carry only the fields that `posterOf` reads.
  const goods = {
    goods_name: '字'.repeat(length),
    retail_price: '9.90',
    actual_sales_svolume: 3,
    image: 'a.png',
  } as StoreGoods
  // Pictures have no `text`, so this keeps the written parts only.
  const texts = posterOf(goods, 'b.png').parts.flatMap((part) => ('text' in part ? [part] : []))
  expect(texts.map(({ text }) => text).filter((text) => text.startsWith('字'))).toEqual(lines)
  expect(texts.find(({ text }) => text === '9.90')!.y).toBe(priceAt)
})
