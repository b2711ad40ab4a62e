import { merchantBillTypes as types, moneyStates, walletBillKinds, withdrawMethods as methods } from '../../contract/money'
import { book, change } from './ledger'

/**
 * What money does here, by name; `taskMoney.ts` has what it does for a task. `key` is the id of what
 * causes a movement: for one key it happens once. Amounts are whole cents. What an account can't bear is
 * refused with a text for its owner.
 */
export interface Movement {
  key: string
  cents: number
}

export const funds = (owner_id: string) => ({ account: 'funds', owner_id }) as const
export const wallet = (owner_id: string) => ({ account: 'wallet', owner_id }) as const

/** Money from outside arrives in a merchant's funds. */
export const topUp = ({ key, cents, merchant, title }: Movement & { merchant: string; title: string }) =>
  book('top up', key, [
    { ...funds(merchant), type: types.in, title, method: methods.alipay, money: cents, available: cents },
  ])

/** Gift money, which pays for tasks only. */
export const giveGift = ({ key, cents, merchant }: Movement & { merchant: string }) =>
  book('gift', key, [{ ...funds(merchant), type: types.freeze, title: '平台赠送金', money: 0, gift: cents }])

/** What customer service has decided against a merchant; `remark` is its decision. */
export const penalise = ({ key, cents, merchant, remark }: Movement & { merchant: string; remark: string }) =>
  book('penalty', key, [
    {
      ...funds(merchant),
      type: types.penalty,
      title: '平台罚款',
      method: methods.available,
      money: cents,
      available: -cents,
      remark,
    },
  ])

/** Money that a talent can use at once or, in the frozen state given, from a time on. */
export const income = (cents: number, state: number, thawTime?: string) =>
  thawTime
    ? { money: cents, frozen: cents, state, thaw_time: thawTime, due_time: thawTime }
    : { money: cents, available: cents }

const earnings = {
  redPacket: { type: walletBillKinds.redPacket, way: '日常任务', title: '日常任务' },
  service: { type: walletBillKinds.service, way: '客服审核收入', title: '客服结算' },
  orders: { type: null, way: '订单收益结算', title: '订单收益结算' },
  team: { type: null, way: 'BOSS收益-提成', title: 'BOSS收益-提成' },
}

interface Earning extends Movement {
  user: string
  by: keyof typeof earnings
  title?: string
  remark?: string
  thawTime?: string
}

/** What the platform itself pays a user for. */
export const earn = ({ key, cents, user, by, title = earnings[by].title, remark = '', thawTime }: Earning) =>
  book(`earn by ${by}`, key, [
    { ...wallet(user), ...earnings[by], ...income(cents, moneyStates.frozen, thawTime), title, remark },
  ])

/** Takes a fee from a talent's balance; `remark` is the reason. */
export const charge = ({ key, cents, user, way, remark }: Movement & { user: string; way: string; remark: string }) =>
  book('charge', key, [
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

/** Money leaves a talent's balance at once and is on its way; `tax` is the part that the tax office gets. */
export const withdraw = ({ tax, ...payout }: Payout & { tax: number }) =>
  book('withdraw', payout.key, [
    { ...wallet(payout.owner), ...onItsWay(payout), type: walletBillKinds.withdrawal, money: -payout.cents, tax },
  ])

/** The same for a merchant's funds. */
export const transferOut = (payout: Payout) =>
  book('transfer out', payout.key, [
    {
      ...funds(payout.owner),
      ...onItsWay(payout),
      type: types.out,
      method: methods.alipay,
      money: payout.cents,
      thaw_time: payout.arrives,
    },
  ])

export const payoutArrived = (billId: string) => change(billId, 'pay out')

/** The provider has refused a payout: the money is back. */
export function payoutFailed(billId: string) {
  const bill = change(billId, 'fail')
  const { account, owner_id, money } = bill
  if (account === 'funds') {
    const back = { type: types.refund, title: '提现失败退回', method: methods.alipay, money, available: money }
    book('payout back', billId, [{ ...funds(owner_id), ...back }])
  }
  return bill
}
