/*
 * Turns two tables of sample texts into rows of one database table, where material_type tells
 * posts ('2') from articles ('1'). Only posts point to goods, and only articles carry the fields
 * of an official account.
 */
import { before, type Duration } from '../core/clock'
import { db } from '../core/database'
import { goodsOf } from '../records/goods/library'
import { clip, idsOf, photo } from './samples'
import './library'
import { story } from './story'

/** Ready-made posts, about the goods of the library and about articles. */

const goodsId = idsOf(3)

type Post = [goods: number, category: string, ago: Duration, used: number, lines: string[], media: string[]]
const posts: Post[] = [
  [
    1,
    '1',
    '2h',
    128,
    ['今早刚摘的赣南脐橙到了！', '皮薄多汁，孩子一次能吃三个。', '点链接直接发货，坏果包赔。'],
    [photo('camera'), photo('gift'), photo('note')],
  ],
  [4, '1', '1d', 86, ['早八人的续命水，撕开冲水就能喝。', '云南小粒咖啡，不酸不苦。'], [clip(1), photo('coffee')]],
  [2, '2', '2d', 54, ['春茶尾单，今晚12点恢复原价。', '喜欢回甘的朋友别错过。'], [photo('tea'), photo('gift')]],
  [6, '3', '3d', 203, ['“用了半年还是软的”——来自第5次回购的李姐。'], [photo('storefront')]],
  [
    9,
    '3',
    '5d',
    77,
    ['干皮姐妹的回购清单，第一名还是它。'],
    [photo('palette'), photo('note'), photo('camera'), photo('gift')],
  ],
]
const articles: [title: string, desc: string, category: string, ago: Duration][] = [
  ['朋友圈怎么发，才有人愿意点开', '三个开头，四张图，一句真话。', '2', '1d'],
  ['今年秋天，大家都在买什么', '从十万笔订单里看见的新变化。', '1', '4d'],
]

story(() => {
  // A bigint, because a plain number can't hold 19 digits exactly. Both loops share it: the five
  // posts take the ids ending in 80001 to 80005, the articles go on with 80006.
  let id = 1780000000000080001n
  for (const [goods, category, ago, used_before, lines, media] of posts) {
    // The same lines are stored twice, with a paragraph for each and as plain text with line
    // breaks; the pictures become one list parted by commas. The goods must be in the library
    // already, which is why that seed is imported for its effect alone.
    db.insert('moments_materials', {
      id: `${id++}`,
      material_type: '2',
      category,
      release_time: before(ago),
      used_before,
      media: media.join(),
      copywriting: lines.map((line) => `<p>${line}</p>`).join(''),
      copywriting_text: lines.join('\n'),
      goods_id: goodsOf(goodsId(goods))!.id,
    })
  }
  for (const [official_account_title, official_account_desc, category, ago] of articles) {
    db.insert('moments_materials', {
      id: `${id++}`,
      material_type: '1',
      category,
      release_time: before(ago),
      official_account_title,
      official_account_desc,
      official_account_link: `https://mp.weixin.qq.com/s/tarvo-${id}`,
      official_account_name: 'Tarvo合伙',
      official_account_cover: photo('note'),
    })
  }
})
