import { before } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { chances, goodsPicture } from './samples'
import { story } from './story'

interface Goods {
  picture: string
  name: string
  brand: string
  cents: number
  /** Orders of the last month. */
  orders: number
  /** How many are given away, and how many of them have been taken. */
  free?: [stock: number, taken: number]
}

const shelf: Goods[] = [
  { picture: 'orange', name: '赣南脐橙 5斤装', brand: '橙心果园', cents: 3990, orders: 64 },
  { picture: 'tea', name: '高山云雾绿茶 250g', brand: '山野集', cents: 8800, orders: 41 },
  { picture: 'rice', name: '东北五常大米 10斤装', brand: '谷雨粮仓', cents: 6980, orders: 37 },
  { picture: 'coffee', name: '云南小粒咖啡 挂耳20包', brand: '山野集', cents: 5900, orders: 22 },
  { picture: 'soap', name: '氨基酸泡沫洗手液 500ml', brand: '素净日用', cents: 1990, orders: 18, free: [60, 38] },
  { picture: 'towel', name: '新疆长绒棉毛巾 3条装', brand: '素净日用', cents: 2990, orders: 12, free: [50, 23] },
  { picture: 'socks', name: '纯棉中筒袜 5双装', brand: '素净日用', cents: 2490, orders: 9, free: [80, 51] },
]

/** What the customers of the goods shop have looked at, ordered and won in the last month, most of it lately. */
story(() => {
  const chance = chances(20_260)
  const act = (count: number, did: string, about: () => { spec_id?: string; quantity?: number; cents?: number }) => {
    for (let at = 0; at < count; at++) {
      const customer_id = `customer-${Math.floor(chance() * 160)}`
      const create_time = before(`${Math.ceil(chance() ** 3 * 43_000)}m`)
      db.insert('shop_actions', { id: newId(), customer_id, did, create_time, ...about() })
    }
  }
  for (const [place, { picture, name, brand, cents, orders, free: [stock, taken] = [0, 0] }] of shelf.entries()) {
    const spec_id = `17800000000000${30001 + place}`
    const file_src = goodsPicture(picture)
    db.insert('shop_goods', { spec_id, goods_name: name, brand_name: brand, file_src, free_stock: stock })
    act(taken, 'take free goods', () => ({ spec_id }))
    act(orders, 'order', () => {
      const quantity = chance() < 0.2 ? 2 : 1
      return { spec_id, quantity, cents: quantity * cents }
    })
  }
  act(160, 'look', () => ({}))
  act(70, 'draw', () => ({}))
  act(50, 'open red packet', () => ({ cents: 88 + Math.floor(chance() * 400) }))
})
