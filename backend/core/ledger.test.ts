/*
 * Books money movements in one SQLite database in memory and compares the balances that they
 * leave. The first tests follow worked amounts through payments, debts, due dates and repeated
 * keys; the last one plays seeded random movements and checks the sums after each step. The tests
 * share the database and a clock that is put back only at the end, so each books for owners of its
 * own. Moving the clock changes no balance by itself: what is due is settled when holdings or
 * letTimePass looks.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { unevenBalances } from '../testing/unevenBalances'
import { advanceClock, after, resetClock } from './clock'
import { db, disconnect } from './database'
import { frozenFor, holdings, letTimePass } from './ledger'
import {
  charge,
  earn,
  giveGift,
  payoutArrived,
  payoutFailed,
  penalise,
  penaliseTalent,
  takeBackEarning,
  topUp,
  transferOut,
  withdraw,
} from './movements'
import { Refusal } from './refuse'
import { openDatabase } from './schema'
import { compensate, freeze, handOver, holdPay, pay, postponePay, refund, releasePay, takeBackPay } from './taskMoney'

beforeAll(() => openDatabase(':memory:', () => {}))
afterAll(() => {
  resetClock()
  disconnect()
})

const day = 86_400_000
const taskOf = (merchantId: string, id: string) => ({ id, name: id, number: id, merchantId, merchantName: merchantId })

// Amounts are cents, written so that 100_00 reads as 100.00. Freezing 50.00 takes 5.00 from the
// gift money and 45.00 from the available money, and the 10.00 handed over from it comes back as
// 9.00 and 1.00. The steps build on each other, so a changed amount shifts the expectations of
// those after it.
test('each movement changes the balances as its bill says', () => {
  const [merchant, talent] = ['shop', 'lin']
  const task = taskOf(merchant, 'film')
  const next = taskOf(merchant, 'second release')
  // The key is made of owner and amount, so a second payout of the same amount for the same owner
  // would count as a repetition of the first.
  const out = (cents: number, owner: string) => ({
    key: `out ${owner} ${cents}`,
    cents,
    owner,
    way: '',
    arrives: after('1d'),
    tax: 0,
  })
  // Set by the withdrawal and by the transfer, and read by the step right after each, which lets
  // that payout fail.
  let payout = ''

  // After each step: the merchant's available, frozen and gift money, then the talent's available and frozen.
  const story: [() => unknown, number[]][] = [
    [() => topUp({ key: 'top up', cents: 100_00, merchant, title: '' }), [100_00, 0, 0, 0, 0]],
    [() => giveGift({ key: 'gift', cents: 10_00, merchant }), [100_00, 0, 10_00, 0, 0]],
    [() => freeze({ key: 'first', cents: 50_00, task }), [55_00, 50_00, 5_00, 0, 0]],
    [() => handOver({ key: 'early', cents: 10_00, task, to: next }), [55_00, 50_00, 5_00, 0, 0]],
    [() => refund({ key: 'early', task: next }), [64_00, 40_00, 6_00, 0, 0]],
    [() => pay({ key: 'a', cents: 15_00, task, talent, thawTime: after('7d') }), [64_00, 25_00, 6_00, 0, 15_00]],
    [() => pay({ key: 'b', cents: 12_00, fromAvailable: 2_00, task, talent }), [62_00, 15_00, 6_00, 12_00, 15_00]],
    [() => penalise({ key: 'fine', cents: 4_00, merchant, remark: '' }), [58_00, 15_00, 6_00, 12_00, 15_00]],
    [() => advanceClock(6 * day), [58_00, 15_00, 6_00, 12_00, 15_00]],
    [() => advanceClock(day), [58_00, 15_00, 6_00, 27_00, 0]],
    [() => pay({ key: 'c', cents: 5_00, task, talent, thawTime: after('7d') }), [58_00, 10_00, 6_00, 27_00, 5_00]],
    // A tenth of the task's money was a gift, and what comes back of it is one again.
    [() => takeBackPay('c'), [62_50, 10_00, 6_50, 27_00, 0]],
    [() => pay({ key: 'd', cents: 4_00, task, talent, thawTime: after('7d') }), [62_50, 6_00, 6_50, 27_00, 4_00]],
    [() => (holdPay('d'), advanceClock(9 * day)), [62_50, 6_00, 6_50, 27_00, 4_00]],
    [() => (postponePay('d', after('15d')), advanceClock(14 * day)), [62_50, 6_00, 6_50, 27_00, 4_00]],
    [() => advanceClock(day), [62_50, 6_00, 6_50, 31_00, 0]],
    [() => releasePay('d'), [62_50, 6_00, 6_50, 31_00, 0]],
    [() => handOver({ key: 'first', cents: 4_00, task, to: next }), [62_50, 6_00, 6_50, 31_00, 0]],
    [() => pay({ key: 'e', cents: 2_00, task: next, talent }), [62_50, 4_00, 6_50, 33_00, 0]],
    [() => refund({ key: 'first', task }), [64_30, 2_00, 6_70, 33_00, 0]],
    [() => refund({ key: 'second', task: next }), [66_10, 0, 6_90, 33_00, 0]],
    [() => earn({ key: 'red packet', cents: 88, user: talent, by: 'redPacket' }), [66_10, 0, 6_90, 33_88, 0]],
    [() => charge({ key: 'name', cents: 1_00, user: talent, way: '', remark: '' }), [66_10, 0, 6_90, 32_88, 0]],
    [() => (payout = withdraw(out(12_88, talent))[0]!.id), [66_10, 0, 6_90, 20_00, 0]],
    [() => payoutFailed(payout), [66_10, 0, 6_90, 32_88, 0]],
    [() => (payout = transferOut(out(6_60, merchant))[0]!.id), [59_50, 0, 6_90, 32_88, 0]],
    [() => payoutFailed(payout), [66_10, 0, 6_90, 32_88, 0]],
    [() => compensate({ key: 'lost', cents: 6_10, task, talent, remark: '' }), [60_00, 0, 6_90, 38_98, 0]],
    [
      () => earn({ key: 'sale', cents: 9_00, user: talent, by: 'orders', thawTime: after('7d') }),
      [60_00, 0, 6_90, 38_98, 9_00],
    ],
    [() => takeBackEarning({ key: 'sale', by: 'orders' }), [60_00, 0, 6_90, 38_98, 0]],
  ]
  story.forEach(([happens, expected], step) => {
    happens()
    // holdings settles what is due before it reads, so a step that only moves the clock shows its
    // effect here.
    const funds = holdings('funds', merchant)
    const wallet = holdings('wallet', talent)
    const now = [funds.available, funds.frozen, funds.gift, wallet.available, wallet.frozen]
    // The message prints the step's source, as the numbers alone wouldn't tell which movement went
    // wrong.
    expect(now, `step ${step + 1}: ${happens}`).toEqual(expected)
  })
})

test('what a penalty can’t take is owed, and the next money pays it', () => {
  const merchant = 'poor'
  // The values come in the order in which the balance is selected: available, frozen, gift, debt.
  const left = () => Object.values(holdings('funds', merchant))
  topUp({ key: 'poor 1', cents: 30_00, merchant, title: '' })
  expect(penalise({ key: 'poor fine', cents: 50_00, merchant, remark: '' })).toEqual({ taken: 30_00, owed: 20_00 })
  expect(left()).toEqual([0, 0, 0, 20_00])
  topUp({ key: 'poor 2', cents: 5_00, merchant, title: '' })
  // The 5.00 arrive and go to the debt at once: the smaller of 20.00 owed and 5.00 available is
  // taken, and 15.00 stay owed.
  expect(left()).toEqual([0, 0, 0, 15_00])
  topUp({ key: 'poor 3', cents: 20_00, merchant, title: '' })
  expect(left()).toEqual([5_00, 0, 0, 0])
  // Whoever adds up the bills comes to the same.
  const sums = db.all('SELECT sum(iif(type = 6, -money, money)) AS cents FROM bills WHERE owner_id = ?', merchant)
  // The top-ups bring 55.00, and the fine and the two later deductions take 30.00, 5.00 and 15.00.
  // Bills of type 6 name what they take as a positive amount, so the query turns their sign.
  expect(sums).toEqual([{ cents: 5_00 }])
})

// The fine finds an empty wallet, so all 60.00 are owed. The first 40.00 go to the debt entirely,
// the second leave 20.00, and the last ones stay whole, which makes 60.00.
test('bills that fall due together, or while nobody looks, name balances that follow from each other', () => {
  const user = 'indebted'
  penaliseTalent({ key: 'indebted fine', cents: 60_00, user, remark: '' })
  const soon = after('1d')
  const earnings = { one: soon, other: soon, last: after('3d') }
  for (const [key, thawTime] of Object.entries(earnings)) earn({ key, cents: 40_00, user, by: 'service', thawTime })
  advanceClock(5 * day)
  // One late look settles all three earnings, though they fell due on two different days.
  letTimePass(user)
  // A thawed bill counts from its change_time; a debt payment has none and counts from its
  // creation, which is set to the moment of the thaw. Bills of the same second are told apart by
  // turn alone.
  const bills = db.all<{ at: string; available: number; left: number }>(
    `SELECT coalesce(change_time, create_time) AS at, available / 100 AS available, available_after / 100 AS left
     FROM bills WHERE owner_id = ? ORDER BY at, turn`,
    user,
  )
  expect(bills.map(({ available, left }) => [available, left])).toEqual([
    [0, 0],
    [40, 40],
    [-40, 0],
    [40, 40],
    [-20, 20],
    [40, 60],
  ])
  // The bills name the moments at which the money fell due, not the later one at which somebody
  // looked. The first bill is the fine, which was booked before.
  expect(bills.slice(1).map(({ at }) => at)).toEqual([soon, soon, soon, soon, earnings.last])
})

test('a key stands for one movement, with its amount and its owner', () => {
  const [merchant, talent] = ['strict', 'strict talent']
  const task = taskOf(merchant, 'strict task')
  const first = topUp({ key: 'strict', cents: 50_00, merchant, title: '' })
  // Asking again with the same terms gives the bills of the first time and books nothing.
  expect(topUp({ key: 'strict', cents: 50_00, merchant, title: '' })).toEqual(first)
  freeze({ key: 'budget', cents: 20_00, task })
  const mistakes: (() => unknown)[] = [
    () => topUp({ key: 'strict', cents: 60_00, merchant, title: '' }),
    () => topUp({ key: 'strict', cents: 50_00, merchant: 'somebody else', title: '' }),
    () => giveGift({ key: 'strict', cents: 50_00, merchant }),
    () => freeze({ key: 'budget', cents: 30_00, task }),
    () => pay({ key: 'budget', cents: 1_00, task, talent }),
    () => topUp({ key: 'fraction', cents: 0.5, merchant, title: '' }),
    () => penalise({ key: 'negative', cents: -1, merchant, remark: '' }),
    () => pay({ key: 'beyond', cents: 1_00, fromAvailable: 1_01, task, talent }),
    () => pay({ key: 'beyond', cents: 1_00, fromAvailable: -1, task, talent }),
  ]
  for (const mistake of mistakes) {
    expect(mistake, `${mistake}`).toThrow()
    // A Refusal is an answer for the user, while these are mistakes of the calling code and must
    // not pass for one. Each expect runs the mistake again, so a second try has to fail as well.
    expect(mistake, `${mistake}`).not.toThrow(Refusal)
  }
  // Only the first top-up and the freeze have left a trace: 50.00 less the 20.00 set aside.
  expect(holdings('funds', merchant)).toEqual({ available: 30_00, frozen: 20_00, gift: 0, debt: 0 })
})

test('whoever looks waits for their own money only, however many pays fall due together', () => {
  const [merchant, pays] = ['big', 500]
  const task = taskOf(merchant, 'big task')
  db.transaction(() => {
    topUp({ key: 'big', cents: pays * 100, merchant, title: '' })
    freeze({ key: 'big budget', cents: pays * 100, task })
    for (let at = 0; at < pays; at++) {
      pay({ key: `big ${at}`, cents: 100, task, talent: `big ${at}`, thawTime: after('7d') })
    }
  })
  advanceClock(7 * day)
  // Counts due bills in everybody's wallet, so the tests before this one must leave none waiting.
  const waiting = () => db.all("SELECT id FROM bills WHERE due_time <= ? AND account = 'wallet'", after('0s')).length
  holdings('wallet', 'somebody else')
  // For the merchant only the dates of the settlements change; the talents' bills stay due until
  // somebody looks at their wallets or at everybody's.
  holdings('funds', merchant)
  expect(waiting()).toBe(pays)
  expect(holdings('wallet', 'big 499')).toMatchObject({ available: 100, frozen: 0 })
  expect(waiting()).toBe(pays - 1)
  letTimePass()
  // One was settled for its owner, and a look without an owner settles at most 100: 500 - 1 - 100
  // leaves 399.
  expect(waiting()).toBe(pays - 101)
})

/** Always the same run for a seed, so that a failure can be looked at. */
function dice(seed: number) {
  // The bit operations keep the state within 32 bits, and the unsigned result divided by 2 ** 32
  // lies from 0 up to, but not including, 1.
  const next = () => {
    seed = (seed + 0x6d2b79f5) | 0
    let mixed = Math.imul(seed ^ (seed >>> 15), 1 | seed)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  // Gives whole numbers from 0 to most - 1, so !upTo(10) is true about once in ten times.
  const upTo = (most: number) => Math.floor(next() * most)
  return { upTo, oneOf: <Item>(items: readonly Item[]) => items[upTo(items.length)]! }
}

test.each([1, 2, 3])(
  'no money appears, vanishes or falls below zero, whatever happens (run %i)',
  (run) => {
    const { upTo, oneOf } = dice(run)
    // The run's number in each name keeps the runs apart, since they share one database.
    const merchants = ['m1', 'm2'].map((name) => name + run)
    const talents = ['t1', 't2', 't3'].map((name) => name + run)
    const tasks = merchants.flatMap((merchant) => ['a', 'b'].map((name) => taskOf(merchant, merchant + name)))
    const pays: string[] = []
    const payouts: { id: string; cents: number }[] = []
    const earned: { key: string; by: 'service' | 'redPacket'; cents: number }[] = []
    const postpone = (key: string) => postponePay(key, after('15d'))

    /** One thing that happens, and the money it brings in from outside or takes out. */
    function anything(): () => number {
      // Everything is drawn before the movement is returned, so calling the returned function
      // twice repeats the same request under the same key.
      const key = `${run}-${upTo(1e9)}`
      const [cents, merchant, talent, task] = [upTo(90_00) + 1, oneOf(merchants), oneOf(talents), oneOf(tasks)]
      const thawTime = oneOf([undefined, after('3d'), after('7d')])
      const by = oneOf(['service', 'redPacket'] as const)
      const fromAvailable = upTo(cents + 1)
      const to = oneOf(tasks.filter(({ merchantId }) => merchantId === task.merchantId))
      const out = { key, cents, way: '', arrives: after('1d') }
      // The money counts as gone when the payout is booked; its arrival later changes no balance,
      // and only a failure brings it back.
      const sent = (bills: { id: string }[]) => (payouts.push({ id: bills[0]!.id, cents }), -cents)
      const none = (_: unknown) => 0
      return oneOf([
        () => (topUp({ key, cents, merchant, title: '' }), cents),
        () => (giveGift({ key, cents, merchant }), cents),
        () => (earn({ key, cents, user: talent, by, thawTime }), earned.push({ key, by, cents }), cents),
        () => {
          // While nothing has been earned, the remainder of a division by 0 is NaN, the lookup
          // finds nothing, and an empty key with no money stands in.
          const { cents: gone, ...earning } = earned[cents % earned.length] ?? { key: '', by, cents: 0 }
          takeBackEarning(earning)
          return -gone
        },
        () => none(handOver({ key, cents, task, to })),
        () => none(compensate({ key, cents, task, talent, remark: '' })),
        () => none(freeze({ key, cents, task })),
        () => none(refund({ key, task })),
        () => none((pay({ key, cents, fromAvailable, task, talent, thawTime }), pays.push(key))),
        () => none([releasePay, holdPay, takeBackPay, postpone][cents % 4]!(pays[cents % pays.length] ?? '')),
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
    // Repeats a movement that has just succeeded. It may be refused or given its first answer, but
    // the balances must stay; the amount it returns is dropped, as no new money has moved.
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
      // This look also settles what the moved clock has made due. Without it, those changes would
      // be mistaken for the effect of a refused movement.
      const before = look()
      const happens = anything()
      try {
        // When the movement throws, the sum keeps its old value, so refused money is never
        // counted.
        inside += happens()
        seen.done++
        if (!upTo(4)) nothingMore(happens)
      } catch (error) {
        if (!(error instanceof Refusal)) throw error
        seen.refused++
        // A refusal has to undo all of a movement, also the bills that were written before the one
        // that an account couldn't bear.
        expect(look()).toEqual(before)
      }
      const { funds, wallets, tasks: frozen } = look()
      const all = [...funds, ...wallets]
      expect(Math.min(...all.flatMap((held) => Object.values(held)), ...frozen)).toBeGreaterThanOrEqual(0)
      // Debt is subtracted because a fine counts in full: with 30.00 there, a fine of 50.00 takes
      // 30.00 and adds 20.00 of debt, together -50.00.
      expect(sum(all.map(({ available, frozen, gift, debt }) => available + frozen + gift - debt))).toBe(inside)
      // What merchants have frozen is kept a second time for each task, and both records must
      // agree.
      expect(sum(frozen)).toBe(sum(funds.map((held) => held.frozen)))
    }
    // Guards the test itself: a run in which nearly everything succeeded or was refused would
    // prove little.
    expect(Math.min(seen.done, seen.refused)).toBeGreaterThan(300)
    expect(unevenBalances()).toEqual([])
  },
  30_000,
)
