/*
 * Gives the shop its goods and a month of life: three sellers, their customers, and what those
 * customers looked at, ordered and won. The story creates the sellers and 18 customers for each,
 * then stocks the shelf, and act spreads each sort of event over random customers and times. All
 * random picks come from one seeded sequence, so an added or moved call changes those that follow
 * it. Customers arrive 31 days back, before the earliest event that act can produce.
 */
import { after, before } from '../core/clock'
import { db } from '../core/database'
import { customerComes } from '../records/customers/arrivals'
import { customerDid } from '../records/customers/doings'
import { openPartnerAccount } from '../records/partners/accounts'
import { someName } from '../records/people/someName'
import { createUser, userByPhone } from '../records/people/users'
import { face } from './people'
import { buy, goodsNamed } from './purchases'
import { chances, goodsPicture } from './samples'
import { happened, story } from './story'

interface Goods {
  picture: string
  name: string
  brand: string
  /** Orders of the last month. */
  orders: number
  /** How many are given away, and how many of them have been taken. */
  free?: [stock: number, taken: number]
}

/**
 * The place in this list becomes the last part of spec_id, and a card in shopCards names the first
 * one by that id. New goods therefore belong at the end.
 */
const shelf: Goods[] = [
  { picture: 'orange', name: '赣南脐橙 5斤装', brand: '橙心果园', orders: 64 },
  { picture: 'tea', name: '高山云雾绿茶 250g', brand: '山野集', orders: 41 },
  { picture: 'rice', name: '东北五常大米 10斤装', brand: '谷雨粮仓', orders: 37 },
  { picture: 'coffee', name: '云南小粒咖啡 挂耳20包', brand: '山野集', orders: 22 },
  { picture: 'soap', name: '氨基酸泡沫洗手液 500ml', brand: '素净日用', orders: 18, free: [60, 38] },
  { picture: 'towel', name: '新疆长绒棉毛巾 3条装', brand: '素净日用', orders: 12, free: [50, 23] },
  { picture: 'socks', name: '纯棉中筒袜 5双装', brand: '素净日用', orders: 9, free: [80, 51] },
]

/** What else the shop has, by its brand. Some of it is bought now and then. */
const others: Record<string, string[]> = {
  麦田烘焙: ['黄油曲奇礼盒 480g'],
  素净日用: ['山茶花保湿面霜 50g'],
  远行户外: ['轻便休闲运动鞋', '三人速开帐篷'],
  简行皮具: ['头层牛皮通勤包'],
  明声数码: ['护眼台灯 三档调光', '头戴式降噪耳机'],
  康悦营养: [
    '益生菌固体饮料 30条',
    '益生菌固体饮料 体验装',
    '膳食纤维粉 2罐',
    '乳清蛋白粉 900g',
    '褪黑素软糖 60粒',
    '维生素C咀嚼片 100片',
  ],
}

/** Partners who sell a good deal. Nobody signs in as they. */
const sellers: [phone: string, name: string, picture: number, region: string][] = [
  ['13800000014', '谢琳', 4, '杭州市'],
  ['13800000015', '唐一鸣', 3, '成都市'],
  ['13800000016', '姜楠', 6, '长沙市'],
]
const customersEach = 18

/** What their customers have looked at, ordered and won in the last month, most of it lately. */
story(() => {
  const chance = chances(20_260)
  const customers: string[] = []
  for (const [phone, realname, picture, region] of sellers) {
    const photo = face(`customer${picture}`)
    const by = createUser({ phone, realname, staff: { photo, region, create_time: before('220d') } })
    openPartnerAccount({ staffId: userByPhone(phone)!.staff_id }, after('180d'))
    for (let at = 0; at < customersEach; at++) {
      // The phone number has 11 digits: 1394, the seller's last two and a count of five, so
      // customer 7 of 13800000014 gets 13941400007. Sellers must differ in their last two digits.
      // The name is chosen by how many customers came before.
      happened('31d', () =>
        customers.push(
          customerComes({
            by,
            phone: `1394${phone.slice(-2)}${`${at}`.padStart(5, '0')}`,
            name: someName(customers.length),
          }),
        ),
      )
    }
  }
  // Cubing the chance crowds the events towards the present: 0.5 becomes 0.125, or 5375 minutes,
  // under four days. The longest reach is 43,000 minutes, just short of 30 days. Rounding up keeps
  // it at one minute or more.
  const act = (count: number, does: (customer: string) => unknown) => {
    for (let at = 0; at < count; at++) {
      const who = Math.floor(chance() * sellers.length * customersEach)
      happened(`${Math.ceil(chance() ** 3 * 43_000)}m`, () => does(customers[who]!))
    }
  }
  // Goods without free count as none in stock and none taken. The row goes in before the events
  // that refer to the good.
  for (const [place, { picture, name, brand, orders, free: [stock, taken] = [0, 0] }] of shelf.entries()) {
    const spec_id = `17800000000000${30001 + place}`
    const file_src = goodsPicture(picture)
    db.insert('shop_goods', { spec_id, goods_name: name, brand_name: brand, file_src, free_stock: stock })
    act(taken, (customer) => customerDid(customer, 'free', { goods: goodsNamed(name) }))
    // About one order in five is for two pieces.
    act(orders, (customer) => buy({ customer, goods: goodsNamed(name), quantity: chance() < 0.2 ? 2 : 1 }, '已完成'))
  }
  for (const [brand_name, names] of Object.entries(others)) {
    for (const name of names) {
      // These names must already be on offer elsewhere, as goodsNamed throws for an unknown one.
      // Id and picture come from there, so both places agree.
      const { id: spec_id, image: file_src } = goodsNamed(name)
      db.insert('shop_goods', { spec_id, goods_name: name, brand_name, file_src, free_stock: 0 })
    }
  }
  // The 7 is the length of shelf and has to follow it. A larger number would pick an entry that
  // isn't there, a smaller one would leave the last goods unseen.
  act(160, (customer) => customerDid(customer, 'look', { goods: goodsNamed(shelf[Math.floor(chance() * 7)]!.name) }))
  act(70, (customer) => customerDid(customer, 'draw', { what: '5元红包' }))
  // Amounts run from 88 to 487 cents.
  act(50, (customer) => customerDid(customer, 'redPacket', { cents: 88 + Math.floor(chance() * 400) }))
})
