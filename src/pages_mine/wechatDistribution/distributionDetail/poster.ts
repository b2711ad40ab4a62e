/*
 * Lays out a poster of fixed size as a list of pictures and texts with absolute positions; it
 * draws nothing itself. The name takes one or two lines, and the price row moves with it.
 */
import type { Poster } from '@/components/poster/draw'
import type { StoreGoods } from '@contract/goods/library'

const [width, height] = [750, 1250]
const letter = 45

/** The goods, what they cost, and the code that leads to them. */
export function posterOf({ image, goods_name, retail_price, actual_sales_svolume }: StoreGoods, code: string): Poster {
  // Spreading splits by code point, so a cut never halves a surrogate pair.
  const name = [...goods_name]
  // 750 / 45 gives 16 letters. The second line has 610 to fill, so 13 letters fit and a 14th
  // brings the cut and "...".
  const perLine = Math.floor(width / letter)
  const [first, rest] = [name.slice(0, perLine), name.slice(perLine)]
  const room = width - 140
  const second = rest.length * letter > room ? `${rest.slice(0, Math.floor(room / letter)).join('')}...` : rest.join('')
  // A short name leaves no gap above the price.
  const up = second ? 0 : 50
  return {
    width,
    height,
    parts: [
      { picture: image, x: 0, y: 0, width, height: height - 500 },
      { picture: code, x: width - 230, y: height - 240, width: 180, height: 180 },
      { text: '长按识别二维码', x: width - 210, y: height - 50, size: 20 },
      { text: first.join(''), x: 20, y: height - 460, size: letter },
      ...(second ? [{ text: second, x: 20, y: height - 400, size: letter }] : []),
      { text: '￥', x: 20, y: height - 316 - up, size: 32, color: '#FF712B' },
      { text: retail_price, x: 50, y: height - 330 - up, size: 48, color: '#FF712B' },
      { text: `销量${actual_sales_svolume}`, x: 210, y: height - 322 - up, size: 38, color: '#A1988C' },
    ],
  }
}
