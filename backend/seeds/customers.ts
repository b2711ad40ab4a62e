import { customerSigns as signs, firstPurchase, stepStates } from '../../contract/customers/customers'
import { after, before, type Duration } from '../core/clock'
import { db, type Value } from '../core/database'
import { newId } from '../core/ids'
import { withTheData } from '../core/memory'
import { addCustomer } from '../records/customers/customers'
import { tellHistory } from '../records/customers/history'
import { people } from './people'
import { buy, goodsNamed, type Outcome } from './purchases'
import { happened, story } from './story'

/** Tags of the CRM, by their group. */
const catalogue: Record<string, string[]> = {
  客户类别: ['老客户', '新客户'],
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
}

interface Told {
  id?: string
  name: string
  /** How long they have been the partner's. */
  came: Duration
  /** Number of their picture. */
  face?: number
  tags?: string[]
  /** How many of the steps are done, and whether the next one got no answer. */
  steps?: number
  silent?: boolean
  orders?: [goods: string, yuan: number, ago: Duration, outcome?: Outcome][]
  /** How long ago, and what about. */
  visits?: [ago: Duration, name: string, content: string][]
  did?: [ago: Duration, type: string, goods: string, flag?: string][]
  health?: object[]
  more?: Record<string, Value>
}

const mine: Told[] = [
  {
    id: customerIds.zhangli,
    name: '张丽',
    came: '120d',
    face: 2,
    tags: ['老客户', '肠道', '看重品质', '晚上方便'],
    steps: 9,
    orders: [
      ['益生菌固体饮料 30条', 298, '7d', '已发货'],
      ['膳食纤维粉 2罐', 176, '45d', '已完成'],
      ['益生菌固体饮料 体验装', 39.9, '96d', '已完成'],
    ],
    visits: [
      ['7d', '小额交易', '下单益生菌30条装，提醒早餐后温水冲服。'],
      ['30d', '案例分享', '发了两位老客户的反馈，她很感兴趣。'],
      ['95d', '付邮送赠品', '体验装已签收，口感能接受。'],
      ['119d', '个人介绍', '互相认识了，她平时晚上八点后方便。'],
    ],
    did: [
      ['2h', 'browse', '高山云雾绿茶 250g'],
      ['9d', 'zero', '新疆长绒棉毛巾 3条装', 'join'],
    ],
    health: [
      { health_issues: '便秘', health_impact_degree: '中等', years_since: '3', improve_results: '明显改善' },
      { health_issues: '入睡困难', health_impact_degree: '轻微', years_since: '1', improve_results: '' },
    ],
    more: {
      sign: signs.starred,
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
      next_visit_time: after('0s').slice(0, 10),
      credit_score: 92,
      level: 'Lv3',
      recharge_cents: 20000,
      red_envelope_cents: 8650,
      withdrawn_cents: 6000,
      zero_purchases: 3,
    },
  },
  {
    id: customerIds.liqiang,
    name: '李强',
    came: '60d',
    face: 3,
    tags: ['老客户', '体重管理', '看重价格'],
    steps: 9,
    orders: [['乳清蛋白粉 900g', 268, '14d', '已完成']],
    visits: [['14d', '小额交易', '买了一罐蛋白粉，健身后喝。']],
    did: [['5h', 'zero', '纯棉中筒袜 5双装', 'unclaimed']],
    more: {
      gender: 1,
      age: '29岁',
      work: '程序员',
      province: '上海市',
      city: '上海市',
      district: '浦东新区',
      credit_score: 85,
      level: 'Lv2',
      next_visit_time: after('3d').slice(0, 10),
    },
  },
  {
    id: customerIds.zhaomin,
    name: '赵敏',
    came: '1d',
    face: 5,
    tags: ['新客户'],
    steps: 1,
    did: [['20h', 'browse', '氨基酸泡沫洗手液 500ml']],
    more: { invited_by: customerIds.zhangli, gender: 0, credit_score: 100, level: 'Lv1' },
  },
  {
    id: customerIds.sunyue,
    name: '孙悦',
    came: '88d',
    face: 7,
    tags: ['老客户', '睡眠', '喜欢语音'],
    steps: 7,
    silent: true,
    orders: [['褪黑素软糖 60粒', 128, '21d', '已退款']],
    visits: [['2h', '跟进', '有效跟进：包装有破损，已补发，她很满意。']],
    did: [['2d', 'turntable', '5元红包']],
    more: {
      sign: signs.starred,
      gender: 0,
      age: '41岁',
      work: '会计',
      province: '江苏省',
      city: '苏州市',
      district: '姑苏区',
      credit_score: 78,
      level: 'Lv2',
    },
  },
  {
    name: '王建国',
    came: '150d',
    face: 8,
    steps: 3,
    silent: true,
    did: [['12d', 'zero', '新疆长绒棉毛巾 3条装', 'join']],
    more: {
      sign: signs.worthless,
      gender: 1,
      age: '52岁',
      credit_score: 35,
      level: 'Lv1',
      risk_level: 'black',
      red_envelope_cents: 15600,
      withdrawn_cents: 12000,
      zero_purchases: 11,
    },
  },
  {
    name: '刘芳',
    came: '40d',
    face: 6,
    tags: ['新客户', '喜欢试用装'],
    steps: 4,
    did: [['1d', 'doublerecharge', '100元']],
    more: {
      gender: 0,
      age: '33岁',
      credit_score: 61,
      level: 'Lv2',
      risk_level: 'gray',
      recharge_cents: 10000,
      zero_purchases: 2,
      invited_by: customerIds.zhangli,
    },
  },
  {
    name: '陈浩',
    came: '35d',
    face: 1,
    steps: 5,
    did: [['4d', 'browse', '东北五常大米 10斤装']],
    more: { gender: 1, credit_score: 88 },
  },
  {
    name: '周婷',
    came: '30d',
    steps: 2,
    did: [['6d', 'browse', '云南小粒咖啡 挂耳20包']],
    more: { gender: 0, credit_score: 90, invited_by: customerIds.liqiang },
  },
  {
    name: '吴磊',
    came: '26d',
    steps: 1,
    more: { sign: signs.worthless, gender: 1, credit_score: 70, wechat_pass_time: '' },
  },
  {
    id: customerIds.zhengxue,
    name: '郑雪',
    came: '22d',
    face: 4,
    steps: 8,
    orders: [['维生素C咀嚼片', 69, '3d']],
    more: { sign: signs.starred, gender: 0, credit_score: 95, level: 'Lv2' },
  },
  { name: '冯刚', came: '15d', steps: 0, more: { gender: 1, wechat_pass_time: '', clue_sources_name: '分配' } },
  {
    name: '何雨桐',
    came: '6d',
    face: 2,
    steps: 3,
    did: [['30h', 'zero', '氨基酸泡沫洗手液 500ml', 'browse']],
    more: { gender: 0, clue_sources_name: '认领' },
  },
]

/** They have partners no longer, or never had any. */
const pool: Told[] = [
  {
    name: '沈佳',
    came: '5d',
    face: 6,
    orders: [['赣南脐橙 5斤装', 39.9, '4d']],
    did: [['1h', 'browse', '赣南脐橙 5斤装']],
    more: { credit_score: 96, level: 'Lv3', red_envelope_cents: 520 },
  },
  {
    name: '韩磊',
    came: '9d',
    did: [['3h', 'zero', '纯棉中筒袜 5双装', 'unclaimed']],
    more: { credit_score: 82, level: 'Lv1' },
  },
  {
    name: '杨柳',
    came: '12d',
    face: 4,
    orders: [
      ['高山云雾绿茶 250g', 88, '10d'],
      ['云南小粒咖啡 挂耳20包', 59, '8d'],
    ],
    more: { credit_score: 91, level: 'Lv2', red_envelope_cents: 1260 },
  },
  { name: '朱明', came: '15d', more: { credit_score: 58 } },
  {
    name: '许诺',
    came: '20d',
    face: 5,
    did: [['2d', 'turntable', '洗手液一瓶']],
    more: { credit_score: 77, level: 'Lv1', red_envelope_cents: 300 },
  },
  {
    name: '曹阳',
    came: '24d',
    face: 1,
    did: [['5d', 'doublerecharge', '50元']],
    more: { credit_score: 80, level: 'Lv2', recharge_cents: 5000 },
  },
  { name: '彭丹', came: '31d', more: { credit_score: 66 } },
  {
    name: '董洁',
    came: '33d',
    face: 7,
    did: [['6d', 'browse', '新疆长绒棉毛巾 3条装']],
    more: { credit_score: 89, level: 'Lv1' },
  },
]

/** Already offered to the partner: how long until they go back to the pool. */
const assigned: [left: Duration, told: Told][] = [
  [
    '2h',
    {
      name: '秦岚',
      came: '3d',
      face: 2,
      orders: [['东北五常大米 10斤装', 69.8, '6d']],
      did: [['25m', 'browse', '东北五常大米 10斤装']],
      more: { credit_score: 93, level: 'Lv2', red_envelope_cents: 880 },
    },
  ],
  [
    '9h',
    {
      name: '邓超群',
      came: '4d',
      face: 3,
      orders: [['高山云雾绿茶 250g', 176, '20d']],
      did: [['4h', 'zero', '新疆长绒棉毛巾 3条装', 'join']],
      more: { credit_score: 74, level: 'Lv1' },
    },
  ],
  ['20h', { name: '蒋欣', came: '8d', more: { credit_score: 87 } }],
]

const steps: [name: string, description: string, cents: number][] = [
  ['新增企业微信', '客户通过了企业微信好友', 500],
  ['传达个人隐私象限', '说明如何保护客户的个人信息', 50],
  ['传达创始人信息', '介绍平台的创始人和理念', 50],
  ['传达企业价值', '介绍平台能为客户带来什么', 50],
  ['下载TarvoAPP', '客户用自己的手机登录', 500],
  ['完成投票', '客户参加了一次投票', 300],
  ['完成零元购', '客户领到了第一件零元购商品', 500],
  ['完成健康问卷', '客户填写了健康状况', 1000],
  [firstPurchase, '客户完成第一笔30元以上的订单', 500],
]

const pictures: [word: string, picture: string][] = [
  ['脐橙', 'orange'],
  ['绿茶', 'tea'],
  ['大米', 'rice'],
  ['咖啡', 'coffee'],
  ['洗手液', 'soap'],
  ['毛巾', 'towel'],
  ['袜', 'socks'],
]
const pictureOf = (goods: string) => {
  const found = pictures.find(([word]) => goods.includes(word))
  return found ? `/static/images/goods/${found[1]}.png` : ''
}

const lastDone: Record<string, (goods: string) => string> = {
  browse: (goods) => `浏览了${goods}`,
  order: (goods) => `下单了${goods}`,
  zero: (goods) => `参与了0元购活动：${goods}`,
  doublerecharge: (goods) => `双倍充值${goods}`,
  turntable: (goods) => `转盘抽奖获得${goods}`,
}

let number = 0
withTheData(() => (number = 0))
const tagIds = new Map<string, string>()

function tell(
  {
    id,
    name,
    came,
    face,
    tags = [],
    steps: done = 0,
    silent,
    orders = [],
    visits = [],
    did = [],
    health = [],
    more,
  }: Told,
  standing: Record<string, Value>,
) {
  number++
  const [latest] = did
  const phone = `139${`${20_260_000 + number}`}`
  const customer = addCustomer({
    ...(id && { id }),
    name,
    phone,
    avatar: face ? `/static/images/people/customer${face}.png` : '',
    platform_customer_id: `17800000000000800${`${number}`.padStart(2, '0')}`,
    customer_network_name: `${name}的微信`,
    platformName: 'Tarvo商城',
    customer_type: '10',
    clue_sources_name: '邀请',
    create_time: before(came),
    wechat_pass_time: standing.standing === 'kept' ? before(came) : '',
    client_review_info: latest ? (lastDone[latest[1]]?.(latest[2]) ?? '') : '',
    health: JSON.stringify(health),
    ...standing,
    ...more,
  })
  tags.forEach((tag, place) => db.insert('customer_tagged', { customer_id: customer, tag_id: tagIds.get(tag)!, place }))
  steps.forEach(([subsidy_dimension_id_name, description, subsidy_cents], at) =>
    db.insert('customer_steps', {
      id: newId(),
      customer_id: customer,
      subsidy_dimension_id_name,
      description,
      subsidy_cents,
      completion_status: at < done ? stepStates.done : silent && at === done ? stepStates.noAnswer : stepStates.open,
      // One after the other since they came.
      completion_time: at < done ? before(`${(parseInt(came) * (steps.length - at)) / (steps.length + 1)}d`) : null,
    }),
  )
  for (const [goods, yuan, ago, outcome] of orders) {
    const receiver = { name, phone, address: '文三路 88 号 3 幢 502' }
    const cents = Math.round(yuan * 100)
    happened(ago, () => buy({ customer, cents, receiver, goods: goodsNamed(goods, cents) }, outcome))
  }
  for (const [ago, kind, content] of visits) {
    db.insert('customer_visits', {
      id: newId(),
      customer_id: customer,
      partner_id: people.partner.id,
      name: kind,
      content,
      visit_time: before(ago),
    })
  }
  for (const [ago, type, goods_name, flag = ''] of did) {
    tellHistory(customer, 'activity', { type, flag, goods_name, goods_image: pictureOf(goods_name) }, before(ago))
    tellHistory(
      customer,
      'browse',
      {
        page: type === 'browse' ? goods_name : '',
        content: lastDone[type]!(goods_name),
        second: goods_name.length * 9,
      },
      before(ago),
    )
  }
  return customer
}

/** What only the customer whom partners open first has behind them. */
function tellMoreOfZhangli(id: string) {
  const pages: [Duration, string, number][] = [
    ['2h', '商品详情', 125],
    ['3h', '首页', 18],
    ['26h', '零元购', 64],
    ['2d', '我的红包', 0],
    ['4d', '签到', 9],
    ['5d', '首页', 33],
  ]
  pages.forEach(([ago, page, second]) => tellHistory(id, 'browse', { page, content: '', second }, before(ago)))
  tellHistory(id, 'level', { reason: '累计消费满500元，升为Lv3' }, before('7d'))
  tellHistory(id, 'level', { reason: '完成首单，升为Lv2' }, before('96d'))
  tellHistory(
    id,
    'recharge',
    { details: '购买益生菌固体饮料', operation_type: 'consume', amount: '100.00', after_balance: '200.00' },
    before('7d'),
  )
  tellHistory(
    id,
    'recharge',
    { details: '充值', operation_type: 'recharge', amount: '300.00', after_balance: '300.00' },
    before('50d'),
  )
  const towel = { goods_image: pictureOf('毛巾'), name: '新疆长绒棉毛巾 3条装', need_help_num: 5 }
  tellHistory(
    id,
    'clue',
    { active_type: 'zero', ...towel, help_num: 3, left_hel_num: 2, help_status: 0, join_status: 'help' },
    before('9d'),
  )
  tellHistory(id, 'clue', { active_type: 'red_packet', amount: '6.50', withdrawal_status: 0 }, before('10d'))
  db.insert('customer_addresses', {
    id: newId(),
    customer_id: id,
    name: '张丽',
    receiver_phone: '13920260001',
    province: '浙江省',
    city: '杭州市',
    district: '西湖区',
    address: '文三路 88 号 3 幢 502',
    is_default_address: 1,
  })
}

function tellWhyBlack(id: string) {
  tellHistory(
    id,
    'violation',
    { no: 1, title: '虚假助力', code_label: 'A1', desc: '用6个虚拟号码为自己的零元购助力。' },
    before('12d'),
  )
  tellHistory(
    id,
    'violation',
    { no: 2, title: '频繁更换设备', code_label: '', desc: '3天内在5台手机上登录。' },
    before('14d'),
  )
  const names = ['小王', '阿杰', '老周', '婷婷', '大林', '小宇', '阿萍']
  names.forEach((nickname, at) =>
    tellHistory(
      id,
      'invitee',
      {
        nickname,
        avatar: '',
        credit_score: 40 + at * 9,
        zero_buy_count: at,
        lottery_count: at * 2,
        withdrawal_amount: `${at * 3}.50`,
        is_active: at > 3,
      },
      before(`${20 + at}d`),
    ),
  )
}

story(() => {
  number = 0
  for (const [info, names] of Object.entries(catalogue)) {
    for (const name of names) {
      tagIds.set(name, newId())
      db.insert('customer_tags', { id: tagIds.get(name)!, name, info })
    }
  }
  const partner = { partner_id: people.partner.id }
  // Who was invited comes after who has invited them.
  for (const told of mine) {
    const id = tell(told, { ...partner, standing: 'kept' })
    if (told.id === customerIds.zhangli) tellMoreOfZhangli(id)
    if (told.more?.risk_level === 'black') tellWhyBlack(id)
  }
  for (const [left, told] of assigned) {
    tell(told, { ...partner, standing: 'assigned', revert_time: after(left), clue_sources_name: '分配' })
  }
  for (const told of pool) tell(told, { standing: 'pool', clue_sources_name: '' })
})
