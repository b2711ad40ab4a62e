/*
 * Runs memberships from order to expiry against a started backend: price checks, payment, renewal,
 * free skill certificates, and the precedence that members get in lists. All tests share one
 * backend and its clock, which they move forward and do not set back. What an earlier test bought
 * may therefore have run out in a later one, and the order of the tests matters. Most steps go
 * through the endpoints; the last test calls some functions directly to set up its work.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { reviewLists, type MerchantTake } from '../../../contract/tasks/reviews'
import { payTypes } from '../../../contract/money'
import { topUp } from '../../core/movements'
import { form, playedWork } from '../../testing/playedWork'
import { callerOf } from '../../seeds/tasks'
import { newIntention, people, startBackend } from '../../testing'
import { submitNew } from '../tasks/submissions'
import { askTask } from '../tasks/taskLife'
import { extend } from './memberships'
import { userByPhone } from './users'

const { agent, almost, merchant, newcomer, partner, talent } = people

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  backend = await startBackend()
})
afterAll(() => backend.stop())

/**
 * Turns a refusal into a thrown error with the backend's message, so a failed order shows its
 * reason instead of breaking later at pay.
 */
const read = ({ result, message }: { result?: { pay: string } | null; message: string }) => {
  if (!result) throw new Error(message)
  return result
}
const pay = (order: { pay: string }) => backend.pay(order)

const bought = { product_name: '会员费', payType: payTypes.alipay }
/**
 * The merchant_id names the talent, yet the days must reach the merchant who calls, because the
 * endpoint takes the payer from the caller.
 */
const orderVip = (type: number, payment_amount: number) =>
  backend.call(merchant, 'POST /merchantMembers/activateMerchantMembers', {
    ...bought,
    merchant_id: talent.id,
    type,
    payment_amount,
  })
const endOfVip = async () => {
  const { result } = await backend.call(merchant, 'POST /task/merchant/info', { id: merchant.id })
  return result.end_time!
}
/**
 * Rounds to whole days, so the moments that pass between reading the clock and paying do not
 * count.
 */
const days = (from: string, to: string) => Math.round((Date.parse(to) - Date.parse(from)) / 86_400_000)

test('a renewal adds its days once the provider says that it is paid', async () => {
  const before = await endOfVip()
  // The third offer exists at another price, so the amount is refused; the ninth does not exist at
  // all.
  expect((await orderVip(3, 99)).message).toContain('价格已更新')
  expect((await orderVip(9, 99)).success).toBe(false)
  const order = read(await orderVip(2, 198))
  // The order states its amount, but the end has not moved yet, since ordering alone gives no
  // days.
  expect([JSON.parse(order.pay), await endOfVip()]).toEqual([expect.objectContaining({ amount: '198.00' }), before])
  // The provider may report one payment twice. Both reports are answered with paid, and the next
  // line shows that the 93 days were added once.
  expect([await pay(order), await pay(order)]).toEqual(['paid', 'paid'])
  expect(days(before, await endOfVip())).toBe(93)

  // After 200 days the earlier membership has lapsed, so the next 31 days must count from now and
  // not from the old end.
  await backend.operate('POST clock', { advance: '200d' })
  const { now } = (await backend.operate('POST clock', { advance: '1s' })) as { now: string }
  await pay(read(await orderVip(1, 99)))
  expect(days(now, await endOfVip())).toBe(31)
})

test('a skill is certified once: the first freely for who has become a member, others at their price', async () => {
  const staff = async () => (await backend.call(newcomer, 'GET /user/getStaff')).result
  const vip = { ...bought, user_id: newcomer.staffId, type: 1, payment_amount: 99 }
  const join = async () => pay(read(await backend.call(newcomer, 'POST /userMembership/activateUserMembership', vip)))
  await join()
  // The second purchase renews a running membership and so brings no second certificate, which the
  // refusal for the second skill below depends on.
  await join()
  const { uncertifiedSkills } = await staff()
  const [first, second] = uncertifiedSkills
  const give = (skill_id: string) =>
    backend.call(newcomer, 'POST /userSkill/giftSkill', {
      user_id: newcomer.id,
      skill_id,
      intention_key: newIntention(),
    })
  // Three gifts in a row: the first uses up the one certificate, the second meets a skill already
  // certified, and the third finds no certificate left.
  expect((await give(first!.id)).success).toBe(true)
  expect((await give(first!.id)).message).toContain('已认证')
  expect((await give(second!.id)).message).toContain('已用完')
  expect(await staff()).toMatchObject({
    certifiedSkills: [{ id: first!.id, skill_level: 1 }],
    number_free_certification_skills: 0,
  })

  const order = (payment_amount: string) =>
    backend.call(newcomer, 'POST /userSkill/certificationSkill', {
      ...bought,
      user_id: '',
      skill_id: second!.id,
      payment_amount,
    })
  expect((await order('0.01')).success).toBe(false)
  // Both orders are accepted while the skill is still uncertified. The first payment certifies it,
  // so the second has nothing left to buy and goes back.
  const [one, other] = [read(await order(second!.opening_price)), read(await order(second!.opening_price))]
  expect([await pay(one), await pay(other)]).toEqual(['paid', 'refunded'])
  expect((await staff()).certifiedSkills).toHaveLength(2)
})

test('a membership is worth what it promises while it runs: a badge, and the first place with merchants', async () => {
  const { publish, apply } = playedWork(() => backend)
  // Gives the partner's id and badge as a pair, or an empty list if the ranking lacks them, so
  // absence cannot pass for a missing badge.
  const badge = async () => {
    const { cumulativeIncomeList } = (await backend.call(talent, 'GET /user/getRegionRanking', { region: '成都市' }))
      .result
    return cumulativeIncomeList
      .filter(({ userId }) => userId === partner.id)
      .map(({ userId, is_member }) => [userId, is_member])
  }
  const taskId = await publish()
  const applicants = async () => {
    const list = { taskId, statusType: reviewLists.applications, pageNo: 1, pageSize: 9 }
    const { records } = (await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', list)).result
    return (records as MerchantTake[]).map(({ userId }) => userId)
  }
  await backend.call(partner, 'POST /user/edit/info', { id: partner.staffId, region: '成都市' })
  expect(await badge()).toEqual([[partner.id, false]])
  await apply(partner, taskId)
  await apply(talent, taskId)
  // The partner applied first but stands second: without memberships the later application leads.
  // That makes the reversal after joining a real change.
  expect(await applicants()).toEqual([talent.id, partner.id])

  const vip = { ...bought, user_id: '', type: 1, payment_amount: 99 }
  const join = async () => pay(read(await backend.call(partner, 'POST /userMembership/activateUserMembership', vip)))
  await join()
  expect([await badge(), await applicants()]).toEqual([[[partner.id, true]], [partner.id, talent.id]])
  // One day more than the 31 that were bought.
  await backend.operate('POST clock', { advance: '32d' })
  expect(await badge()).toEqual([[partner.id, false]])
  const certificates = async () =>
    (await backend.call(partner, 'GET /user/getStaff')).result.number_free_certification_skills
  // Compared with the number before, because the first purchase already gave a certificate.
  // Joining after a lapse counts as becoming a member again and adds one more.
  const had = await certificates()
  await join()
  expect(await certificates()).toBe(had + 1)
})

test('nobody lays orders by until the price has risen', async () => {
  const vip = { ...bought, user_id: '', type: 1, payment_amount: 99 }
  const order = async () => read(await backend.call(almost, 'POST /userMembership/activateUserMembership', vip))
  // Both orders are made at the same time and price. One is paid after 23 hours and accepted, the
  // other after 25 and refunded, so the limit lies between.
  const [first, second] = [await order(), await order()]
  await backend.operate('POST clock', { advance: '23h' })
  expect(await pay(first)).toBe('paid')
  await backend.operate('POST clock', { advance: '2h' })
  expect(await pay(second)).toBe('refunded')
})

test('what members publish is audited and listed before the work of others', async () => {
  const other = userByPhone('13800000044')!
  const owner = callerOf(other)
  // The amount is in cents: 1000 yuan, to pay for both tasks of a merchant who is no member.
  topUp({ key: 'for two tasks', cents: 1000_00, merchant: other.id, title: '支付宝充值' })
  const [first, second] = [
    submitNew(owner, form({ task_title: '第一份' })),
    submitNew(owner, form({ task_title: '第二份' })),
  ]
  // Submitted last, so its first place in the queue can come only from the membership.
  const usual = submitNew(callerOf(merchant), form({ task_title: '会员的工作' }))
  const queue = async () => {
    const sent = { pageNo: 1, pageSize: 50, state: '0' as const, search: '', customer_service_id: '' }
    const { records } = (await backend.call(agent, 'POST /customer/service/task/list', sent)).result
    // Leaves out tasks from the seeds and earlier tests, but keeps the order of the list, which is
    // what gets compared.
    return records.map(({ id }) => id).filter((id) => [first, second, usual].includes(id))
  }
  const open = async () => {
    const sent = { pageNo: 1, pageSize: 50, taskTitle: '', merchant_id: '', taskClassification: '' }
    const { records } = (await backend.call(talent, 'GET /user/tasks/findUserOpenTaskList', sent)).result
    return records.map(({ id }) => id).filter((id) => [first, second, usual].includes(id))
  }
  // Gives the days without a payment. The 31 days bought in the first test ran out when a later
  // test moved the clock by 32.
  extend('merchants', merchant.id, 31)
  expect(await queue()).toEqual([usual, first, second])
  for (const id of [usual, first, second]) askTask(callerOf(agent), id, 'approve', { version: 1 })
  // Among the work of others the newer task leads here, whereas the audit queue above takes the
  // older one first.
  expect(await open()).toEqual([usual, second, first])
})
