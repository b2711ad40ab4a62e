import { before } from '../../core/clock'
import { db } from '../../core/database'
import { people } from '../people'
import { story } from '../story'

/** A group of ready-made works of the sample merchant. */
export const material = { id: '1780000000000040001', name: '秋茶礼盒' }

const copies = [
  '秋天的第一口热茶，是桂花味的。',
  '打开礼盒的那一刻，满屋子都是茶香。',
  '送给爸妈的秋天，一盒刚刚好。',
  '加班到九点，泡一杯秋茶慢慢下班。',
  '不苦不涩，第一次喝茶的人也会喜欢。',
  '把周末留给一壶茶和一本书。',
]

story(() => {
  db.insert('material_products', { ...material, merchant_id: people.merchant.id, create_time: before('50d') })
  copies.forEach((copywriting_content, at) =>
    db.insert('material_combinations', {
      id: `${BigInt(material.id) + BigInt(at + 1)}`,
      product_id: material.id,
      type: 0,
      copywriting_content,
      view_content: ['tea', 'gift'].map((name) => `/files/upFiles/static/images/samples/${name}.png-original.jpg`).join(','),
      create_time: before('49d'),
    }),
  )
})
