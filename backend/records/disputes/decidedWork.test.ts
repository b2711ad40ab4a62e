/*
 * Plays complaints to their end against one running backend and checks what the decision does to
 * the work and to the money of both sides. A test publishes a task, brings a take to the state it
 * needs, has a complaint filed, lets the agent propose a result and senior staff decide it, then
 * reads the take and the balances. The proposal must come before the decision, which looks up the
 * order that hangs under the complaint. Clock and balances run on from test to test, so money is
 * compared with what was there before.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { disputeKinds } from '../../../contract/disputes/complaints'
import { reviewRequests } from '../../../contract/tasks/reviews'
import { takeStates as states } from '../../../contract/tasks/takes'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { topUp } from '../../core/movements'
import { callerOf } from '../../seeds/tasks'
import { advanceClock, letSamplesRest, msOf, people, startBackend } from '../../testing'
import { answers, playedWork, step } from '../../testing/playedWork'
import { phoneOfNobody } from '../people/users'
import { findTake } from '../tasks/takes'
import { complain } from './complaints'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  backend = await startBackend()
  letSamplesRest()
  topUp({ key: 'for all tasks', cents: 5000_00, merchant: people.merchant.id, title: '充值' })
})
afterAll(() => backend.stop())

const { merchant, agent, senior, talent } = people
type Person = typeof talent
/**
 * backend is undefined until beforeAll has run, so the helpers get a function that fetches it and
 * not the value of this moment.
 */
const { publish, accepted, submitted, read, ask, handIn } = playedWork(() => backend)

/**
 * Calls complain directly and not over the network, so a refusal is thrown, which the toThrow
 * checks further down need.
 */
const file = (by: Person, task_id: string) =>
  complain(callerOf(by), {
    task_id,
    complaint_id: talent.id,
    delivery_type: disputeKinds.complaint,
    explain: '请处理',
  }).id
const takeBack = (by: Person, complaintId: string) =>
  backend.call(by, 'GET /common/tasks/changeTaskComplaintStatus', { complaintId, status: 20 })

type Fine = [target: 'merchant' | 'talent', violation: string]
/**
 * Without a fine the type is '2' and the list is left out altogether. With ['talent', '态度恶劣'] it
 * is '1' with one entry against target '0': a fine of 20 yuan.
 */
const sentFor = (task_complaint_form_id: string, fine?: Fine) => ({
  task_complaint_form_id,
  customer_service_attributes: '0',
  customer_service_id: '',
  describes: '已核实',
  punishment_type: fine ? '1' : '2',
  ...(fine && {
    punishment_list: [
      {
        target_punishment: fine[0] === 'merchant' ? '1' : '0',
        punishment_type: '40',
        penalty_value: '20',
        violation_type: fine[1],
      },
    ],
  }),
})

const propose = async (id: string, fine?: Fine) =>
  expect(await backend.call(agent, 'POST /customer/service/report/result', sentFor(id, fine))).toMatchObject({
    success: true,
  })
/**
 * Needs propose to have run, or there is no row with this parent_id and the read of id throws. The
 * fine is given anew, so it can differ from what was proposed.
 */
async function decide(id: string, amountCompensation: string, fine?: Fine) {
  const followUp = db.one<{ id: string }>('SELECT id FROM complaints WHERE parent_id = ?', id)!.id
  const sent = { ...sentFor(followUp, fine), amountCompensation }
  expect(await backend.call(senior, 'POST /operation/task/report/result', sent)).toMatchObject({ success: true })
}

/** In yuan. */
const total = (account: 'funds' | 'wallet', { id }: Person) => {
  // Debt counts as negative money, so a fine beyond the balance still shows: nothing available and
  // 2000 cents of debt make -20.
  const { available, frozen, gift, debt } = holdings(account, id)
  return (available + frozen + gift - debt) / 100
}

const { failed, submitted: handedIn, settled } = states

// The numbers are yuan gained or lost since before the filing. In the first row the merchant gets
// the 100 back, and the talent loses it and 20 of fine, so -120. In the fourth the merchant bears
// the compensation of 100 and a fine of 20. Compensations of 100 and 99 stand on either side of
// the border at which the work ends.
test.each<[what: string, by: Person, fine: Fine | undefined, compensation: string, ...expected: number[]]>([
  ['what was paid for stolen work goes back', merchant, ['talent', '抄袭或非首发'], '0', failed, 100, -120],
  ['bad manners cost no pay', merchant, ['talent', '态度恶劣'], '0', settled, 0, -20],
  ['work that was compensated isn’t paid again', talent, undefined, '100', failed, 0, 100],
  ['a merchant who is punished pays for it', talent, ['merchant', '态度恶劣'], '100', failed, -120, 100],
  ['a smaller compensation leaves the pay', talent, undefined, '99', handedIn, 0, 99],
])('%s', async (_what, by, fine, compensation, status, forMerchant, forTalent) => {
  const taskId = await publish()
  const takeId = await submitted(talent, taskId)
  // The merchant has paid before complaining, so that there is pay to go back; the talent
  // complains about work that is still unpaid.
  if (by === merchant) await ask(taskId, takeId, reviewRequests.settle, { income: '100', settledBefore: 0 })
  const money = () => [total('funds', merchant), total('wallet', talent)]
  const had = money()
  const id = file(by, taskId)
  await propose(id, fine)
  // Nothing holds before senior staff have agreed.
  expect(money()).toEqual(had)
  await decide(id, compensation, fine)
  expect(findTake(takeId)!.status).toBe(status)
  expect(money().map((yuan, at) => Math.round(yuan - had[at]!))).toEqual([forMerchant, forTalent])
})

test('a decision ends the work as soon as nothing else holds it, and no work that is handed in later', async () => {
  const both = await publish()
  const first = await submitted(talent, both)
  const [own, theirs] = [file(merchant, both), file(talent, both)]
  await propose(theirs)
  await decide(theirs, '100')
  // The talent's complaint is decided, but the merchant's still holds the take. Once that is taken
  // back, the earlier compensation takes effect.
  expect(findTake(first)!.status).toBe(states.underComplaint)
  await takeBack(merchant, own)
  expect(findTake(first)!.status).toBe(failed)
  expect(await backend.cards(talent, '投诉已由对方撤销。')).toHaveLength(1)

  // Merchants would get it for nothing by a complaint that they take back.
  const early = await publish()
  const second = await accepted(talent, early)
  const beforeWork = file(talent, early)
  await propose(beforeWork)
  await decide(beforeWork, '100')
  advanceClock(msOf('1m'))
  await handIn(talent, second, answers([step('发布链接')], 'www.example.com/1'))
  await takeBack(merchant, file(merchant, early))
  expect(findTake(second)!.status).toBe(handedIn)

  // Nobody has decided for a month, so it went on.
  const late = await publish()
  const third = await submitted(talent, late)
  const slow = file(talent, late)
  await propose(slow)
  advanceClock(msOf('31d'))
  expect((await read(talent, third)).status).toBe(handedIn)
  await decide(slow, '100')
  expect(findTake(third)!.status).toBe(failed)
})

test('no pay goes back to a merchant who has left before the decision', async () => {
  const taskId = await publish()
  const takeId = await submitted(talent, taskId)
  await ask(taskId, takeId, reviewRequests.settle, { income: '100', settledBefore: 0 })
  const id = file(merchant, taskId)
  await propose(id)
  db.update('users', merchant.id, { phone: phoneOfNobody(merchant.id) })
  const had = total('funds', merchant)
  await decide(id, '0', ['talent', '抄袭或非首发'])
  // Later tests use the same merchant, so the number must come back.
  db.update('users', merchant.id, { phone: merchant.phone })
  expect([findTake(takeId)!.status, total('funds', merchant)]).toEqual([settled, had])
})

test('a talent who was paid next to nothing can complain again, but not for ever', async () => {
  const taskId = await publish()
  const takeId = await submitted(talent, taskId)
  await takeBack(talent, file(talent, taskId))
  await ask(taskId, takeId, reviewRequests.settle, { income: '0.01', settledBefore: 0 })
  const again = () => file(talent, taskId)
  expect(again).toThrow('已经投诉过了')
  // Three complaints go through here: the first, and one after each wait of 8 days. The fourth is
  // refused after the same wait.
  for (const _time of ['second', 'third']) {
    advanceClock(msOf('8d'))
    const id = again()
    expect(again).toThrow('已经投诉过了')
    await takeBack(talent, id)
  }
  advanceClock(msOf('8d'))
  expect(again).toThrow('已经投诉过了')

  const compensated = await publish()
  await submitted(talent, compensated)
  const id = file(talent, compensated)
  await propose(id)
  await decide(id, '1')
  advanceClock(msOf('8d'))
  expect(() => file(talent, compensated)).toThrow('已经投诉过了')
})

test('a talent loses their level by what senior staff decide, not by what was proposed', async () => {
  db.update('staff', talent.staffId, { work_level: 2 })
  db.run('UPDATE level_standings SET since = ? WHERE staff_id = ?', now(), talent.staffId)
  const levelAfter = async (fine?: Fine) => {
    const taskId = await publish()
    await submitted(talent, taskId)
    advanceClock(msOf('1m'))
    const id = file(merchant, taskId)
    await propose(id, ['talent', '态度恶劣'])
    await decide(id, '0', fine)
    advanceClock(msOf('1d'))
    return (await backend.call(talent, 'GET /user/getStaff')).result.work_level
  }
  // The order counts: the first decision brings no fine and must leave level 2, from which the
  // second goes down to 1.
  expect([await levelAfter(), await levelAfter(['talent', '态度恶劣'])]).toEqual([2, 1])
})
