/*
 * Fills one product of the sample merchant with two sets of pictures, six texts and six
 * combinations of a text with the first set. It writes the rows directly while the stories are
 * told, so their age comes from "before" and not from a moved clock.
 */
import { materialKinds, viewKinds } from '../../../contract/materials'
import { before } from '../../core/clock'
import { db } from '../../core/database'
import { face, people } from '../people'
import { photo } from '../samples'
import { story } from '../story'

/** A group of ready-made works of the sample merchant. */
export const material = { id: '1780000000000040001', name: '秋茶礼盒' }

const picturesOf = (...names: string[]) => names.map(photo).join()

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
  const { id: merchant_id } = people.merchant
  const made = { product_id: material.id, merchant_id, create_time: before('49d'), update_time: before('49d') }
  const source = { resume_name: '周成的小店', resume_avatar: face('zhoucheng') }
  // BigInt, because a number would round an id this long. idOf(101) ends in 40102.
  const idOf = (at: number) => `${BigInt(material.id) + BigInt(at)}`
  const add = (at: number, type: number, material_content: string, copy_name = '') =>
    db.insert('materials', { ...made, ...source, id: idOf(at), type, material_content, copy_name })
  const [gift, shop] = [picturesOf('tea', 'gift'), picturesOf('storefront', 'coffee', 'camera')]
  add(101, materialKinds.pictures, gift)
  add(102, materialKinds.pictures, shop)
  copies.forEach((copywriting_content, at) => {
    // Each kind has a stretch of ids to itself: combinations from 1, pictures from 101, texts from
    // 201. More than a hundred texts would let the combinations run into the pictures.
    add(at + 201, materialKinds.copy, copywriting_content, `秋茶文案${at + 1}`)
    // A combination holds copies of its text, pictures and source, so changing a row of the
    // materials leaves it as it is.
    const written = JSON.stringify({ ...source, create_time: before('49d') })
    db.insert('combinations', {
      ...made,
      id: idOf(at + 1),
      combination_name: `秋茶组合${at + 1}`,
      type: viewKinds.pictures,
      copywriting_content,
      copy_source: written,
      view_id: idOf(101),
      view_content: gift,
      view_source: written,
    })
  })
})
