/*
 * Fills the shop with deals and part of them with a lower price for new users, then lets the
 * partner sign in on a few past days. Goods that exist already only get a deal, while the others
 * are inserted as goods first and then offered under the same id. A row's position in the table
 * decides its id, its source and whether new users get it.
 */
import { after, before } from '../core/clock'
import { db } from '../core/database'
import { signIn } from '../records/goods/dailyRewards'
import { couponLasts } from '../records/goods/deals'
import { people } from './people'
import { goods } from './promotions'
import { goodsPicture, idsOf } from './samples'
import { happened, story } from './story'

/** What else the app's shop sells, by the kinds of its deals. The first goods are those that are promoted. */

const idOf = idsOf(5)

type Deal = [kind: string, image: string, name: string, price: string, ratio: number, sold: number, coupon?: number]

/**
 * Add rows at the end: one put in between would shift the ids, sources and new-user offers of all
 * that follow.
 */
const deals: Deal[] = [
  ['女装', 'dress', '法式碎花连衣裙', '159.00', 180, 1204, 30],
  ['女装', 'hoodie', '宽松针织开衫', '129.00', 150, 836, 20],
  ['母婴', 'stroller', '轻便折叠婴儿车', '499.00', 80, 132, 50],
  ['母婴', 'pyjamas', '婴儿纯棉连体睡衣', '69.00', 160, 964, 10],
  ['美妆', 'cream', '山茶花保湿面霜 50g', '128.00', 350, 2318, 25],
  ['家居', 'lamp', '护眼台灯 三档调光', '159.00', 160, 12345, 20],
  ['家居', 'soap', '氨基酸泡沫洗手液 500ml', '19.90', 300, 15000],
  ['鞋包', 'sneaker', '轻便休闲运动鞋', '169.00', 200, 3056, 40],
  ['鞋包', 'handbag', '头层牛皮通勤包', '299.00', 280, 87, 60],
  ['内衣', 'socks', '纯棉中筒袜 5双装', '24.90', 180, 5170],
  ['男装', 'hoodie', '纯色连帽卫衣', '139.00', 170, 702, 20],
  ['食品', 'cookie', '黄油曲奇礼盒 480g', '45.90', 220, 2400, 5],
  ['食品', 'orange', '赣南脐橙 5斤装', '39.90', 150, 9860, 5],
  ['数码', 'headphones', '头戴式降噪耳机', '399.00', 100, 158, 80],
  ['户外', 'tent', '三人速开帐篷', '259.00', 150, 64, 30],
]

const promoted: [id: string, kind: string, coupon: number][] = [
  [goods.tea, '食品', 10],
  [goods.coffee, '食品', 0],
  [goods.towel, '家居', 3],
]

story(() => {
  // A missing coupon counts as 0, and an amount of 0 leaves the end time empty, as for the coffee.
  const offer = (id: string, kind: string, coupon_amount = 0) =>
    db.insert('mall_deals', {
      id,
      kind,
      shop_title: `${kind}优选旗舰店`,
      coupon_amount,
      coupon_end_time: coupon_amount ? after(couponLasts) : '',
    })
  promoted.forEach((deal) => offer(...deal))
  for (const [
    at,
    [kind, image, product_name, guiding_price, commodity_commission_ratio, sales_volume, coupon],
  ] of deals.entries()) {
    const [id, file] = [idOf(501 + at), goodsPicture(image)]
    // The source goes by position as well: rows 0, 3, 6, 9 and 12 get 1, the others 2.
    db.insert('mall_goods', {
      id,
      create_time: before('60d'),
      product_name,
      product_main_image: file,
      product_rotation_chart: file,
      product_detail_diagram: file,
      guiding_price,
      commodity_commission_ratio,
      sales_volume,
      source: at % 3 ? 2 : 1,
    })
    offer(id, kind, coupon)
    // Only even positions go on to new users, which makes 8 of the 15 rows.
    if (at % 2) continue
    // Prices are strings with two decimals, so the result is formatted again: '159.00' becomes
    // '95.40'.
    const optimized_price = (Number(guiding_price) * 0.6).toFixed(2)
    db.insert('new_user_goods', {
      id,
      create_time: before('10d'),
      title: product_name,
      commodity_map: file,
      optimized_price,
    })
  }
})

// The partner has signed in on some days, and on the last of them missed it.
for (const days of [9, 8, 6, 5, 3, 2] as const) happened(`${days}d`, () => signIn(people.partner))
