import type { Activity } from '../../../contract/customers/activity'
import { contactStep, type CustomerProfile, type HealthNote } from '../../../contract/customers/customers'
import { maskPhone } from '../../../contract/numbers'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { refuse } from '../../core/refuse'
import { fingerprint } from '../../core/secrets'
import { completeStep } from '../partners/steps'
import { whenClosing } from '../people/closing'
import { whenNumberChanges, whenRegistered } from '../people/users'
import { phoneColumns, type CustomerRecord } from './customers'
import { tellHistory } from './history'

/** Goods of the mini program's shop, with the price of one piece. */
export interface ShopGoods {
  id: string
  name: string
  image: string
  cents: number
}

/** What customers tell about themselves. */
export const personal = [
  'gender',
  'age',
  'birthday',
  'marriage',
  'do_you_have_children',
  'work',
  'province',
  'city',
  'district',
  'demand',
] as const

/** What is told with something that a customer does. */
export interface Detail {
  goods?: ShopGoods
  cents?: number
  /** What they have won, the level that they have reached, or why. */
  what?: string
  health?: HealthNote[]
  about?: Partial<Pick<CustomerProfile, (typeof personal)[number]>>
  /** How many friends have helped them so far. */
  friends?: number
}

interface Doing {
  /** What has to be told with it. */
  needs?: keyof Detail
  /** As the partner reads it. */
  says: (detail: Detail) => string
  /** How the feed knows it. Others stand there in the words of `says`. */
  activity?: Pick<Activity, 'type'> & Partial<Activity>
  /** The step that it completes. */
  step?: string
  /** What else it brings; answers the columns of the customer that it changes. */
  does?: (customer: CustomerRecord, detail: Detail) => Record<string, Value>
}

const goodsOf = ({ goods }: Detail) => goods?.name ?? ''
const centsOf = ({ cents = 0 }: Detail) => cents

function moveDeposit(customer: CustomerRecord, cents: number, details: string) {
  const recharge_cents = customer.recharge_cents + cents
  if (recharge_cents < 0) refuse('这位客户的充值余额不足。', 400)
  tellHistory(customer.id, 'recharge', {
    details,
    operation_type: cents < 0 ? 'consume' : 'recharge',
    amount: yuan(Math.abs(cents)),
    after_balance: yuan(recharge_cents),
  })
  return { recharge_cents }
}

/** Whoever takes part needs so many friends to help. */
const friendsNeeded = 5
const friendsMissing = ({ friends = 0 }: Detail) => friendsNeeded - Math.min(Math.max(friends, 0), friendsNeeded - 1)

function tellFree(id: string, { goods }: Detail, join_status: 'help' | 'unclaimed' | 'received', missing = 0) {
  db.run(
    `DELETE FROM customer_history WHERE customer_id = ? AND kind = 'clue' AND json_extract(data, '$.name') = ?`,
    id,
    goods!.name,
  )
  tellHistory(id, 'clue', {
    active_type: 'zero',
    goods_image: goods!.image,
    name: goods!.name,
    help_num: friendsNeeded - missing,
    need_help_num: friendsNeeded,
    left_hel_num: missing,
    help_status: missing ? 0 : 1,
    join_status,
  })
}

const doings = {
  contact: {
    says: () => '通过了企业微信好友申请',
    step: contactStep,
    does(customer) {
      if (!customer.partner_id) refuse('这位客户还没有合伙人。', 400)
      return { wechat_pass_time: customer.wechat_pass_time || now() }
    },
  },
  // What the partner passes on counts once the customer has answered the questions about it.
  privacy: { says: () => '看完了个人隐私象限', step: '传达个人隐私象限' },
  founder: { says: () => '看完了创始人信息', step: '传达创始人信息' },
  company: { says: () => '看完了企业价值', step: '传达企业价值' },
  install: { says: () => '下载了TarvoAPP', step: '下载TarvoAPP' },
  introduce: { needs: 'about', says: () => '介绍了自己', does: (_customer, { about }) => ({ ...about }) },
  look: { needs: 'goods', says: (detail) => `浏览了${goodsOf(detail)}`, activity: { type: 'browse' } },
  order: { needs: 'goods', says: (detail) => `下单了${goodsOf(detail)}`, activity: { type: 'order' } },
  vote: { says: () => '参加了一次投票', step: '完成投票' },
  askFriends: {
    needs: 'goods',
    says: (detail) => `参与0元购${goodsOf(detail)}，还差${friendsMissing(detail)}位好友`,
    activity: { type: 'zero', flag: 'browse' },
    does(customer, detail) {
      tellFree(customer.id, detail, 'help', friendsMissing(detail))
      return {}
    },
  },
  win: {
    needs: 'goods',
    says: (detail) => `参与0元购获得${goodsOf(detail)}，还未领取`,
    activity: { type: 'zero', flag: 'unclaimed' },
    does(customer, detail) {
      tellFree(customer.id, detail, 'unclaimed')
      return {}
    },
  },
  free: {
    needs: 'goods',
    says: (detail) => `0元领取了${goodsOf(detail)}`,
    activity: { type: 'zero', flag: 'join' },
    step: '完成零元购',
    does(customer, detail) {
      tellFree(customer.id, detail, 'received')
      return { zero_purchases: customer.zero_purchases + 1 }
    },
  },
  health: {
    says: () => '填写了健康问卷',
    step: '完成健康问卷',
    does: (_customer, { health, about }) => ({ ...about, ...(health && { health: JSON.stringify(health) }) }),
  },
  recharge: {
    needs: 'cents',
    says: (detail) => `双倍充值${yuan(centsOf(detail))}元`,
    activity: { type: 'doublerecharge' },
    does: (customer, detail) => moveDeposit(customer, centsOf(detail), '充值'),
  },
  spend: {
    needs: 'cents',
    says: (detail) => `用充值余额支付${yuan(centsOf(detail))}元`,
    does: (customer, detail) => moveDeposit(customer, -centsOf(detail), detail.what ?? '购买商品'),
  },
  draw: { needs: 'what', says: ({ what }) => `转盘抽奖获得${what}`, activity: { type: 'turntable' } },
  redPacket: {
    needs: 'cents',
    says: (detail) => `领取了${yuan(centsOf(detail))}元红包`,
    does(customer, detail) {
      tellHistory(customer.id, 'clue', {
        active_type: 'red_packet',
        amount: yuan(centsOf(detail)),
        withdrawal_status: 0,
      })
      return { red_envelope_cents: customer.red_envelope_cents + centsOf(detail) }
    },
  },
  withdraw: {
    needs: 'cents',
    says: (detail) => `提现了${yuan(centsOf(detail))}元红包`,
    does(customer, detail) {
      const withdrawn_cents = customer.withdrawn_cents + centsOf(detail)
      if (withdrawn_cents > customer.red_envelope_cents) refuse('这位客户没有这么多红包。', 400)
      return { withdrawn_cents }
    },
  },
  rise: {
    needs: 'what',
    says: ({ what }) => `升为${what}`,
    does(customer, { what }) {
      if (!/^Lv[1-9]$/.test(what!) || what! <= customer.level) refuse('请填写比现在更高的级别，例如Lv2。', 400)
      tellHistory(customer.id, 'level', { reason: `升为${what}` })
      return { level: what! }
    },
  },
} satisfies Record<string, Doing>

export type DoingName = keyof typeof doings
export const doingNames = Object.keys(doings) as DoingName[]

/** The commands name a sum otherwise. */
const toldAs = (field: keyof Detail) => (field === 'cents' ? 'amount' : field)

type Listener = (customer: CustomerRecord, did: DoingName, detail: Detail) => void
const listeners: Listener[] = []
/** For whoever counts what customers do. A refusal undoes it. */
export const whenCustomerDid = (hears: Listener) => void listeners.push(hears)

/** A customer has done something outside of this app. */
export const customerDid = (customerId: string, did: DoingName, detail: Detail = {}) =>
  db.transaction(() => {
    const doing: Doing = doings[did]
    const customer =
      db.one<CustomerRecord>('SELECT * FROM customers WHERE id = ?', customerId) ??
      refuse('没有找到这位客户，请返回后重试。', 400)
    if (doing.needs && !detail[doing.needs]) refuse(`“${did}”需要填写“${toldAs(doing.needs)}”。`, 400)
    const said = doing.says(detail)
    db.update('customers', customerId, { ...doing.does?.(customer, detail), client_review_info: said })
    const { type = '', flag = '' } = doing.activity ?? {}
    const named = goodsOf(detail) || detail.what || (detail.cents ? `${yuan(detail.cents)}元` : '')
    tellHistory(customerId, 'activity', {
      type,
      flag,
      goods_name: type ? named : said,
      goods_image: (type && detail.goods?.image) || '',
    })
    tellHistory(customerId, 'browse', {
      page: did === 'look' ? goodsOf(detail) : '',
      content: said,
      second: said.length * 9,
    })
    if (doing.step) completeStep(customerId, doing.step)
    listeners.forEach((hears) => hears(customer, did, detail))
  })

const withNumber = (phone: string) =>
  db.all<{ id: string }>('SELECT id FROM customers WHERE phone_mark = ?', fingerprint(phone))

/** Whoever had closed the account is back, and can be reached again. */
export function nameAgain(phone: string, name = '') {
  const lost = "SELECT id FROM customers WHERE phone_mark = ? AND phone = ''"
  for (const { id } of db.all<{ id: string }>(lost, fingerprint(phone)))
    db.update('customers', id, { name: name || maskPhone(phone), ...phoneColumns(phone) })
}

/** Customers are known by their number when they register in this app. */
function recognise({ id, phone }: { id: string; phone: string }) {
  nameAgain(phone, db.one<{ realname: string }>('SELECT realname FROM users WHERE id = ?', id)!.realname)
  for (const customer of withNumber(phone)) {
    db.update('customers', customer.id, { platform_customer_id: id })
    customerDid(customer.id, 'install')
  }
}
whenRegistered(recognise)
/** Their partner calls the new number, and whoever gets the old one is somebody else. */
whenNumberChanges((user) => {
  const [own] = db.all<{ id: string }>('SELECT id FROM customers WHERE platform_customer_id = ?', user.id)
  if (!own) recognise(user)
  else if (!withNumber(user.phone).length) db.update('customers', own.id, phoneColumns(user.phone))
})

/** Their partner has no business with them any more. What they have bought, and whom the partner knows, stays. */
export function forget(user: { id: string }) {
  const own = db.all<{ id: string }>(
    `SELECT id FROM customers WHERE platform_customer_id = ? AND wechat_pass_time = ''
       AND NOT EXISTS (SELECT 1 FROM customer_orders WHERE customer_id = customers.id)`,
    user.id,
  )
  for (const { id } of own) {
    db.run('DELETE FROM customer_addresses WHERE customer_id = ?', id)
    db.update('customers', id, {
      ...Object.fromEntries(personal.map((column) => [column, ''])),
      gender: null,
      health: '[]',
      name: '已注销用户',
      customer_network_name: '',
      avatar: '',
      phone: '',
      phone_star: '',
    })
  }
}
whenClosing(forget)
