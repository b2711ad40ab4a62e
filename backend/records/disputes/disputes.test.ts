/*
 * Plays reports, appeals and complaints through the backend from filing to their end, and checks
 * who may act at each step, who reads what, and which penalties and compensations are carried out.
 * Small helpers call the endpoints as a given person, and several hand back the whole answer,
 * because refusals are tested too; other state is read straight from the tables. All tests share
 * one backend and its seeded people. After each test the clock and the merchant's bans are put
 * back, while orders, debts and changed accounts stay, so the tests depend on their order.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { disputeKinds as kinds, type DisputeKind } from '../../../contract/disputes/complaints'
import type { PenaltyEntry } from '../../../contract/disputes/results'
import { agentRoles, agentStates } from '../../../contract/people/agents'
import { roles } from '../../../contract/people/roles'
import { reviewLists } from '../../../contract/tasks/reviews'
import { takeStates } from '../../../contract/tasks/takes'
import { after, before } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { charge } from '../../core/movements'
import { advanceClock, msOf, people, resetClock, setClock, startBackend } from '../../testing'
import { ban, bannedUntil, unban } from '../people/bans'
import { closeAll } from '../people/closing'
import { createAgent, employ, grantsOf } from '../people/customerService'
import { comeBack, giveUpNumber } from '../people/formerNumbers'
import { createUser, grantRole, phoneOfNobody, revokeRole } from '../people/users'
import { apply } from '../tasks/applications'
import { findTake, type Take } from '../tasks/takes'
import { taskIds, callerOf } from '../../seeds/tasks'
import { complain } from './complaints'
import { needsAnotherSenior } from './lists'
import { addOrder, findOrder } from './workOrders'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())
afterEach(() => {
  resetClock()
  // Each test moves the clock back to before the ban that it saw.
  db.run('DELETE FROM bans WHERE user_id = ?', people.merchant.id)
})

const { merchant, agent, senior, partner, newcomer, talent } = people
type Person = { id: string }

/** Somebody files what they have against the merchant of a task, each time about another task. */
const file = async (who: Person, task_id: string, delivery_type: DisputeKind, more = {}) =>
  (
    await backend.call(who, 'POST /complaints/saveComplaint', {
      user_id: '',
      complaint_id: '',
      task_id,
      reason_for_complaint: '私下交易',
      picture: '',
      type: 0,
      delivery_type,
      explain: '要求加微信后转账',
      ...more,
    })
  ).result.id

/**
 * Codes as the tests below use them: '40' is a fine in yuan, '50' stops withdrawals and '30'
 * publishing, both for a number of days. Target '1' is the merchant and '0' the talent. So
 * penalty('50', '3') keeps the merchant from withdrawing for three days.
 */
const penalty = (
  punishment_type: string,
  penalty_value: string,
  target_punishment = '1',
  violation_type = '私下交易',
): PenaltyEntry => ({
  punishment_type,
  penalty_value,
  target_punishment,
  violation_type,
})
const result = (id: string, punishment_type: string, punishment_list?: PenaltyEntry[], describes = '已核实') => ({
  task_complaint_form_id: id,
  customer_service_attributes: '0',
  customer_service_id: '',
  describes,
  punishment_type,
  ...(punishment_list && { punishment_list }),
})
/**
 * The conditional type takes the parameters of result and drops the id in front, so decide keeps
 * the same optional arguments when result changes. The answer comes back unchecked, since some
 * calls expect a refusal.
 */
const decide = (id: string, ...decision: Parameters<typeof result> extends [string, ...infer Rest] ? Rest : never) =>
  backend.call(agent, 'POST /customer/service/report/result', result(id, ...decision))
const decideAsSenior = (sent: ReturnType<typeof result>, amountCompensation: string | number = 0, who = senior) =>
  backend.call(who, 'POST /operation/task/report/result', { ...sent, amountCompensation })
/**
 * The change carries state for the step of a report, or advanced_status for the step of an appeal
 * or follow-up.
 */
const mark = (who: Person, id: string, change: object) =>
  backend.call(who, 'POST /complaints/taskComplaintFormUpdateStatus', { id, ...change })
const info = async (who: Person, id: string) =>
  (await backend.call(who, 'GET /complaints/taskComplaintFormInfo', { complaint_form_id: id })).result
/**
 * With in_the_end staff read what senior staff decided, without it what the agent proposed.
 */
const punished = async (who: Person, id: string, more = {}) =>
  (await backend.call(who, 'POST /complaints/punishData', { complaint_form_id: id, ...more })).result
const listed = async (who: Person, delivery_type: DisputeKind, more = {}) =>
  (
    await backend.call(who, 'GET /complaints/taskComplaintFormPage', {
      pageNo: 1,
      pageSize: 50,
      delivery_type,
      ...more,
    })
  ).result.records
const takeBack = (who: Person, complaintId: string) =>
  backend.call(who, 'GET /common/tasks/changeTaskComplaintStatus', { complaintId, status: 20 })
const takeOf = (taskId: string, { id }: Person) =>
  db.one<Take>('SELECT * FROM takes WHERE task_id = ? AND user_id = ?', taskId, id)!
/**
 * The agent's decision on a complaint creates this row, so call decide first.
 */
const followUp = (id: string) => db.one<{ id: string }>('SELECT id FROM complaints WHERE parent_id = ?', id)!.id
const debt = () => holdings('funds', merchant.id).debt

test('a report ends with a penalty that was accepted, and is carried out once', async () => {
  const id = await file(newcomer, taskIds.note, kinds.report)
  // Whoever calls is found by their number.
  expect((await listed(agent, kinds.report, { search: newcomer.phone })).map((row) => row.id)).toContain(id)
  // Both calls answer true, but only the agent's has an effect: senior staff leave state 0 and no
  // approval_time, while the responsible agent moves it to 20 and stamps the time. Senior staff
  // have to go first, or the state would be 20 already.
  const opened = async (who: Person) => {
    expect((await mark(who, id, { state: 20 })).result).toBe(true)
    const { state, approval_time } = findOrder(id)!
    return [state, !!approval_time]
  }
  expect([await opened(senior), await opened(agent)]).toEqual([
    [0, false],
    [20, true],
  ])
  // Senior staff have the second word, and never both.
  const first = await backend.call(senior, 'POST /customer/service/report/result', result(id, '2'))
  expect(first.message).toContain('由负责它的客服处理')
  // Neither refusal uses up the decision: a fine without an amount and the type '20' are turned
  // down, and the proper list still goes through afterwards.
  expect((await decide(id, '1', [penalty('40', '')])).message).toBe('请选择具体处罚数据')
  expect((await decide(id, '1', [penalty('20', '3')])).message).toBe('请选择具体处罚')
  expect((await mark(merchant, id, { state: 50 })).success).toBe(false)
  const fines = [penalty('40', '500'), penalty('50', '3')]
  expect([(await decide(id, '1', fines)).success, (await decide(id, '1', fines)).success]).toEqual([true, false])

  // The one who is reported reads what was decided, and not who has reported it.
  expect(await info(merchant, id)).toMatchObject({
    state: 30,
    explain: '要求加微信后转账',
    drivingUserName: '',
    user_id: '',
  })
  expect((await punished(merchant, id)).map(({ name, penalty_value, unit }) => name + penalty_value + unit)).toEqual([
    '罚款500元',
    '暂停提现3天',
  ])
  expect((await mark(newcomer, id, { state: 50 })).success).toBe(false)

  // Silence would count as consent, so the first screen asks for an answer until there is one.
  const asked = async () => {
    const cards = await backend.cards(merchant)
    return cards.filter(({ button_path }) => button_path.includes(id)).map(({ complete_status }) => complete_status)
  }
  expect(await asked()).toEqual([0])

  // A fine above the balance becomes a debt.
  const { available } = holdings('funds', merchant.id)
  // Consent arrives through two endpoints in turn and both answer success, but the balances below
  // leave room for one fine only.
  expect((await backend.call(merchant, 'POST /operation/task/giveUp', { id })).success).toBe(true)
  expect((await mark(merchant, id, { state: 50 })).success).toBe(true)
  // With 300 yuan available the fine of 500 leaves 0 and a debt of 200; with 800 it leaves 300 and
  // no debt. This also needs the merchant to start without debt.
  expect([holdings('funds', merchant.id).available, debt()]).toEqual([
    Math.max(available - 500_00, 0),
    Math.max(500_00 - available, 0),
  ])
  expect([await info(newcomer, id), await asked()]).toMatchObject([{ state: 50 }, [1]])
  // Whoever has reported it doesn't take the fine for their own.
  expect(await backend.cards(newcomer, '处理结果：对商家罚款500元')).toHaveLength(1)
  // The second penalty stops withdrawals for three days, so even one yuan is refused. The cast
  // silences the type check of what is sent.
  const out = await backend.call(merchant, 'POST /task/capital/roll/out', {
    money: '1',
    intention_key: 'a'.repeat(32),
  } as never)
  expect(out.message).toContain('暂停提现')
})

test('nobody reads work that was never published by reporting it', async () => {
  const hidden = db.one<{ id: string }>(
    'SELECT id FROM tasks WHERE merchant_id = ? AND release_time IS NULL',
    merchant.id,
  )!
  const sent = {
    user_id: '',
    complaint_id: '',
    task_id: hidden.id,
    reason_for_complaint: '其他',
    explain: '违规',
    type: 0,
    delivery_type: kinds.report,
  }
  // The answer is the one for a task that isn't there, so it gives nothing away about the hidden
  // one.
  expect((await backend.call(newcomer, 'POST /complaints/saveComplaint', { ...sent, picture: '' })).message).toBe(
    '没有找到这项工作，请返回后重试。',
  )
  // From here the task is a published one, so that the picture alone can cause the refusal; the
  // next attempt clears the picture and leaves an explanation of blanks.
  const harmful = { ...sent, task_id: taskIds.film, picture: 'javascript:alert(1)' }
  expect((await backend.call(newcomer, 'POST /complaints/saveComplaint', harmful)).message).toContain(
    '不是在这里上传的',
  )
  const wordless = { ...harmful, picture: '', explain: '  ' }
  expect((await backend.call(newcomer, 'POST /complaints/saveComplaint', wordless)).message).toContain('不能为空')
})

test('who says nothing for three days is punished from then on', async () => {
  const id = await file(newcomer, taskIds.video, kinds.report)
  await decide(id, '1', [penalty('30', '7')])
  const told = () =>
    db.one<{ title: string }>(
      'SELECT title FROM processing_cards WHERE user_id = ? AND about = ? AND complete_status = 0',
      merchant.id,
      id,
    )?.title
  expect(told()).toBe('您被举报，请确认或申诉')
  // One hour short of the 72 that the merchant has to answer: nothing is carried out, but the card
  // has become more urgent.
  advanceClock(msOf('71h'))
  expect((await info(newcomer, id)).state).toBe(30)
  expect([bannedUntil(merchant.id, 'publishing'), told()]).toEqual([undefined, '处罚即将执行，请确认或申诉'])
  // 71 and 49 hours make 120, so 48 have passed since the penalty was due at 72.
  advanceClock(msOf('49h'))
  expect([await info(newcomer, id), told()]).toMatchObject([{ state: 50 }, '处罚已执行'])
  expect(bannedUntil(merchant.id, 'publishing')).toBeDefined()
  expect((await mark(merchant, id, { state: 40, explain: '太晚了' })).success).toBe(false)
  // Two of the seven days have passed while nobody looked.
  advanceClock(msOf('121h'))
  // The ban runs from the due time and not from when it was noticed: 72 hours and 7 days of 24 end
  // at 240, and the clock is at 241. Counted from the look at 120 hours it would last until 288.
  expect(bannedUntil(merchant.id, 'publishing')).toBeUndefined()
})

test('after an appeal only what senior staff decide is carried out', async () => {
  const id = await file(newcomer, taskIds.visit, kinds.report)
  await decide(id, '1', [penalty('30', '180')])
  expect((await mark(merchant, id, { state: 40 })).message).toContain('申诉原因')
  expect((await mark(merchant, id, { state: 40, explain: '那是老客户' })).success).toBe(true)
  expect((await mark(merchant, id, { state: 50 })).success).toBe(false)
  // The reporter sees from state 40 that there is an appeal, but still reads their own explanation
  // and not the appellant's.
  expect(await info(newcomer, id)).toMatchObject({ state: 40, explain: '要求加微信后转账' })

  const appeal = (await listed(agent, kinds.appeal)).find(({ parent_id }) => parent_id === id)
  expect(appeal).toMatchObject({
    parent_id: id,
    explain: '那是老客户',
    drivingUserName: appeal!.userName,
    advanced_status: 0,
    job_id: 'KF0018',
  })
  await mark(agent, appeal!.id, { advanced_status: 10 })
  await mark(agent, appeal!.id, { advanced_status: 30 })
  expect(await info(agent, appeal!.id)).toMatchObject({ state: 40, advanced_status: 30 })
  expect((await mark(merchant, appeal!.id, { advanced_status: 30 })).success).toBe(false)

  // Staff ask the appellant, who knows the report only, for proof. The reporter hears nothing of it.
  const say = (who: Person, about: string, content: string, picture = '') =>
    backend.call(who, 'POST /complaints/saveComplaintFormDialogue', {
      task_complaint_form_id: about,
      type: 0,
      content,
      picture,
      dialog_type: 0,
    })
  const said = async (who: Person, task_complaint_form_id: string) => {
    const read = { pageNo: 1, pageSize: 999, task_complaint_form_id, dialog_type: 0 }
    const { result } = await backend.call(who, 'GET /complaints/complaintFormDialoguePage', read)
    return result.records.map(({ content, picture }) => content + picture)
  }
  await say(senior, appeal!.id, '请上传合同')
  expect((await backend.cards(merchant, '请上传合同'))[0]!.button_path).toContain(id)
  const proof = '/files/upFiles/a.png'
  // The merchant writes under the report, whose id is the one they know, and conversationOf turns
  // it into the appeal. Empty text with a picture gets a set sentence in its place, as the second
  // entry of both shows.
  expect((await say(merchant, id, '', proof)).success).toBe(true)
  expect((await backend.cards(senior, '申诉有新的回复'))[0]!.button_path).toContain(appeal!.id)
  const both = ['请上传合同', `请查看图片。${backend.url}${proof}`]
  // The reporter asks under the same id as the merchant and gets an empty list, because for them
  // the conversation is that of the report itself.
  expect([await said(merchant, id), await said(senior, appeal!.id), await said(newcomer, id)]).toEqual([both, both, []])
  expect((await say(newcomer, id, '别听他的')).success).toBe(false)

  // A report or an appeal that its author could take back would never end.
  expect([(await takeBack(merchant, appeal!.id)).success, (await takeBack(newcomer, id)).success]).toEqual([
    false,
    false,
  ])

  const sent = result(appeal!.id, '1', [penalty('30', '3')])
  expect((await decideAsSenior(sent, 0, agent)).success).toBe(false)
  // Whoever alone could decide, and mustn't, hears that somebody else is needed.
  revokeRole(senior.id, roles.operations)
  expect(needsAnotherSenior(callerOf(agent))).toBe(true)
  grantRole(senior.id, roles.operations)
  expect(needsAnotherSenior(callerOf(agent))).toBe(false)
  expect([(await decideAsSenior(sent)).success, (await decideAsSenior(sent)).success]).toEqual([true, false])
  expect(await info(merchant, id)).toMatchObject({ state: 50 })
  // Staff can compare 180 days as first decided with 3 in the end; the merchant reads the final 3
  // without asking for it.
  expect((await punished(agent, id))[0]).toMatchObject({ value: '180' })
  expect((await punished(agent, id, { in_the_end: true }))[0]).toMatchObject({ value: '3' })
  expect((await punished(merchant, id))[0]).toMatchObject({ value: '3' })
  expect((await say(merchant, id, '谢谢')).message).toContain('已处理完成')
  // 73 hours outlast a ban of 3 days but not one of 180, so this tells which of the two was
  // carried out.
  advanceClock(msOf('73h'))
  expect(bannedUntil(merchant.id, 'publishing')).toBeUndefined()
})

test('a complaint stops the work until senior staff have agreed, and its filer is compensated once', async () => {
  const take = takeOf(taskIds.unboxing, talent)
  const id = await file(talent, taskIds.unboxing, kinds.complaint, { reason_for_complaint: '态度恶劣' })
  expect(findTake(take.id)!.status).toBe(takeStates.underComplaint)
  const violation = '态度恶劣'
  expect((await decide(id, '1', [penalty('20', '3', '1', violation)])).success).toBe(false)
  expect((await decide(id, '1', [penalty('30', '3', '1', violation)])).success).toBe(true)
  // The agent's decision is a proposal here: no ban, and nothing for the merchant to read yet.
  expect([bannedUntil(merchant.id, 'publishing'), await punished(merchant, id)]).toEqual([undefined, []])

  // This senior is the id of the follow-up order and hides the person of that name, who is
  // people.senior in this test.
  const senior = followUp(id)
  await mark(agent, senior, { advanced_status: 10 })
  expect(await info(agent, senior)).toMatchObject({ complaint_status: 10, advanced_status: 10 })
  expect(
    (await backend.call(talent, 'GET /complaints/taskComplaintFormInfo', { complaint_form_id: senior })).success,
  ).toBe(false)

  // Senior staff read what was said so far, and both sides read what senior staff say.
  const say = (who: Person, task_complaint_form_id: string, content: string) =>
    backend.call(who, 'POST /complaints/saveComplaintFormDialogue', {
      task_complaint_form_id,
      type: 0,
      content,
      dialog_type: 0,
    })
  const said = async (who: Person, task_complaint_form_id: string) => {
    const read = { pageNo: 1, pageSize: 999, task_complaint_form_id, dialog_type: 0 }
    return (await backend.call(who, 'GET /complaints/complaintFormDialoguePage', read)).result.records.map(
      ({ content }) => content,
    )
  }
  await say(talent, id, '有聊天记录')
  await say(agent, senior, '请上传聊天记录')
  // The talent wrote under the complaint and the agent under the follow-up, yet both land in one
  // conversation, as conversationOf leads from the follow-up to its parent.
  expect([await said(agent, senior), await said(merchant, id)]).toEqual(Array(2).fill(['有聊天记录', '请上传聊天记录']))
  const about = async () => {
    const asked = { taskId: taskIds.unboxing, statusType: reviewLists.complaints, pageNo: 1, pageSize: 10 }
    return (await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', asked)).result.records[0]
  }
  expect(await about()).toMatchObject({ id, status: 1 })

  const had = holdings('wallet', talent.id).available
  const sent = result(senior, '3')
  expect((await takeBack(talent, senior)).success).toBe(false)
  // The work pays less than the highest fine.
  for (const amount of ['500.01', '100000', '0.001', '一百'])
    expect((await decideAsSenior(sent, amount)).success, amount).toBe(false)
  // Whoever has proposed something doesn't grant it as well, and reads why the work order waits.
  expect((await decideAsSenior(sent, '99999.99', agent)).message).toContain('另一位高级客服')
  // Both read the same order, but it is for the agent who proposed that it waits for somebody
  // else.
  expect([await info(agent, senior), await info(people.senior, senior)]).toMatchObject([
    { needs_other_staff: true, complaintStatus: '待其他客服决定' },
    { needs_other_staff: false },
  ])
  // Nobody could ever take money out of a closed account.
  db.update('users', talent.id, { phone: phoneOfNobody(talent.id) })
  expect((await decideAsSenior(sent, '12.50')).message).toContain('已注销')
  db.update('users', talent.id, { phone: talent.phone })
  // A complaint can end on a clock that stands before its beginning.
  setClock(before('2d'))
  // Sent twice, granted once: the wallet check that follows expects 1250 cents, not 2500.
  expect([(await decideAsSenior(sent, '12.50')).success, (await decideAsSenior(sent, '12.50')).success]).toEqual([
    true,
    false,
  ])
  expect(holdings('wallet', talent.id).available - had).toBe(12_50)
  expect(await info(agent, senior)).toMatchObject({ complaint_status: 40, state: 50 })
  // The decision closes the complaint along with its follow-up, and the take returns to the status
  // it had before.
  expect([findOrder(id)!.complaint_status, findTake(take.id)!.status]).toEqual([40, take.status])
  expect(await punished(talent, id)).toMatchObject([
    { punishment_type: '', describes: '已核实', compensation: '12.50' },
  ])
  expect(await punished(people.senior, senior)).toMatchObject([{ compensation: '12.50' }])
  expect(await punished(agent, id, { in_the_end: true })).toMatchObject([{ compensation: '12.50' }])
  // The compensation shows for the filer and for staff. The merchant's entry leaves it empty.
  expect(await punished(merchant, id)).toMatchObject([{ compensation: '' }])
  expect(await about()).toMatchObject({ id, status: 2 })
})

test('the two sides and customer service write to each other, and the filer can take a complaint back', async () => {
  const take = apply(callerOf(partner), taskIds.unboxing, true)!
  const id = await file(partner, taskIds.unboxing, kinds.complaint)
  // type is what the sender claims. The backend's own say takes it from the caller's part in the
  // order instead, so the partner's 0 is stored as 1.
  const say = (who: Person, type: number, content: string) =>
    backend.call(who, 'POST /complaints/saveComplaintFormDialogue', {
      task_complaint_form_id: id,
      type,
      content,
      dialog_type: 0,
    })
  // Nobody passes for customer service.
  expect((await say(partner, 0, '请尽快处理')).result).toBe(true)
  await say(agent, 0, '正在核实')
  const reply = { topLevelId: id, replyContent: '我们已经联系达人', userType: 2, type: 1, level: 1 }
  await backend.call(merchant, 'GET /common/tasks/replyToComplaint', reply)
  const read = { pageNo: 1, pageSize: 999, task_complaint_form_id: id, dialog_type: 0 }
  // Each hears what the others have written.
  const heard = ({ id: userId }: Person, text: string) =>
    !!db.one(
      'SELECT 1 FROM processing_cards WHERE user_id = ? AND about = ? AND instr(task_content, ?)',
      userId,
      id,
      text,
    )
  expect([heard(agent, '请尽快处理'), heard(merchant, '请尽快处理'), heard(partner, '请尽快处理')]).toEqual([
    true,
    true,
    false,
  ])
  expect([heard(agent, '已经联系达人'), heard(partner, '已经联系达人')]).toEqual([true, true])
  // The merchant hears nothing, and sends it once more.
  await backend.call(merchant, 'GET /common/tasks/replyToComplaint', reply)
  const { result: page } = await backend.call(partner, 'GET /complaints/complaintFormDialoguePage', read)
  // Three entries, not four: isLastWord drops the merchant's repeat, as it has the same writer,
  // text and picture as the last one. The second digit marks the merchant's words.
  expect(page.records.map(({ type, by_merchant, content }) => `${type} ${by_merchant} ${content}`)).toEqual([
    '1 0 请尽快处理',
    '0 0 正在核实',
    '1 1 我们已经联系达人',
  ])
  expect((await say(newcomer, 1, '我也要说')).success).toBe(false)
  expect((await say(partner, 1, ' ')).success).toBe(false)

  const asked = { taskId: taskIds.unboxing, statusType: reviewLists.complaints, pageNo: 1, pageSize: 10 }
  const { result: tab } = await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', asked)
  expect(tab.records[0]).toMatchObject({
    id,
    type: 2,
    status: 0,
    nickname: partner.realname,
    childPage: { records: [{}, {}, {}] },
  })

  // The agent is asked for an answer until it is over.
  const asksAgent = async () => (await backend.cards(agent, '已经联系达人')).map((card) => card.complete_status)
  expect(await asksAgent()).toEqual([0])

  // Each word has to differ, since a repeat of the last one returns before the rate check and
  // wouldn't count. Results inside the loop are ignored, as the partner's first message has
  // already used one of the ten.
  for (let word = 0; word < 10; word++) await say(partner, 1, `第${word}遍`)
  expect(await say(partner, 1, '还有')).toMatchObject({ success: false, message: '操作太频繁，请稍后再试。' })
  expect([(await takeBack(merchant, id)).success, (await takeBack(partner, id)).success]).toEqual([false, true])
  // The agent's card is done without an answer, because the order is over.
  expect(await asksAgent()).toEqual([1])
  expect([findTake(take.id)!.status, (await decide(id, '0')).success]).toEqual([takeStates.applied, false])
})

test('a talent is fined as far as the wallet goes, and pays the rest later', async () => {
  const { result: page } = await backend.call(merchant, 'POST /complaints/saveComplaint', {
    user_id: '',
    complaint_id: partner.id,
    task_id: taskIds.visit,
    reason_for_complaint: '态度恶劣',
    picture: '',
    explain: '辱骂店员',
    type: 1,
    delivery_type: kinds.complaint,
  })
  // About everybody else at work there the merchant can still complain.
  const asked = { user_id: merchant.id, task_id: taskIds.visit, delivery_type: kinds.complaint }
  // True means that the merchant may file about this person on this task; the partner already has
  // a complaint there.
  const mayComplain = async ({ id }: Person) =>
    (await backend.call(merchant, 'GET /complaints/getRepetitionData', { ...asked, complaint_id: id })).result
  expect([await mayComplain(partner), await mayComplain(talent)]).toEqual([false, true])
  const fine = [penalty('40', '20', '0', '态度恶劣')]
  await decide(page.id, '1', fine, '录音属实')
  const { available } = holdings('wallet', partner.id)
  // Brings the wallet down to 5 yuan. The fine of 20 then takes those 5 and leaves 15 as debt, so
  // the partner has to own at least 5 at this point.
  if (available > 5_00) charge({ key: 'spent', cents: available - 5_00, user: partner.id, way: '购物', remark: '' })
  await decideAsSenior(result(followUp(page.id), '1', fine, '同意'))
  expect(await punished(merchant, page.id)).toMatchObject([{ describes: '录音属实' }])
  expect(holdings('wallet', partner.id)).toMatchObject({ available: 0, debt: 15_00 })
  // Each side reads whom it meets.
  const told = ({ id }: Person) =>
    db.one<{ said: string }>(
      'SELECT task_content AS said FROM processing_cards WHERE user_id = ? AND about = ? AND complete_status = 0',
      id,
      page.id,
    )!.said
  expect([told(partner), told(merchant)]).toEqual([
    expect.stringContaining('对您罚款20元'),
    expect.stringContaining('对用户罚款20元'),
  ])
})

test('agents handle their own work orders, and those of colleagues who have gone', async () => {
  const helper = db.one<{ id: string; staff_id: string }>("SELECT id, staff_id FROM users WHERE realname = '沈文博'")!
  // Clears any agent row the helper has, so that the id read below belongs to the new one.
  db.run('DELETE FROM agents WHERE user_id = ?', helper.id)
  const grants = agentRoles.map((role_id) => ({
    role_id,
    state: 1,
    money: null,
    simultaneous_singular: null,
    lowest_singular: null,
    highest_singular: null,
  }))
  const employment = { state: agentStates.onDuty, work_start_time: '2026-01-01', work_end_time: '2030-01-01' }
  createAgent(helper.id, employment, grants)
  const helperId = db.one<{ id: string }>('SELECT id FROM agents WHERE user_id = ?', helper.id)!.id

  // Takes the usual agent offline, so that the new report goes to the helper.
  db.run('UPDATE agents SET working_state = 1 WHERE user_id = ?', agent.id)
  const id = await file(newcomer, taskIds.film, kinds.report)
  // The others are offline.
  expect(findOrder(id)!.customer_service_id).toBe(helperId)
  expect((await listed(helper, kinds.report)).map((row) => row.id)).toEqual([id])
  expect((await listed(agent, kinds.report)).map((row) => row.id)).not.toContain(id)
  expect(await listed(helper, kinds.appeal)).toEqual([])

  const longBan = {
    end_time_sealing: '2030-01-01 00:00:00',
    reason_for_suspension: '违规',
    sealing_operation_name: '运营',
  }
  // Functions, because each may run only when its turn comes in the loop; every pass is undone
  // before the next.
  const ways = {
    frozen: () => employ(helperId, { ...employment, state: agentStates.frozen }, grantsOf(helperId)),
    banned: () => ban(helper.id, 'signing in', longBan),
    closed: () => closeAll(callerOf(helper)),
  }
  const agentId = db.one<{ id: string }>('SELECT id FROM agents WHERE user_id = ?', agent.id)!.id
  // Hands the order over by hand to see the helper refused, then gives it back and lets the helper
  // open it, so that the loop has an opened order to start from.
  db.update('complaints', id, { customer_service_id: agentId })
  expect((await mark(helper, id, { state: 20 })).message).toContain('已转给其他客服')
  db.update('complaints', id, { customer_service_id: helperId })
  await mark(helper, id, { state: 20 })
  for (const [way, go] of Object.entries(ways)) {
    go()
    expect((await mark(helper, id, { state: 20 })).success, way).toBe(false)
    expect(
      (await listed(agent, kinds.report)).map((row) => row.id),
      way,
    ).toContain(id)
    expect((await listed(agent, kinds.report, { search: findOrder(id)!.work_order })).map((row) => row.id)).toEqual([
      id,
    ])
    // Whatever a colleague had done, the next agent has not opened it yet.
    expect(findOrder(id)).toMatchObject({ state: 10, approval_time: null })
    // Undoes each of the three ways, whichever was used, and gives the order back, so that the
    // next pass again begins with the helper in charge.
    employ(helperId, employment, grantsOf(helperId))
    unban(helper.id, 'signing in')
    db.update('complaints', id, { customer_service_id: helperId })
  }

  // What is about to go to somebody else stands at the top.
  const first = async () => (await listed(helper, kinds.report))[0]!.id
  const later = await file(partner, taskIds.note, kinds.report)
  db.update('complaints', later, { customer_service_id: helperId })
  // Without a due time near at hand the older report stands first; a due time one hour away lifts
  // the later one above it.
  expect(await first()).toBe(id)
  db.update('complaints', later, { due_time: after('1h') })
  expect(await first()).toBe(later)
  // Leaves the helper frozen, since the following tests decide as the agent and their orders must
  // not go to the helper.
  ways.frozen()
})

test('whoever has left when a decision falls meets it when they are back', async () => {
  const id = await file(partner, taskIds.film, kinds.report)
  expect((await decide(id, '1', [penalty('40', '500'), penalty('30', '180')])).success).toBe(true)
  giveUpNumber(merchant)
  db.update('users', merchant.id, { phone: phoneOfNobody(merchant.id) })
  // Counts penalty bills before the due time, to show that none is written for an account that has
  // been left.
  const bills = () => db.one("SELECT count(*) AS count FROM bills WHERE movement = 'penalty'")
  const before = bills()
  await backend.operate('POST clock', { advance: '4d' })
  await info(partner, id)
  expect([findOrder(id)!.state, bills()]).toEqual([50, before])

  // A new account with the same number, not the old one. The ban is there at once, while the fine
  // waits for comeBack.
  const again = { ...merchant, id: createUser({ phone: merchant.phone }) }
  expect(bannedUntil(again.id, 'publishing')).toBeDefined()
  expect(holdings('funds', again.id).debt).toBe(0)
  grantRole(again.id, roles.merchant)
  comeBack(again.id, [merchant.id])
  // Called a second time on purpose: the debt must be 500 yuan and not 1000.
  comeBack(again.id, [merchant.id])
  expect(holdings('funds', again.id).debt).toBe(500_00)
  // The one of the seeds has closed nothing, and keeps its money.
  db.update('users', merchant.id, { phone: '13900000099' })
})

test('whoever writes and files as much as they may keeps nobody else from going on', async () => {
  const id = await file(talent, taskIds.note, kinds.complaint, { reason_for_complaint: '态度恶劣' })
  // Written straight to the table, because sending them one by one would stop at the rate of ten.
  // 200 entries by one person on one order within a day are the most that dispute_dialogue takes.
  const word = { task_complaint_form_id: id, user_id: talent.id, type: 1, content: '在吗', create_time: after('0s') }
  for (let at = 0; at < 200; at++) db.insert('dispute_dialogue', { id: `${at}`, ...word })
  const reply = { topLevelId: id, replyContent: '请看记录', userType: 2, type: 1, level: 1 }
  const say = (who: Person) => backend.call(who, 'GET /common/tasks/replyToComplaint', reply)
  // The limit counts by order and user, so the merchant can still answer the same complaint.
  expect([(await say(talent)).message, (await say(merchant)).success]).toEqual([
    '今天回复的次数已用完，请明天再试。',
    true,
  ])

  const report = { user_id: talent.id, complaint_id: merchant.id, task_id: taskIds.poster, explain: '', picture: '' }
  // 49 open orders and the complaint from above make 50. The made-up kinds 101 to 149 keep them
  // apart.
  for (let at = 1; at < 50; at++) addOrder({ ...report, type: 0, delivery_type: 100 + at })
  const another = { task_id: taskIds.poster, delivery_type: kinds.report, explain: '私下交易' }
  expect(() => complain(callerOf(talent), another)).toThrow('还在处理')
  // The agent's decision adds a follow-up order, which must go through although the talent can
  // file no more.
  expect((await decide(id, '1', [penalty('30', '3', '1', '态度恶劣')])).success).toBe(true)
})
