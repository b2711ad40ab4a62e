/*
 * Seeds the partner's CRM: its tags, the partner's own customers, those without a partner and
 * those on offer. Tables of plain data go one entry at a time through tell, which turns each into
 * dated events handed to happened, so arrivals, purchases, visits and ratings run through the
 * record functions that are imported here. Tags come first, because tell looks up their ids in a
 * shared map. A shared counter gives out phone numbers in the order of telling, so the order of
 * the tables matters too. One customer gets a longer history of violations of his own.
 */
import type { CustomerOrderState } from '../../contract/customers/orders'
import { customerSigns as signs, type HealthNote } from '../../contract/customers/customers'
import { after, msOf, now, type Duration } from '../core/clock'
import { db, type Value } from '../core/database'
import { newId } from '../core/ids'
import { withTheData } from '../core/memory'
import { customerComes } from '../records/customers/arrivals'
import { category } from '../records/customers/categories'
import { customerDid, type Detail, type DoingName } from '../records/customers/doings'
import { assign, claim } from '../records/customers/pool'
import { judge } from '../records/customers/risk'
import { staysSilent } from '../records/partners/steps'
import { userByPhone } from '../records/people/users'
import { neighbours } from './home'
import { people } from './people'
import { buy, goodsNamed } from './purchases'
import { happened, story } from './story'
import { callerOf } from './tasks'

/** Tags of the CRM, by their group. */
const catalogue: Record<string, string[]> = {
  [category]: ['老客户', '新客户'],
  关注的健康问题: ['睡眠', '肠道', '体重管理', '骨骼关节', '免疫力'],
  购买习惯: ['看重价格', '看重品质', '常买礼盒', '喜欢试用装'],
  沟通偏好: ['喜欢语音', '只回文字', '晚上方便', '周末方便'],
}

/** Customers whom other stories name as well. */
export const customerIds = {
  zhangli: '1780000000000050001',
  liqiang: '1780000000000050002',
  zhaomin: '1780000000000050003',
  sunyue: '1780000000000050004',
  zhengxue: '1780000000000050005',
  wangjianguo: '1780000000000050006',
}

/**
 * One customer as a row of data; tell gives a missing id a new one and takes missing steps as 0.
 * Whoever is named in brought should have a longer came than this customer, as 张丽 (120d) has for
 * 刘芳 (40d), or the inviter would arrive after the guest.
 */
interface Told {
  id?: string
  name: string
  /** How long they have been known. */
  came: Duration
  /** Number of their picture. */
  face?: number
  /** Whoever has brought them; the others have come by the partner, or have been claimed. */
  brought?: string
  /**
   * Such a customer arrives without a partner and is claimed within the same event.
   */
  claimed?: true
  /**
   * Each has to be a name from the catalogue, since its id is looked up there without a fallback.
   */
  tags?: string[]
  /** How many of the steps are done, and whether the next one got no answer. */
  steps?: number
  silent?: boolean
  level?: 'Lv2' | 'Lv3'
  /**
   * Below 65 the rating comes with a violation, as for 刘芳 with 61; without a score nobody is
   * judged by tell.
   */
  score?: number
  orders?: [goods: string, ago: Duration, outcome?: CustomerOrderState, quantity?: number][]
  /** How long ago, and what about. */
  visits?: [ago: Duration, name: string, content: string][]
  /**
   * A number is an amount in cents; a string names goods, except for draw and rise, where it is
   * kept as plain text.
   */
  did?: [ago: Duration, did: DoingName, detail?: string | number][]
  health?: HealthNote[]
  about?: Detail['about']
  /** What the partner has noted. */
  noted?: Record<string, Value>
}

/**
 * 张丽 has to stay first: she thereby gets the phone 13920260001, which her saved address below
 * repeats as a literal. The visit dates under noted are worked out when this table is built, not
 * when the event that stores them runs.
 */
const mine: Told[] = [
  {
    id: customerIds.zhangli,
    name: '张丽',
    came: '120d',
    face: 2,
    tags: ['肠道', '看重品质', '晚上方便'],
    steps: 8,
    level: 'Lv3',
    score: 92,
    orders: [
      ['益生菌固体饮料 30条', '7d', '已发货'],
      ['膳食纤维粉 2罐', '45d', '已完成'],
      ['益生菌固体饮料 体验装', '96d', '已完成'],
    ],
    visits: [
      ['7d', '小额交易', '下单益生菌30条装，提醒早餐后温水冲服。'],
      ['30d', '案例分享', '发了两位老客户的反馈，她很感兴趣。'],
      ['95d', '付邮送赠品', '体验装已签收，口感能接受。'],
      ['119d', '个人介绍', '互相认识了，她平时晚上八点后方便。'],
    ],
    did: [
      ['50d', 'recharge', 30_000],
      ['40d', 'redPacket', 8000],
      ['10d', 'redPacket', 650],
      ['8d', 'withdraw', 8000],
      ['9d', 'free', '新疆长绒棉毛巾 3条装'],
      ['6d', 'spend', 10_000],
      ['3h', 'look', '膳食纤维粉 2罐'],
      ['2h', 'look', '高山云雾绿茶 250g'],
    ],
    health: [
      { health_issues: '便秘', health_impact_degree: '中等', years_since: '3', improve_results: '明显改善' },
      { health_issues: '入睡困难', health_impact_degree: '轻微', years_since: '1', improve_results: '' },
    ],
    about: {
      gender: 0,
      age: '36岁',
      birthday: '1990-04-18',
      marriage: '已婚',
      do_you_have_children: '有孩子',
      work: '小学教师',
      province: '浙江省',
      city: '杭州市',
      district: '西湖区',
      demand: '肠胃不好，经常便秘，想先从饮食调理。',
    },
    noted: { sign: signs.starred, next_visit_time: after('0s').slice(0, 10) },
  },
  {
    id: customerIds.liqiang,
    name: '李强',
    came: '60d',
    face: 3,
    tags: ['体重管理', '看重价格'],
    steps: 8,
    level: 'Lv2',
    score: 85,
    orders: [['乳清蛋白粉 900g', '14d', '已完成']],
    visits: [['14d', '小额交易', '买了一罐蛋白粉，健身后喝。']],
    did: [['5h', 'win', '纯棉中筒袜 5双装']],
    about: { gender: 1, age: '29岁', work: '程序员', province: '上海市', city: '上海市', district: '浦东新区' },
    noted: { next_visit_time: after('3d').slice(0, 10) },
  },
  {
    id: customerIds.zhaomin,
    name: '赵敏',
    came: '1d',
    face: 5,
    brought: customerIds.zhangli,
    steps: 1,
    did: [['20h', 'look', '氨基酸泡沫洗手液 500ml']],
  },
  {
    id: customerIds.sunyue,
    name: '孙悦',
    came: '88d',
    face: 7,
    tags: ['睡眠', '喜欢语音'],
    steps: 7,
    silent: true,
    level: 'Lv2',
    score: 78,
    orders: [['褪黑素软糖 60粒', '21d', '已退款']],
    visits: [['2h', '跟进', '有效跟进：包装有破损，已补发，她很满意。']],
    did: [['2d', 'draw', '5元红包']],
    about: { gender: 0, age: '41岁', work: '会计', province: '江苏省', city: '苏州市', district: '姑苏区' },
    noted: { sign: signs.starred },
  },
  {
    id: customerIds.wangjianguo,
    name: '王建国',
    came: '150d',
    face: 8,
    steps: 3,
    silent: true,
    did: [
      ['60d', 'redPacket', 15_600],
      ['50d', 'withdraw', 12_000],
      ['12d', 'free', '新疆长绒棉毛巾 3条装'],
    ],
    about: { gender: 1, age: '52岁' },
    noted: { sign: signs.worthless },
  },
  {
    name: '刘芳',
    came: '40d',
    face: 6,
    brought: customerIds.zhangli,
    tags: ['喜欢试用装'],
    steps: 4,
    level: 'Lv2',
    score: 61,
    did: [['1d', 'recharge', 10_000]],
    about: { gender: 0, age: '33岁' },
  },
  { name: '陈浩', came: '35d', face: 1, steps: 5, score: 88, did: [['4d', 'askFriends', '纯棉中筒袜 5双装']] },
  {
    name: '周婷',
    came: '30d',
    brought: customerIds.liqiang,
    steps: 2,
    score: 90,
    did: [['6d', 'look', '云南小粒咖啡 挂耳20包']],
  },
  { name: '吴磊', came: '26d', score: 70, about: { gender: 1 }, noted: { sign: signs.worthless } },
  {
    id: customerIds.zhengxue,
    name: '郑雪',
    came: '22d',
    face: 4,
    steps: 8,
    level: 'Lv2',
    score: 95,
    orders: [['维生素C咀嚼片 100片', '3d']],
    about: { gender: 0 },
    noted: { sign: signs.starred },
  },
  { name: '冯刚', came: '15d', claimed: true },
  {
    name: '何雨桐',
    came: '6d',
    face: 2,
    claimed: true,
    steps: 3,
    did: [['30h', 'look', '氨基酸泡沫洗手液 500ml']],
    about: { gender: 0 },
  },
]

/** They have come by themselves, and have no partner yet. */
const pool: Told[] = [
  {
    name: '沈佳',
    came: '5d',
    face: 6,
    level: 'Lv3',
    score: 96,
    orders: [['赣南脐橙 5斤装', '4d']],
    did: [
      ['3d', 'redPacket', 520],
      ['1h', 'look', '赣南脐橙 5斤装'],
    ],
  },
  { name: '韩磊', came: '9d', score: 82, did: [['3h', 'win', '纯棉中筒袜 5双装']] },
  {
    name: '杨柳',
    came: '12d',
    face: 4,
    level: 'Lv2',
    score: 91,
    orders: [
      ['高山云雾绿茶 250g', '10d'],
      ['云南小粒咖啡 挂耳20包', '8d'],
    ],
    did: [['7d', 'redPacket', 1260]],
  },
  { name: '朱明', came: '15d', score: 58 },
  { name: '许诺', came: '20d', face: 5, score: 77, did: [['2d', 'draw', '洗手液一瓶']] },
  { name: '曹阳', came: '24d', face: 1, level: 'Lv2', score: 80, did: [['5d', 'recharge', 5000]] },
  { name: '彭丹', came: '31d', score: 66 },
  { name: '董洁', came: '33d', face: 7, score: 89, did: [['6d', 'look', '新疆长绒棉毛巾 3条装']] },
]

/** Offered to the partner for a day: since when. */
const offered: [since: Duration, told: Told][] = [
  [
    '22h',
    {
      name: '秦岚',
      came: '7d',
      face: 2,
      level: 'Lv2',
      score: 93,
      orders: [['东北五常大米 10斤装', '6d']],
      did: [
        ['2d', 'redPacket', 880],
        ['25m', 'look', '东北五常大米 10斤装'],
      ],
    },
  ],
  [
    '15h',
    {
      name: '邓超群',
      came: '21d',
      face: 3,
      score: 74,
      orders: [['高山云雾绿茶 250g', '20d', '已完成', 2]],
      did: [['4h', 'free', '新疆长绒棉毛巾 3条装']],
    },
  ],
  ['4h', { name: '蒋欣', came: '8d', score: 87 }],
]

/** What partners lead customers to, one after the other. The last step is a first order. */
export const leadingTo: DoingName[] = ['contact', 'privacy', 'founder', 'company', 'install', 'vote', 'free', 'health']

/**
 * The type is tested before the value, so an amount of 0 would still become cents. For example,
 * 30_000 gives { cents: 30000 }, '膳食纤维粉 2罐' is looked up as goods, and '5元红包' of a draw stays
 * text. Nothing told gives an undefined what.
 */
const detailOf = (did: DoingName, told?: string | number): Detail => {
  if (typeof told === 'number') return { cents: told }
  return told && did !== 'draw' && did !== 'rise' ? { goods: goodsNamed(told) } : { what: told }
}

let number = 0
// With the counter back at zero the next customer told gets the first phone again, which the fixed
// address of 张丽 relies on.
withTheData(() => (number = 0))
const tagIds = new Map<string, string>()

const inMinutes = (ago: Duration) => msOf(ago) / 60_000

/**
 * Registers one customer's whole life as separate events. Only the id and the phone are settled at
 * once; the rest happens in callbacks, and partner is a function so that the caller is looked up
 * when an event needs it.
 */
function tell(told: Told, from: 'partner' | 'pool', offeredSince?: Duration) {
  const { id = newId(), name, came, steps = 0, level, score } = told
  const partner = () => callerOf(people.partner)
  // The counter rises while telling, not on arrival, so phones follow the order of the tables and
  // not the dates. The first is 139 followed by 20260001, eleven digits in all.
  const phone = `139${`${20_260_000 + ++number}`}`
  happened(came, () => {
    const avatar = told.face ? `/static/images/people/customer${told.face}.png` : ''
    // Claimed customers and those from the pool arrive without a partner; for the claimed ones the
    // claim below makes the link.
    const by = from === 'partner' && !told.claimed ? people.partner.id : undefined
    customerComes({ id, phone, name, avatar, by, invited_by: told.brought })
    if (told.claimed) claim(partner(), id)
    if (told.about) customerDid(id, 'introduce', { about: told.about })
    told.tags?.forEach((tag, place) =>
      db.insert('customer_tagged', { customer_id: id, tag_id: tagIds.get(tag)!, place }),
    )
  })
  if (score) {
    const violation = { title: '频繁更换设备', code_label: 'B2', desc: '3天内在4台手机上登录。' }
    // Later than a month ago: by now they would have made it good.
    const judged = inMinutes(came) < inMinutes('25d') ? came : '25d'
    happened(judged, () => judge(id, score, score < 65 ? violation : undefined))
  }
  // One after the other since they came.
  const did = (part: number, what: DoingName, detail: Detail) =>
    happened(`${Math.floor(inMinutes(came) * part)}m`, () => customerDid(id, what, detail))
  // Spreads the steps evenly over the time since arrival, leaving a gap at the end. With eight
  // steps the shares are 8/9 down to 1/9: for 120d the first falls 153600 minutes ago and the
  // eighth 19200. Every step gets the same detail, whichever part of it applies.
  leadingTo.slice(0, steps).forEach((what, at) => {
    const detail = { goods: goodsNamed('纯棉中筒袜 5双装'), health: told.health }
    did((leadingTo.length - at) / (leadingTo.length + 1), what, detail)
  })
  if (level) did(0.8, 'rise', { what: 'Lv2' })
  // Lv3 is reached by way of Lv2, so both rises are recorded: for 120d the first comes 96 days
  // ago, the second about 7.
  if (level === 'Lv3') did(0.06, 'rise', { what: 'Lv3' })
  told.did?.forEach(([ago, what, about]) => happened(ago, () => customerDid(id, what, detailOf(what, about))))
  told.orders?.forEach(([goods, ago, outcome, quantity]) => {
    // Each missing part is filled in on its own, so a row should give all three or none; a
    // province alone would be joined to 杭州市.
    const { province = '浙江省', city = '杭州市', district = '西湖区' } = told.about ?? {}
    const receiver = { name, phone, address: `${province}${city}${district}${homeOf(phone)}` }
    happened(ago, () => buy({ customer: id, receiver, quantity, goods: goodsNamed(goods) }, outcome))
  })
  told.visits?.forEach(([ago, kind, content]) =>
    happened(ago, () => {
      // The id and the time are taken inside the event, so that they belong to the visit and not
      // to the telling.
      const visit = { id: newId(), customer_id: id, partner_id: people.partner.id, visit_time: now() }
      db.insert('customer_visits', { ...visit, name: kind, content })
    }),
  )
  // Customers on offer arrive like the rest of the pool and are assigned only now, so this has to
  // be more recent than their came.
  if (offeredSince) happened(offeredSince, () => assign(partner(), id))
  // One minute ago is later than any other event in these tables, so the silence and the partner's
  // notes are applied to the finished history.
  happened('1m', () => {
    if (told.silent) staysSilent(id)
    db.update('customers', id, told.noted ?? {})
  })
}

const streets = ['人民路', '解放路', '中山路', '建设路', '和平路', '新华路', '文化路']
/** Another one for each phone. */
function homeOf(phone: string) {
  // The last four digits alone decide the address, so a phone gives the same home each time. For
  // 13920260001 the number is 1: 解放路, 13号, 2幢, 302室.
  const number = Number(phone.slice(-4))
  return `${streets[number % streets.length]}${(number % 90) + 12}号${(number % 8) + 1}幢${(number % 6) + 2}0${(number % 4) + 1}室`
}

/** The platform has found out how he came to his red packets. */
function judgeWang() {
  const id = customerIds.wangjianguo
  // His row has no score, so both ratings come from here, falling from 55 to 35.
  happened('14d', () => judge(id, 55, { title: '频繁更换设备', code_label: '', desc: '3天内在5台手机上登录。' }))
  happened('11d', () =>
    judge(id, 35, { title: '虚假助力', code_label: 'A1', desc: '用6个虚拟号码为自己的零元购助力。' }),
  )
  const friends = ['小王', '阿杰', '老周', '婷婷', '大林', '小宇', '阿萍']
  // The friends arrive from 70 to 64 days ago, before his first red packet at 60d. The index is
  // the last digit of the phone, so ten friends are the limit for eleven digits.
  friends.forEach((name, at) =>
    happened(`${70 - at}d`, () => {
      // Looked up inside the event, as the neighbour has to exist by then.
      const by = userByPhone(neighbours.hejing)!.id
      const friend = customerComes({ by, name, phone: `1396000000${at}`, invited_by: id })
      customerDid(friend, 'draw', { what: '1元红包' })
    }),
  )
  // The last three return under the phones they arrived with. Since slice starts counting at 0
  // again, 4 is added back: 大林 is at 0 here and has the phone ending in 4.
  friends
    .slice(4)
    .forEach((_name, at) =>
      happened(`${3 + at}d`, () =>
        customerDid(customerComes({ phone: `1396000000${at + 4}` }), 'look', { goods: goodsNamed('赣南脐橙 5斤装') }),
      ),
    )
}

story(() => {
  // Fills tagIds before anybody is told, because arrivals with tags read it.
  for (const [info, names] of Object.entries(catalogue)) {
    for (const name of names) {
      tagIds.set(name, newId())
      db.insert('customer_tags', { id: tagIds.get(name)!, name, info })
    }
  }
  mine.forEach((told) => tell(told, 'partner'))
  offered.forEach(([since, told]) => tell(told, 'pool', since))
  pool.forEach((told) => tell(told, 'pool'))
  judgeWang()
  // Falls between the arrival of 张丽 at 120d and her first order at 96d; homeOf gives the same
  // street and door as on her orders.
  happened('100d', () =>
    db.insert('customer_addresses', {
      id: newId(),
      customer_id: customerIds.zhangli,
      name: '张丽',
      receiver_phone: '13920260001',
      province: '浙江省',
      city: '杭州市',
      district: '西湖区',
      address: homeOf('13920260001'),
      is_default_address: 1,
    }),
  )
})
