import {
  merchantBillTypes as types,
  moneyStates,
  servicePay,
  walletBillKinds,
  walletWays as ways,
  withdrawMethods as methods,
  type MoneyState,
} from '../../contract/money'
import { yuan } from './cents'
import { db } from './database'
import { book, booked, change, holdings, letTimePass, type Entry } from './ledger'
import { refuse } from './refuse'

/**
 * What money does here, by name; `taskMoney.ts` has what it does for a task. `key` is the id of what causes a
 * movement: for one key it happens once, and a key that comes with another amount or owner is an error. Amounts
 * are whole cents. What an account can't bear is refused with a text for its owner.
 */
export interface Movement {
  key: string
  cents: number
}

export const funds = (owner_id: string) => ({ account: 'funds', owner_id }) as const
export const wallet = (owner_id: string) => ({ account: 'wallet', owner_id }) as const

interface TopUp extends Movement {
  merchant: string
  title: string
  /** How it was paid, one of `withdrawMethods`. */
  method?: number
}

/** Money from outside arrives in a merchant's funds. */
export const topUp = ({ key, cents, merchant, title, method = methods.alipay }: TopUp) =>
  book('top up', key, { cents, merchant }, () => [
    { ...funds(merchant), type: types.in, title, method, money: cents, available: cents },
  ])

/** Gift money, which pays for tasks only. */
export const giveGift = ({ key, cents, merchant }: Movement & { merchant: string }) =>
  book('gift', key, { cents, merchant }, () => [
    { ...funds(merchant), type: types.freeze, title: '平台赠送金', money: 0, gift: cents },
  ])

/** For whoever is told that money has arrived: what of it has paid a debt at once, to go on in the same sentence. */
export function repaidInWords(...arrived: { id: string }[]) {
  const cents = arrived.flatMap(({ id }) => booked('debt paid', id)).reduce((sum, { debt }) => sum - debt, 0)
  return cents ? `，其中${yuan(cents)}元补扣了此前的欠款` : ''
}

/** The bill says what has left the account. The rest stands on the bills that take it later, and here in words. */
const fineOf = (cents: number, available: number, remark: string) => {
  const taken = Math.min(cents, available)
  const owed = cents - taken
  const way = '平台罚款'
  return {
    way,
    title: owed ? `${way}（尚欠${yuan(owed)}元）` : way,
    remark: owed ? `${remark}（余额不足，尚欠${yuan(owed)}元，将从之后的入账中扣除）` : remark,
    available: -taken,
    debt: owed,
  }
}

/**
 * What customer service has decided against a merchant; `remark` is its decision. What the account lacks for it
 * is a debt that the next money to come in pays. Answers what was taken and what is owed, for the agent to read.
 */
export function penalise({ key, cents, merchant, remark }: Movement & { merchant: string; remark: string }) {
  const [bill] = book('penalty', key, { cents, merchant }, () => {
    const fine = fineOf(cents, holdings('funds', merchant).available, remark)
    return [{ ...funds(merchant), ...fine, type: types.penalty, method: methods.available, money: -fine.available }]
  })
  return { taken: -bill!.available, owed: bill!.debt }
}

/** The same against a talent. */
export const penaliseTalent = ({ key, cents, user, remark }: Movement & { user: string; remark: string }) =>
  book('penalty', key, { cents, user }, () => {
    const fine = fineOf(cents, holdings('wallet', user).available, remark)
    return [{ ...wallet(user), ...fine, type: walletBillKinds.fee, money: fine.available }]
  })

/** Money that a talent can use at once or, in the frozen state given, from a time on. */
export const income = (cents: number, state: MoneyState, thawTime?: string) =>
  thawTime
    ? { money: cents, frozen: cents, state, thaw_time: thawTime, due_time: thawTime }
    : { money: cents, available: cents }

const earnings = {
  redPacket: { type: walletBillKinds.redPacket, way: ways.redPacket, title: ways.redPacket },
  service: { type: walletBillKinds.service, way: ways.service, title: servicePay },
  orders: { type: null, way: ways.orders, title: ways.orders },
  team: { type: null, way: ways.team, title: ways.team },
  subsidy: { type: null, way: ways.subsidy, title: ways.subsidy },
  reward: { type: null, way: ways.reward, title: ways.reward },
  promotion: { type: walletBillKinds.task, way: '商品推广收入', title: '商品推广收入' },
  compensation: { type: walletBillKinds.service, way: '投诉补偿', title: '投诉补偿' },
  cashBack: { type: null, way: ways.cashBack, title: ways.cashBack },
  influencers: { type: null, way: ways.influencers, title: '达人分销佣金结算' },
  sampleVideo: { type: walletBillKinds.task, way: '寄样视频收入', title: '寄样视频结算' },
}

interface Earning extends Movement {
  user: string
  by: keyof typeof earnings
  title?: string
  remark?: string
  /** The work that it was earned by, where there is one. */
  task?: Pick<Entry, 'task_id' | 'task_name' | 'task_number'>
  thawTime?: string
}

/** What the platform itself pays a user for. */
export const earn = ({ key, cents, user, by, title = earnings[by].title, remark = '', task, thawTime }: Earning) =>
  book(`earn by ${by}`, key, { cents, user }, () => [
    {
      ...wallet(user),
      ...earnings[by],
      ...income(cents, moneyStates.frozen, thawTime),
      ...task,
      title,
      remark,
      untaxed: by === 'cashBack' ? cents : 0,
    },
  ])

/** What was earned is void, as a commission is after a refund. Only while it waits: what is available stays. */
export const takeBackEarning = ({ key, by }: Pick<Earning, 'key' | 'by'>) =>
  change((booked(`earn by ${by}`, key)[0] ?? refuse('没有这笔收入。')).id, 'take back')

/** What was earned and still waits. Its time can have come since anybody last looked. */
export function waitingEarning({ key, by }: Pick<Earning, 'key' | 'by'>) {
  const [known] = booked(`earn by ${by}`, key)
  if (known) letTimePass(known.owner_id)
  return booked(`earn by ${by}`, key).find(({ state }) => state === moneyStates.frozen)
}

/** Takes a fee from a talent's balance; `remark` is the reason. */
export const charge = ({ key, cents, user, way, remark }: Movement & { user: string; way: string; remark: string }) =>
  book('charge', key, { cents, user }, () => [
    { ...wallet(user), type: walletBillKinds.fee, title: way, way, remark, money: -cents, available: -cents },
  ])

interface Payout extends Movement {
  owner: string
  way: string
  /** When the provider will have paid it, unless it refuses. */
  arrives: string
}

const onItsWay = ({ way, cents, arrives }: Payout) => ({
  title: way,
  way,
  available: -cents,
  state: moneyStates.withdrawing,
  due_time: arrives,
})

/** The part of a withdrawal that is no pay: what its owner has spent on samples, and got back. */
export function untaxedIn(owner: string, cents: number) {
  const { left } = db.one<{ left: number }>(
    `SELECT coalesce(sum(untaxed), 0) AS left FROM bills
     WHERE owner_id = ? AND movement IN ('earn by cashBack', 'withdraw') AND state <> ${moneyStates.withdrawalFailed}`,
    owner,
  )!
  return Math.min(left, cents)
}

/** Money leaves a talent's balance at once and is on its way; `tax` is the part that the tax office gets. */
export const withdraw = ({ tax, ...payout }: Payout & { tax: number }) =>
  book('withdraw', payout.key, { cents: payout.cents, user: payout.owner, way: payout.way, tax }, () => [
    {
      ...wallet(payout.owner),
      ...onItsWay(payout),
      type: walletBillKinds.withdrawal,
      money: -payout.cents,
      tax,
      untaxed: -untaxedIn(payout.owner, payout.cents),
    },
  ])

/** The same for a merchant's funds. */
export const transferOut = (payout: Payout) =>
  book('transfer out', payout.key, { cents: payout.cents, merchant: payout.owner, way: payout.way }, () => [
    {
      ...funds(payout.owner),
      ...onItsWay(payout),
      type: types.out,
      method: methods.alipay,
      money: payout.cents,
      thaw_time: payout.arrives,
    },
  ])

/** Less than can be taken out of a merchant's funds ends with the account. */
export const giveUpRest = ({ key, cents, merchant }: Movement & { merchant: string }) =>
  book('give up', key, { cents, merchant }, () => [
    { ...funds(merchant), type: types.out, title: '注销时放弃的余额', money: cents, available: -cents },
  ])

/** What somebody still owes leaves with them, and is collected from the account that they have next. */
export const takeDebtAlong = ({ key, cents, user }: Movement & { user: string }) =>
  book('take debt along', key, { cents, user }, () => [
    { ...wallet(user), type: walletBillKinds.fee, title: '注销时的欠款', money: 0, debt: -cents },
  ])

export const payoutArrived = (billId: string) => change(billId, 'pay out')

/** The provider has refused a payout: the money is back, by the bill that this answers. */
export const payoutFailed = (billId: string) =>
  db.transaction(() => {
    const bill = change(billId, 'fail')
    const { account, owner_id, money } = bill
    if (account === 'wallet') return bill
    const back = { type: types.refund, title: '提现失败退回', method: methods.alipay, money, available: money }
    return book('payout back', billId, {}, () => [{ ...funds(owner_id), ...back }])[0]!
  })
