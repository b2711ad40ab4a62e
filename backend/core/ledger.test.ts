import { afterAll, beforeAll, expect, test } from 'vitest'
import { advanceClock, after, resetClock } from './clock'
import { disconnect } from './database'
import { frozenFor, holdings } from './ledger'
import {
  charge,
  earn,
  giveGift,
  payoutArrived,
  payoutFailed,
  penalise,
  topUp,
  transferOut,
  withdraw,
} from './movements'
import { Refusal } from './refuse'
import { openDatabase } from './schema'
import { freeze, holdPay, moveBack, pay, refund, releasePay, takeBackPay, takeFee } from './taskMoney'

beforeAll(() => openDatabase(':memory:', () => {}))
afterAll(() => {
  resetClock()
  disconnect()
})

const day = 86_400_000
const taskOf = (merchantId: string, id: string) => ({ id, name: id, number: id, merchantId, merchantName: merchantId })

test('each movement changes the balances as its bill says', () => {
  const [merchant, talent] = ['shop', 'lin']
  const task = taskOf(merchant, 'film')
  const out = (cents: number, owner: string) => ({ key: '1', cents, owner, way: '', arrives: after('1d'), tax: 0 })
  let payout = ''

  // After each step: the merchant's available, frozen and gift money, then the talent's available and frozen.
  const story: [() => unknown, number[]][] = [
    [() => topUp({ key: '1', cents: 100_00, merchant, title: '' }), [100_00, 0, 0, 0, 0]],
    [() => giveGift({ key: '1', cents: 10_00, merchant }), [100_00, 0, 10_00, 0, 0]],
    [() => freeze({ key: '1', cents: 50_00, gift: 5_00, task }), [55_00, 50_00, 5_00, 0, 0]],
    [() => moveBack({ key: '1', cents: 10_00, task }), [64_00, 40_00, 6_00, 0, 0]],
    [() => pay({ key: '1', cents: 15_00, task, talent, thawTime: after('7d') }), [64_00, 25_00, 6_00, 0, 15_00]],
    [() => pay({ key: '2', cents: 12_00, fromAvailable: 2_00, task, talent }), [62_00, 15_00, 6_00, 12_00, 15_00]],
    [() => takeFee({ key: '1', cents: 1_00, task }), [61_00, 15_00, 6_00, 12_00, 15_00]],
    [() => penalise({ key: '1', cents: 3_00, merchant, remark: '' }), [58_00, 15_00, 6_00, 12_00, 15_00]],
    [() => advanceClock(6 * day), [58_00, 15_00, 6_00, 12_00, 15_00]],
    [() => advanceClock(day), [58_00, 15_00, 6_00, 27_00, 0]],
    [() => pay({ key: '3', cents: 5_00, task, talent, thawTime: after('7d') }), [58_00, 10_00, 6_00, 27_00, 5_00]],
    // A tenth of the task's money was a gift, and what comes back of it is one again.
    [() => takeBackPay('3'), [62_50, 10_00, 6_50, 27_00, 0]],
    [() => pay({ key: '4', cents: 6_00, task, talent, thawTime: after('7d') }), [62_50, 4_00, 6_50, 27_00, 6_00]],
    [() => (holdPay('4'), advanceClock(9 * day)), [62_50, 4_00, 6_50, 27_00, 6_00]],
    [() => releasePay('4'), [62_50, 4_00, 6_50, 33_00, 0]],
    [() => refund({ key: '1', task }), [66_10, 0, 6_90, 33_00, 0]],
    [() => earn({ key: '1', cents: 88, user: talent, by: 'redPacket' }), [66_10, 0, 6_90, 33_88, 0]],
    [() => charge({ key: '1', cents: 1_00, user: talent, way: '', remark: '' }), [66_10, 0, 6_90, 32_88, 0]],
    [() => (payout = withdraw(out(12_88, talent))[0]!.id), [66_10, 0, 6_90, 20_00, 0]],
    [() => payoutFailed(payout), [66_10, 0, 6_90, 32_88, 0]],
    [() => (payout = transferOut(out(6_60, merchant))[0]!.id), [59_50, 0, 6_90, 32_88, 0]],
    [() => payoutFailed(payout), [66_10, 0, 6_90, 32_88, 0]],
  ]
  story.forEach(([happens, expected], step) => {
    happens()
    const funds = holdings('funds', merchant)
    const wallet = holdings('wallet', talent)
    const now = [funds.available, funds.frozen, funds.gift, wallet.available, wallet.frozen]
    expect(now, `step ${step + 1}: ${happens}`).toEqual(expected)
  })
})

/** Always the same run for a seed, so that a failure can be looked at. */
function dice(seed: number) {
  const next = () => {
    seed = (seed + 0x6d2b79f5) | 0
    let mixed = Math.imul(seed ^ (seed >>> 15), 1 | seed)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  const upTo = (most: number) => Math.floor(next() * most)
  return { upTo, oneOf: <Item>(items: readonly Item[]) => items[upTo(items.length)]! }
}

test.each([1, 2, 3])('no money appears, vanishes or falls below zero, whatever happens (run %i)', (run) => {
  const { upTo, oneOf } = dice(run)
  const merchants = ['m1', 'm2'].map((name) => name + run)
  const talents = ['t1', 't2', 't3'].map((name) => name + run)
  const tasks = merchants.flatMap((merchant) => ['a', 'b'].map((name) => taskOf(merchant, merchant + name)))
  const pays: string[] = []
  const payouts: { id: string; cents: number }[] = []

  /** One thing that happens, and the money it brings in from outside or takes out. */
  function anything(): () => number {
    const key = `${run}-${upTo(1e9)}`
    const [cents, merchant, talent, task] = [upTo(90_00) + 1, oneOf(merchants), oneOf(talents), oneOf(tasks)]
    const thawTime = oneOf([undefined, after('3d'), after('7d')])
    const by = oneOf(['service', 'redPacket'] as const)
    const out = { key, cents, way: '', arrives: after('1d') }
    const sent = (bills: { id: string }[]) => (payouts.push({ id: bills[0]!.id, cents }), -cents)
    const none = (_: unknown) => 0
    return oneOf([
      () => (topUp({ key, cents, merchant, title: '' }), cents),
      () => (giveGift({ key, cents, merchant }), cents),
      () => (earn({ key, cents, user: talent, by, thawTime }), cents),
      () => none(freeze({ key, cents, gift: upTo(cents / 10), task })),
      () => none(moveBack({ key, cents, task })),
      () => none(refund({ key, task })),
      () => none((pay({ key, cents, fromAvailable: upTo(cents + 1), task, talent, thawTime }), pays.push(key))),
      () => none([releasePay, holdPay, takeBackPay][cents % 3]!(pays[cents % pays.length] ?? '')),
      () => (takeFee({ key, cents, task }), -cents),
      () => (penalise({ key, cents, merchant, remark: '' }), -cents),
      () => (charge({ key, cents, user: talent, way: '', remark: '' }), -cents),
      () => sent(withdraw({ ...out, owner: talent, tax: 0 })),
      () => sent(transferOut({ ...out, owner: merchant })),
      () => none(payouts.length && payoutArrived(payouts[cents % payouts.length]!.id)),
      () => {
        const { id, cents: back } = payouts[cents % payouts.length] ?? { id: '', cents: 0 }
        payoutFailed(id)
        return back
      },
    ])
  }

  const look = () => ({
    funds: merchants.map((merchant) => holdings('funds', merchant)),
    wallets: talents.map((talent) => holdings('wallet', talent)),
    tasks: tasks.map(({ id }) => frozenFor(id)),
  })
  const sum = (amounts: number[]) => amounts.reduce((all, one) => all + one, 0)

  let inside = 0
  const seen = { done: 0, refused: 0 }
  const nothingMore = (happens: () => number) => {
    const before = look()
    try {
      happens()
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
    }
    expect(look()).toEqual(before)
  }
  for (let step = 0; step < 1500; step++) {
    if (!upTo(10)) advanceClock(upTo(3 * day))
    const before = look()
    const happens = anything()
    try {
      inside += happens()
      seen.done++
      if (!upTo(4)) nothingMore(happens)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      seen.refused++
      expect(look()).toEqual(before)
    }
    const { funds, wallets, tasks: frozen } = look()
    const amounts = [...funds, ...wallets].flatMap((held) => Object.values(held))
    expect(Math.min(...amounts, ...frozen)).toBeGreaterThanOrEqual(0)
    expect(sum(amounts)).toBe(inside)
    expect(sum(frozen)).toBe(sum(funds.map((held) => held.frozen)))
  }
  expect(Math.min(seen.done, seen.refused)).toBeGreaterThan(300)
})
