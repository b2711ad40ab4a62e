/*
 * Plays two closings of an account and looks at what is left afterwards. In the first, a leader is
 * held back by unsettled commission, is paid, withdraws and leaves. In the second, somebody with
 * money that can't be withdrawn is told what they would lose and has to name exactly that sum.
 * Both tests share one backend and its clock, which each moves forward, so the second starts from
 * the state and the day that the first has reached.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { takeStates } from '../../../contract/tasks/takes'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { frozenFor, holdings } from '../../core/ledger'
import { charge, earn, payoutArrived, topUp, withdraw } from '../../core/movements'
import { neighbours } from '../../seeds/home'
import { promotions } from '../../seeds/promotions'
import { buy, goodsNamed, newNumber } from '../../seeds/purchases'
import { advanceClock, closeAccount, letSamplesRest, msOf, people, startBackend } from '../../testing'
import { playedWork } from '../../testing/playedWork'
import { paid, refunded } from '../customers/shopOrders'
import { needUser, phoneOfNobody } from '../people/users'
import { findTake } from '../tasks/takes'
import { teamOf } from './divisions'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { supervisor } = people
const customerOf = ({ id }: { id: string }) =>
  db.one<{ id: string }>("SELECT id FROM customers WHERE partner_id = ? AND standing = 'kept'", id)!.id

test('a partner leaves after they were paid, and lets go of customers and division', async () => {
  const leave = () => closeAccount(supervisor)
  expect(leave).toThrow('佣金未结算')
  advanceClock(msOf('40d'))
  await backend.call(people.partner, 'GET /user/getStaff', {})
  // Read after the request above, with forty days gone, so that the sum includes the commission
  // settled by then. All of it is withdrawn and the payout marked as arrived, because money left
  // to withdraw would hold the closing back.
  const cents = holdings('wallet', supervisor.id).available
  const [payout] = withdraw({
    key: 'all',
    cents,
    owner: supervisor.id,
    way: '支付宝提现',
    tax: 0,
    arrives: after('1d'),
  })
  payoutArrived(payout!.id)
  const distributor = { name: '小满', phone: '13912345678' }
  expect(await backend.operate(`POST stores/${supervisor.phone}/distributors`, distributor)).toHaveProperty('openid')
  // This order is still unpaid when the account closes, so it doesn't hold the closing back. It is
  // paid only afterwards, and must then leave no unsettled commission for someone who is gone.
  const late = newNumber()
  buy({ number: late, customer: customerOf(supervisor), goods: goodsNamed('赣南脐橙 5斤装') }, '待付款')
  leave()
  db.update('users', supervisor.id, { phone: phoneOfNobody(supervisor.id) })
  paid(late)
  expect(
    db.one('SELECT 1 FROM commissions WHERE partner_id = ? AND settled_time IS NULL', supervisor.id),
  ).toBeUndefined()
  expect(teamOf(supervisor)).toEqual([])
  for (const place of ['stores', 'store_distributors']) {
    expect(db.one(`SELECT 1 FROM ${place} WHERE user_id = ?`, supervisor.id)).toBeUndefined()
  }
  expect(db.one('SELECT 1 FROM customers WHERE partner_id = ?', supervisor.id)).toBeUndefined()
  const join = {
    worker_user_id: '',
    worker_user_avatar: '',
    worker_user_name: '',
    worker_user_level: '1',
    join_status: '1',
  } as const
  const other = db.one<{ id: string }>('SELECT id FROM divisions')!
  const member = needUser(neighbours.suqing)
  expect(
    (await backend.call(member, 'POST /tarvoPartner/public/join_team_group', { team_group_id: other.id, ...join }))
      .code,
  ).toBe(200)
})

test('who would wait without end gives up what is named to them, and nothing else', async () => {
  letSamplesRest()
  const me = needUser(neighbours.suqing)
  const { publish, saveResume, submitted } = playedWork(() => backend)
  await saveResume(me)
  const taskId = await publish({ employed_num: 1 })
  const takeId = await submitted(me, taskId)
  topUp({ key: 'rest', cents: 29, merchant: me.id, title: '充值' })
  const order = newNumber()
  const copy = '1780000000000099997'
  db.insert('takes', {
    id: copy,
    task_id: promotions.copy,
    merchant_id: people.merchant.id,
    user_id: me.id,
    create_time: now(),
    status: takeStates.completed,
    delivery_id: '',
  })
  // The take was submitted before these eight days; the order and the sale come after them. All of
  // it must still be unsettled when the closing is asked for, or the list of losses would be
  // shorter.
  advanceClock(msOf('8d'))
  buy({ number: order, customer: customerOf(me), goods: goodsNamed('赣南脐橙 5斤装') })
  await backend.operate(`POST promotion/${copy}/sale`, { order: 'L1', amount: '39.90' })

  await backend.call(me, 'GET /sys/sms', { mobile: me.phone, smsmode: 2 })
  const { code: smscode } = await backend.operate(`GET sms/${me.phone}`)
  await backend.call(me, 'GET /sys/user/validationCode', { smscode: `${smscode}` })
  const close = (sent: { given_up?: string } = {}) => backend.call(me, 'DELETE /sys/user/cancellation', sent)
  const ask = () => backend.call(me, 'GET /user/logout/record')
  const stand = () => [findTake(takeId)!.status, holdings('funds', me.id).available, holdings('wallet', me.id).frozen]
  // Asking for the record must change neither these three values nor the merchant's cards, so both
  // are noted first and compared after.
  const before = stand()
  const told = await backend.cards(people.merchant)
  // Empties the wallet, as money that could be withdrawn holds the closing back. It runs twice,
  // each time under a new key.
  const spend = () =>
    charge({ key: newNumber(), cents: holdings('wallet', me.id).available, user: me.id, way: '', remark: '' })

  // Nobody is asked to give up money before an account that can't be closed yet.
  expect((await ask()).message).toContain('请提现后再注销')
  spend()
  const { losses, total } = (await ask()).result
  expect([stand(), await backend.cards(people.merchant)]).toEqual([before, told])
  expect(losses.map(({ name }) => name).toSorted()).toEqual([
    '商家账户里不够提现的余额',
    '商家还没有结算的酬劳',
    '未到账的商品推广收入',
    '未结算的佣金',
  ])
  expect(losses.reduce((sum, { amount }) => sum + Number(amount), 0)).toBeCloseTo(Number(total))

  // Former pages ask for nothing to be given up.
  expect((await close()).success).toBe(false)
  // A sum other than the present total is refused, even a smaller one.
  expect((await close({ given_up: '0.01' })).message).toContain('有变化')
  // One yuan earned in between brings back the demand to withdraw, although the sum given up is
  // right. That refusal has to come before anything is given up: the take is still submitted and
  // the 29 cents are still there.
  earn({ key: 'meanwhile', cents: 1_00, user: me.id, by: 'redPacket' })
  expect((await close({ given_up: total })).message).toContain('请提现后再注销')
  expect([findTake(takeId)!.status, holdings('funds', me.id).available]).toEqual([takeStates.submitted, 29])
  spend()
  expect(await close({ given_up: total })).toMatchObject({ success: true })

  // Its merchant has the money back, and the buyer can still have theirs.
  expect(findTake(takeId)!.status).toBe(takeStates.failed)
  expect(await backend.openCards(people.merchant)).toContain('达人已注销账号')
  advanceClock(msOf('3d'))
  await backend.call(people.merchant, 'GET /user/tasks/getTaskInfo', { taskId })
  expect(frozenFor(taskId)).toBe(0)
  refunded(order)
  expect(await backend.operate(`POST promotion/${copy}/refund`, { order: 'L1' })).toEqual({ done: true })
  // The two returns above and sixty more days must leave the closed wallet at exactly zero,
  // neither in debt nor with late income.
  advanceClock(msOf('60d'))
  await backend.call(people.partner, 'GET /user/getStaff', {})
  expect(holdings('wallet', me.id)).toMatchObject({ available: 0, frozen: 0 })
})
