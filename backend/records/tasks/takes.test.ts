/*
 * Plays the lives of takes against a running backend: talents apply, hand in and rate, merchants
 * accept, send back and settle, and the tests compare states, deadlines, messages and money. One
 * backend serves the tests in their order, so rows and balances that one leaves are there for the
 * next. Many therefore compare money with a snapshot taken shortly before, and many that move the
 * clock reset it at the end. Two tests write rows as a former version has left them and replace
 * the backend by an upgrade.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { reviewLists, reviewRequests as wishes, type MerchantTake } from '../../../contract/tasks/reviews'
import { escapeQuotes } from '../../../contract/tasks/stepList'
import type { FeedbackStep, SharedLink } from '../../../contract/tasks/steps'
import { resumeMissing, takeFilters, takeStates as states, type TakeFilter } from '../../../contract/tasks/takes'
import { taskStages, taskTypes, type TaskStage } from '../../../contract/tasks/tasks'
import { relationChanges, type RelationChange } from '../../../contract/people/relations'
import { disputeKinds } from '../../../contract/disputes/complaints'
import { after, before, now } from '../../core/clock'
import { db } from '../../core/database'
import { frozenFor, holdings } from '../../core/ledger'
import { penaliseTalent } from '../../core/movements'
import { Refusal } from '../../core/refuse'
import { callerOf } from '../../seeds/tasks'
import {
  advanceClock,
  letSamplesRest,
  msOf,
  newIntention,
  people,
  resetClock,
  setClock,
  startBackend,
  upgrade,
} from '../../testing'
import { answers, day, form, playedWork, step } from '../../testing/playedWork'
import { lookAnew } from '../messages/processingCards'
import { ban, unban } from '../people/bans'
import { noteReturn } from '../people/formerNumbers'
import { takes } from './takeLife'
import { until, type Take } from './takes'
import { seatsTaken } from './tasks'

/**
 * Not a constant, since two tests replace it with what the upgrade answers. playedWork gets a
 * function that reads it anew, so its helpers follow the change.
 */
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

/** The newcomer is paid here: no other money of theirs moves with time. */
const { merchant, agent, talent, partner, newcomer } = people
type Person = typeof talent

/**
 * Worked out once while the file loads. It stays a day in the past when a test moves the clock
 * forward.
 */
const yesterday = before('1d').slice(0, 10)
const { publish, saveResume, apply, read, ask, handIn, accepted, submitted } = playedWork(() => backend)

/**
 * A settlement takes cents out of frozen or available and puts them into waiting; the evaluation,
 * or time, turns waiting into earned. The first two belong to the merchant's funds and the last
 * two to the newcomer's wallet, so what another talent is paid shows on the merchant's side alone.
 */
const money = () => {
  const [funds, wallet] = [holdings('funds', merchant.id), holdings('wallet', newcomer.id)]
  return { available: funds.available, frozen: funds.frozen, earned: wallet.available, waiting: wallet.frozen }
}
/**
 * Subtracts the snapshot from the figures of now, in cents: 200_00 frozen before and 100_00 now
 * gives frozen: -100_00. Figures that haven't moved stay in the result as 0, so toEqual has to
 * name all four, while toMatchObject may leave some out.
 */
const difference = (had: ReturnType<typeof money>) =>
  Object.fromEntries(Object.entries(money()).map(([name, cents]) => [name, cents - had[name as 'frozen']]))

/** What each side may ask for a take, by its state; the seeds have one in each. Everything else is refused. */
const possible: [state: number, merchant: string, talent: string][] = [
  [states.applied, 'accept reject', 'withdraw'],
  [states.accepted, 'reject', 'withdraw hand in'],
  [states.rejected, '', ''],
  [states.failed, '', ''],
  [states.submitted, 'send back settle', ''],
  [states.underReview, 'pass steps return steps', ''],
  [states.returned, '', 'hand in'],
  [states.instalments, 'settle more finish', ''],
  [states.settled, 'extend evaluate', 'evaluate'],
  [states.merchantEvaluated, '', 'evaluate'],
  [states.completed, '', ''],
  [states.underComplaint, '', ''],
]
/**
 * The order matters: what works is joined in this order and compared with the words in the table
 * above.
 */
const requests = {
  merchant: [
    'accept',
    'reject',
    'send back',
    'settle',
    'pass steps',
    'return steps',
    'settle more',
    'finish',
    'extend',
    'evaluate',
  ],
  talent: ['withdraw', 'hand in', 'evaluate'],
} as const

// The list of transitions alone doesn't decide what is possible. It lets a talent withdraw from
// returned work, but withdraw itself refuses there unless mayLeave agrees, so the row for returned
// work names nothing but handing in.
test.each(possible)('at %i the merchant can: %s; and the talent: %s', (state, ...allowed) => {
  const take = db.one<Take>(
    'SELECT * FROM takes WHERE user_id = ? AND merchant_id = ? AND status = ?',
    talent.id,
    people.merchant.id,
    state,
  )!
  // One body serves every request, and each takes from it what it needs: a reason, a day, a pay or
  // answers. settledBefore is 2 because it has to match the payments that the seeded open work has
  // had, or settling more would be refused.
  const sent = {
    status_description: '档期冲突',
    reason: '再改改',
    work_end_date: day(3),
    income: '10',
    settledBefore: 2,
    feedback_content_and_attachment: JSON.stringify([1, 2].map(() => ({ feedbackVal: '/files/upFiles/1.png' }))),
  }
  const done = (side: 'merchant' | 'talent') =>
    requests[side].filter((request) => {
      let works = false
      // Both outcomes end in a Refusal. A request that is refused throws it before works is set;
      // one that succeeds sets works, and the Refusal thrown after it rolls the transaction back.
      // The take is thus in its first state again when the next request is tried.
      const nothingStays = () =>
        db.transaction(() => {
          takes.ask(callerOf(people[side]), take.id, request, sent)
          works = true
          throw new Refusal('Undone.', 0)
        })
      // Another kind of error fails the test here, so a crash doesn't pass for a refused request.
      expect(nothingStays).toThrow(Refusal)
      return works
    })
  expect([done('merchant').join(' '), done('talent').join(' ')]).toEqual(allowed)
})

test('a newcomer needs a resume, and goes on with the first one', async () => {
  const taskId = await publish()
  // A missing resume isn't answered as a failure: success is true, there is no take id, and the
  // message says what is needed.
  expect(await apply(newcomer, taskId)).toMatchObject({ success: true, result: null, message: resumeMissing })
  const saved = await saveResume(newcomer)
  expect(saved).toMatchObject({ success: true })
  // Its answer got lost.
  expect(await saveResume(newcomer)).toMatchObject({ result: saved.result })
  const { result: id } = await apply(newcomer, taskId)
  expect(await read(newcomer, id!)).toMatchObject({ status: states.applied })

  const list = { taskId, statusType: reviewLists.applications, pageNo: 1, pageSize: 10 }
  const { result: listed } = await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', list)
  const [card] = listed.records as MerchantTake[]
  expect(card).toMatchObject({ id, nickname: '小满', workable_time: '09:00-18:00' })
  // These ids come from the merchant's own list. The partner sends the very same ones below and is
  // refused, so knowing them isn't enough to read a resume.
  const wanted = { resume_id: card!.resumeId, copy_resume_id: card!.delivery_id, user_id: newcomer.id, evaluator: '' }
  const path = 'GET /resume/firstPartyFindResumeInfoById'
  expect((await backend.call(merchant, path, wanted)).result).toMatchObject({ nickname: '小满' })
  expect((await backend.call(partner, path, wanted)).success).toBe(false)
})

test('who may not apply reads why, and whoever withdraws can apply again', async () => {
  const taskId = await publish({ employed_num: 1 })
  /** What open work tells of the reader's own application, in the list and on its page. */
  const known = async (reader = talent) => {
    const list = await backend.call(reader, 'GET /user/tasks/findUserOpenTaskList', { pageNo: 1, pageSize: 50 })
    const row = list.result.records.find(({ id }) => id === taskId)!
    const task = await backend.call(reader, 'GET /user/tasks/getTaskInfo', { taskId })
    // The list may answer null where the page leaves the field out. Turning null into undefined
    // lets the two be compared as a pair.
    return [row.feedbackId ?? undefined, task.result.feedbackId]
  }
  const own = '不能报名自己发布的任务'
  expect((await apply(merchant, taskId)).message).toBe(own)
  const { result: first } = await apply(talent, taskId)
  // The talent turns out to be the merchant, who has come back under another number.
  noteReturn(merchant.id, talent.id)
  // Once the two accounts count as one person, both directions are closed: a new application is
  // refused, and so is accepting the one that was sent before.
  expect([(await apply(talent, taskId)).message, (await ask(taskId, first!, wishes.accept)).message]).toEqual([
    own,
    expect.stringContaining('自己的账号'),
  ])
  // Without the tie the same application is refused for another reason, since the first one is
  // still open.
  db.run('DELETE FROM returned WHERE user_id = ?', talent.id)
  expect((await apply(talent, taskId)).message).toContain('已经报名')
  expect([await known(), await known(newcomer)]).toEqual([
    [first, first],
    [undefined, undefined],
  ])
  await backend.call(talent, 'GET /user/tasks/delUserApplicationStatus', { taskId })
  expect(await known()).toEqual([undefined, undefined])
  const { result: second } = await apply(talent, taskId)
  // Withdrawing ends a take for good. Applying again makes a new one, so the ids differ.
  expect(second).not.toBe(first)
  await ask(taskId, second!, wishes.accept)
  // The task has one seat. It is full once the second application is accepted, and the rejection
  // further down, which needs a reason, frees it for the newcomer.
  expect((await apply(newcomer, taskId)).message).toContain('席位已满')
  expect((await ask(taskId, second!, wishes.reject)).message).toBe('请填写原因。')
  await ask(taskId, second!, wishes.reject, { status_description: '档期冲突' })
  expect((await apply(newcomer, taskId)).success).toBe(true)

  const block = { userId: talent.id, type: relationChanges.block }
  await backend.call(merchant, 'GET /merchant/tasks/changeManagementRegardStatus', block)
  expect((await apply(talent, await publish())).success).toBe(false)
  // Type 0 lifts the block again, or the list and the applications below would be refused to this
  // talent.
  await backend.call(merchant, 'GET /merchant/tasks/changeManagementRegardStatus', { ...block, type: 0 })
  const open = await backend.call(talent, 'GET /user/tasks/findUserOpenTaskList', { taskTitle: '门店' })
  expect(open.result.records.map(({ id }) => id)).toContain(taskId)
  // The merchant is told each time.
  const another = await publish()
  // Five rounds of applying and withdrawing go through. The sixth application is refused because
  // of the withdrawals before it.
  for (let time = 0; time < 5; time++) {
    expect((await apply(talent, another)).success).toBe(true)
    await backend.call(talent, 'GET /user/tasks/delUserApplicationStatus', { taskId: another })
  }
  expect((await apply(talent, another)).message).toContain('多次取消报名')
  const everything = { pageNo: 1, pageSize: 9999 }
  // Whoever isn't signed in can ask for 9999 rows, but the page they get has a size of 100.
  expect((await backend.call(undefined, 'GET /user/tasks/findUserOpenTaskList', everything)).result.size).toBe(100)
})

test('work for close users reaches those whom the merchant follows, and who follows the merchant', async () => {
  db.run('UPDATE merchants SET is_it_a_member = 1, end_time = ? WHERE id = ?', after('9d'), merchant.id)
  // Type 1 makes the merchant follow the newcomer, and 0 ends it.
  const regard = (type: RelationChange) =>
    backend.call(merchant, 'GET /merchant/tasks/changeManagementRegardStatus', { userId: newcomer.id, type })
  await regard(1)
  const taskId = await publish({ task_title: '老朋友专场', task_limited_audience: 1 })
  // Answers how many of these tasks somebody finds and whether an invitation stands on their
  // cards, as the two have to agree: [1, true] for close users, [0, false] for others.
  const found = async (who: Person) => {
    const list = await backend.call(who, 'GET /user/tasks/findUserOpenTaskList', { taskTitle: '老朋友专场' })
    return [list.result.total, (await backend.openCards(who)).includes('有商家邀请您报名')]
  }
  // The partner follows the merchant.
  expect([await found(newcomer), await found(partner), await found(agent)]).toEqual([
    [1, true],
    [1, true],
    [0, false],
  ])
  // Another invitation takes the place of none.
  await publish({ task_title: '第二场', task_limited_audience: 1 })
  // Each task brings a card of its own with the same title, so the cards are counted and not just
  // looked for.
  expect((await backend.openCards(partner)).filter((title) => title === '有商家邀请您报名')).toHaveLength(2)
  expect((await apply(agent, taskId)).message).toContain('只对关注商家的用户开放')
  expect(await apply(newcomer, taskId)).toMatchObject({ success: true })
  // The database is shared with the tests that follow, so the relation is taken back.
  await regard(0)
})

test('work that was paid for keeps its seat, and the task published again has all of its own', async () => {
  const taskId = await publish({ employed_num: 1, task_title: '再来一次' })
  const paid = await submitted(talent, taskId)
  expect(await ask(taskId, paid, wishes.settle, { income: '100' })).toMatchObject({ success: true })
  await backend.call(merchant, 'POST /task/cancel', { id: taskId })
  const again = {
    ...form({ employed_num: 1, task_title: '再来一次', minimum_wage: '50' }),
    id: taskId,
    intention_key: newIntention(),
  }
  // The old task has paid work, so saving it again leaves it as it is and makes another one. The
  // list below therefore has two rows: the new task with a budget of 50.00 and the old one with
  // its 100.00.
  expect(await backend.call(merchant, 'POST /task/info/update', again)).toMatchObject({ success: true })

  const list = { pageNo: 1, pageSize: 10, taskTitle: '再来一次' }
  const { records } = (await backend.call(merchant, 'GET /merchant/tasks/findMerchantTaskList', list)).result
  // The paid work of the cancelled one still waits for a word of the merchant.
  expect(records.map(({ status, amount }) => [status, amount])).toEqual([
    [0, '50.00'],
    [45, '100.00'],
  ])
  await backend.call(merchant, 'POST /merchant/tasks/evaluateFeedbackUser', { feedbackId: paid, evaluateList: [] })
  const evaluated = (await backend.call(merchant, 'GET /merchant/tasks/findMerchantTaskList', list)).result
  // The evaluation was the last thing to do for the cancelled task, so its row goes from 45 to 90.
  // The new one still waits for its audit and stays at 0.
  expect(evaluated.records.map(({ status }) => status)).toEqual([0, 90])
  // The new task stands first in the list. It needs an approval of its own before anybody can
  // apply, and the talent's paid take from the old one doesn't count as having applied already.
  const { id } = records[0]!
  await backend.call(agent, 'POST /customer/service/task/check', { id, version: 1, task_status: '20' })
  expect(await apply(talent, id)).toMatchObject({ success: true })
})

test('work to pay is found behind applicants, and both ways lead to the right list', async () => {
  const taskId = await publish({ task_title: '两头都等' })
  await submitted(newcomer, taskId)
  await apply(talent, taskId)
  const found = async (status: TaskStage | '') => {
    const list = { pageNo: 1, pageSize: 10, taskTitle: '两头都等', status }
    const { records } = (
      await backend.call(merchant, 'GET /merchant/tasks/findHomePageTaskList', { ...list, tabType: 0 })
    ).result
    return records.map((row) => [row.status, row.cornerText])
  }
  const corner = '1人报名、1份作品待审核'
  // The task has two things to do and is found under both stages; each row then bears the stage
  // that was asked for. Without a filter the applicants come first, which gives 30. Nobody has
  // been paid yet, so nothing is found under 45, where evaluations are due.
  expect(await Promise.all((['', 30, 40, 45] as const).map(found))).toEqual([
    [[30, corner]],
    [[30, corner]],
    [[40, corner]],
    [],
  ])
})

test('what is most urgent stands first, for merchants and for talents', async () => {
  const soon = await publish({ work_end_date: day(6), employed_num: 3 })
  const late = await publish({ work_end_date: day(9) })
  const [first, second] = [await submitted(newcomer, soon), await submitted(talent, soon)]
  // Takes handed in one right after the other can bear the same time. Setting one back by two
  // hours makes sure which of them has waited longer.
  db.update('takes', first, { feedback_time: before('2h') })
  await submitted(newcomer, late)
  const list = { pageNo: 1, pageSize: 10 }
  const stage = { ...list, pageSize: 100, status: taskStages.submissions }
  const tasks = (await backend.call(merchant, 'GET /merchant/tasks/findMerchantTaskList', stage)).result.records
  // The list also holds tasks of other tests. This keeps the two that matter here, in the order in
  // which they were answered.
  expect(tasks.flatMap(({ id }) => (id === soon || id === late ? id : []))).toEqual([soon, late])
  const waiting = { ...list, taskId: soon, statusType: reviewLists.submissions }
  const found = (await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', waiting)).result.records
  expect(found.map(({ id }) => id)).toEqual([first, second])

  const mine = async (status: TakeFilter) => {
    const sent = { ...list, pageSize: 100, taskTitle: '', status, recycle_bin: 0, taskType: null }
    const { records } = (await backend.call(talent, 'GET /user/tasks/findMyTaskList', sent)).result
    return records.map((row) => row.id)
  }
  expect((await mine(takeFilters.handedIn))[0]).toBe(second)
  await accepted(talent, late)
  // Accepted between two others, so that it comes first neither as the oldest nor as the newest.
  // What brings it to the top is that its work ends today.
  const urgent = await accepted(talent, await publish({ end_date: day(0), work_end_date: day(0) }))
  await accepted(talent, await publish())
  expect((await mine(takeFilters.toDo))[0]).toBe(urgent)
})

test('ended work stands among what its merchant has to do until everybody is evaluated', async () => {
  const taskId = await publish({ task_title: '最后一位' })
  const feedbackId = await submitted(newcomer, taskId)
  await ask(taskId, feedbackId, wishes.settle, { income: '100' })
  await backend.call(merchant, 'GET /merchant/tasks/changeTaskStatusToStop', { taskId })
  const list = { pageNo: 1, pageSize: 10, taskTitle: '最后一位' }
  const stage = async () =>
    (await backend.call(merchant, 'GET /merchant/tasks/findMerchantTaskList', list)).result.records[0]!.status
  // Stopping the task doesn't move it on by itself: it stays at 45 while the paid newcomer waits
  // for an evaluation, and goes to 50 with it. The cancelled task in the test above went to 90
  // instead.
  expect(await stage()).toBe(45)
  await backend.call(merchant, 'POST /merchant/tasks/evaluateFeedbackUser', { feedbackId, evaluateList: [] })
  expect(await stage()).toBe(50)
})

test('ready-made work is handed out one by one, and comes back from whoever leaves', async () => {
  const find = async (who: Person) => {
    const sent = { pageNo: 1, pageSize: 50, recycle_bin: 0, taskTitle: '秋茶上市官宣' }
    return (await backend.call(who, 'GET /user/tasks/findMyTaskList', sent)).result.records[0]!
  }
  const { id, taskId } = await find(talent)
  expect(await ask(taskId, id, wishes.accept)).toMatchObject({ success: true })
  const given = (await read(talent, id)).combination_info
  expect(given?.view_content).toContain('tea.png')
  const other = await accepted(partner, taskId)
  // Two people at work on one task must not be given the same piece, or both would publish it.
  expect((await read(partner, other)).combination_info).not.toEqual(given)
  await ask(taskId, id, wishes.reject, { status_description: '改由门店发布' })
  expect((await read(talent, id)).combination_info).toBeNull()

  // Six works, three of them for the seats that the task has: whoever is hired beyond the others would have nothing.
  const renewal = { registration_end_date: '', work_end_date: '', intention_key: newIntention() }
  // Six works less three for the seats leave 3. Four more seats would need 4, so the renewal is
  // refused and names the 3 that are left.
  const renewed = await backend.call(merchant, 'POST /task/renewal/task', {
    task_id: taskId,
    increased_number: '4',
    ...renewal,
  })
  expect(renewed.message).toContain('只剩3个未使用的作品组合')

  // Whoever has published theirs and then fails frees the seat alone, so there can be fewer works than seats.
  const again = (await apply(talent, taskId)).result!
  const group = 'product_id = (SELECT material_library_id FROM tasks WHERE id = ?)'
  const used = 'SELECT combination_id FROM taken_combinations'
  // The works of the task's own library that no take holds at the moment.
  const unused = db.all<{ id: string }>(`SELECT id FROM combinations WHERE ${group} AND id NOT IN (${used})`, taskId)
  const remove = (ids: string[]) =>
    backend.call(merchant, 'POST /materialModule/delBatchCombination', { list: ids }).then(({ success }) => success)
  // The rest are taken out of the database directly, since the endpoint refuses to delete even the
  // last unused one. Fewer works than seats is a state that has to be made by hand.
  for (const { id: gone } of unused.slice(1)) db.remove('combinations', gone)
  expect(await remove([unused[0]!.id])).toBe(false)
  db.remove('combinations', unused[0]!.id)
  // With no work left, the merchant is asked to add some before taking anybody on, and others read
  // that the seats are full.
  expect((await ask(taskId, again, wishes.accept)).message).toContain('请先添加作品组合')
  expect((await apply(newcomer, taskId)).message).toContain('席位已满')
})

test('work goes through its gates as the merchant decides, not as the talent sends it', async () => {
  // The 1 makes 样片 a gate: the first two steps have to pass the merchant before 成片 and 链接 can be
  // handed in.
  const steps = [step('脚本'), step('样片', 1), step('成片'), step('链接')]
  const taskId = await publish({ feedback_requirements_content: steps })
  const id = await accepted(talent, taskId)
  const stepsNow = async () => JSON.parse((await read(talent, id)).feedback_content_and_attachment) as FeedbackStep[]
  const examine = (...values: string[]) =>
    backend.call(talent, 'POST /user/tasks/examine', {
      feedbackId: id,
      feedback_content_and_attachment: answers(steps, ...values),
    })
  // isPass 2 lets the steps pass, and 3 returns them with the reason.
  const review = (isPass: number, reason = '') =>
    backend.call(merchant, 'POST /merchant/tasks/examineTaskUserStatus', { feedbackId: id, isPass, reason })

  expect((await handIn(talent, id, answers(steps, 'a', 'b', 'c', 'd'))).message).toContain('按步骤提交')
  expect((await examine('a')).message).toBe('第2步不能为空')
  // Sending more than the gate asks for isn't refused, but it isn't kept either: the first two
  // steps are stored with examineStatus 1, while the third stays empty with 0.
  expect((await examine('a', 'b', '偷跑')).success).toBe(true)
  expect((await stepsNow()).map(({ examineStatus, feedbackVal }) => [examineStatus, feedbackVal])).toEqual([
    [1, 'a'],
    [1, 'b'],
    [0, ''],
    [0, ''],
  ])
  // day() counts from the moved clock. The work was announced until day 9, which is day 6 by now,
  // and the deadline below is day(9): three days more, as many as the steps have lain with the
  // merchant.
  advanceClock(msOf('3d'))
  await review(3, '画面太暗')
  expect(await read(talent, id)).toMatchObject({
    status: 40,
    status_description: '画面太暗',
    feedback_deadline: day(9),
  })
  await examine('a2', 'b2')
  await review(2)
  // Or the merchant would keep what has passed, and pay nothing.
  expect((await ask(taskId, id, wishes.reject, { status_description: '不用了' })).message).toContain('不能再取消报名')
  expect((await handIn(talent, id, '{坏')).success).toBe(false)
  // What has passed can't be changed any more: the first two answers sent here are dropped, and a2
  // and b2 stay. The third goes out with escaped quotes and has to come back with plain ones.
  expect((await handIn(talent, id, answers(steps, '改不了', 'x', escapeQuotes('她说"好"'), 'd'))).success).toBe(true)
  expect((await stepsNow()).map(({ feedbackVal }) => feedbackVal)).toEqual(['a2', 'b2', '她说"好"', 'd'])
  expect((await stepsNow())[0]).not.toHaveProperty('browse', 9999)

  expect((await ask(taskId, id, wishes.return, { reason: '', work_end_date: yesterday })).message).toContain(
    '不能早于今天',
  )
  // The merchant names tomorrow, but the talent keeps the later day that was announced, so the
  // deadline is day(6) and not day(1).
  await ask(taskId, id, wishes.return, { reason: '再改改', work_end_date: day(1) })
  // The work was announced until then.
  expect(await read(talent, id)).toMatchObject({ status: states.returned, feedback_deadline: day(6) })
  letSamplesRest()
  // Seven days lead past the deadline of day(6), and the next reading finds the work failed.
  advanceClock(msOf('7d'))
  expect(await read(talent, id)).toMatchObject({ status: states.failed })
  resetClock()
})

test('each settlement pays once, and the money is free with the evaluation', async () => {
  const taskId = await publish({ employed_num: 2 })
  const id = await submitted(newcomer, taskId)
  const had = money()
  // 100.00 from the frozen money and 50.00 from the available make the 150.00. More than the
  // 100.00 of the task can be paid just with such a split.
  const split = { income: '150', moneyFreeze: '100', moneyAvailable: '50' }
  expect((await ask(taskId, id, wishes.settle, { income: '101' })).message).toBe('不能超过工作设置金额')
  // 100 and 5 don't make 150, so this is refused like the pay of 101 without a split and the empty
  // one. The zeros below show that none of the three has moved any money.
  expect((await ask(taskId, id, wishes.settle, { ...split, moneyAvailable: '5' })).success).toBe(false)
  expect((await ask(taskId, id, wishes.settle, { income: '' })).success).toBe(false)
  expect(difference(had)).toEqual({ available: 0, frozen: 0, earned: 0, waiting: 0 })

  // Two equal requests at once, as from a double tap. Whichever comes second finds the take
  // settled and is refused, so the money below has moved once.
  const both = await Promise.all([ask(taskId, id, wishes.settle, split), ask(taskId, id, wishes.settle, split)])
  expect(both.map(({ success }) => success).sort()).toEqual([false, true])
  expect(difference(had)).toEqual({ available: -50_00, frozen: -100_00, earned: 0, waiting: 150_00 })

  const extend = () => backend.call(merchant, 'POST /global/overtimeFrozen', { feedback_id: id, remark: '' })
  expect([(await extend()).success, (await extend()).success]).toEqual([true, false])
  // Pay is free after seven days. On the eighth it would have arrived, but the extension still
  // holds it, and a second extension was refused.
  advanceClock(msOf('8d'))
  expect(difference(had).waiting).toBe(150_00)
  const evaluate = () =>
    backend.call(merchant, 'POST /merchant/tasks/evaluateFeedbackUser', { feedbackId: id, evaluateList: [] })
  // The first evaluation frees the pay and leaves the settled state. From there the merchant can't
  // evaluate again.
  expect([(await evaluate()).success, (await evaluate()).success]).toEqual([true, false])
  expect(difference(had)).toEqual({ available: -50_00, frozen: -100_00, earned: 150_00, waiting: 0 })
  // It tells when the money came, and no longer when it would have come by itself.
  expect((await read(newcomer, id)).freeze_end_time! <= now()).toBe(true)
  const rated = {
    feedbackId: id,
    taskId,
    evaluateList: [
      { type: 3, typeInfo: 4 },
      { type: 1, typeInfo: '好'.repeat(300) },
    ],
  }
  // A picture from another site is refused before anything is stored, so the talent can still send
  // the proper rating afterwards.
  const elsewhere = { ...rated, evaluateList: [{ type: 2, typeInfo: 'https://stranger.example/a.png' }] }
  expect((await backend.call(newcomer, 'POST /user/tasks/saveEvaluateInfo', elsewhere)).success).toBe(false)
  expect((await backend.call(newcomer, 'POST /user/tasks/saveEvaluateInfo', rated)).result).toBe(true)
  expect(await read(newcomer, id)).toMatchObject({ status: states.completed, completion_income: '150.00' })

  // The merchant is led to the words, and has been told once they have read them.
  const told = async () => (await backend.cards(merchant)).find(({ button_path }) => button_path.endsWith(taskId))
  // The merchant has cards from other tests too, so the right one is found by the task id at the
  // end of its button's path.
  expect(await told()).toMatchObject({ title: '收到新的评价', complete_status: 0 })
  await backend.call(merchant, 'GET /merchant/tasks/findTaskUserByStatus', {
    taskId,
    tabType: 3,
    eType: 0,
    pageNo: 1,
    pageSize: 10,
  })
  expect(await told()).toMatchObject({ complete_status: 1 })
  resetClock()
})

test.each([
  ['the merchant evaluates', '商家评价了您', '的商家评价了您的工作，'],
  ['time frees it', '酬劳已到账', '的'],
])('whoever owes is told what of their pay went into it, once %s', async (_when, title, told) => {
  const taskId = await publish()
  const id = await submitted(newcomer, taskId)
  // The fine takes the whole wallet and 30.00 more, which stay as a debt. Of the 80.00 paid below,
  // 30.00 go into the debt and 50.00 are left, as the last check says.
  const owed = holdings('wallet', newcomer.id).available + 30_00
  // The take's id in the key keeps the fines of the two runs apart.
  penaliseTalent({ key: `fine before ${id}`, cents: owed, user: newcomer.id, remark: '' })
  await ask(taskId, id, wishes.settle, { income: 80 })
  letSamplesRest()
  // The title tells which of the two cases runs: after eight days time frees the pay, otherwise
  // the merchant's evaluation does.
  if (title === '酬劳已到账') advanceClock(msOf('8d'))
  else await backend.call(merchant, 'POST /merchant/tasks/evaluateFeedbackUser', { feedbackId: id, evaluateList: [] })
  await read(newcomer, id)
  const news = (await backend.cards(newcomer)).filter((card) => card.title === title)
  const words = `“门店短视频”${told}80.00元酬劳已转入可提现余额，其中30.00元补扣了此前的欠款。`
  expect(news.map(({ task_content }) => task_content)).toContain(words)
  expect(holdings('wallet', newcomer.id)).toMatchObject({ available: 50_00, debt: 0 })
  resetClock()
})

/**
 * Lets the agent decide a complaint by its id. The take then goes on from the state it had before,
 * through goOn.
 */
const solve = (task_complaint_form_id: string) =>
  backend.call(agent, 'POST /customer/service/report/result', {
    task_complaint_form_id,
    customer_service_attributes: '0',
    customer_service_id: '',
    describes: '双方已协商一致',
    punishment_type: '0',
  })

test('without an evaluation time frees the pay, unless a complaint holds it', async () => {
  const taskId = await publish()
  const id = await submitted(newcomer, taskId)
  const had = money()
  await ask(taskId, id, wishes.settle, { income: 80 })
  const complaint = {
    user_id: '',
    complaint_id: '',
    task_id: taskId,
    reason_for_complaint: null,
    picture: '',
    explain: '说好一百元',
    type: 0,
    delivery_type: disputeKinds.complaint,
  }
  const { result: filed } = await backend.call(newcomer, 'POST /complaints/saveComplaint', complaint)
  // While the first complaint is open, the same one can't be filed again.
  expect((await backend.call(newcomer, 'POST /complaints/saveComplaint', complaint)).success).toBe(false)
  letSamplesRest()
  // Far more than the seven days after which pay comes by itself. The complaint has taken the take
  // out of its settled state, so no time runs for it and the 80.00 still wait.
  advanceClock(msOf('20d'))
  expect([await read(newcomer, id), difference(had)]).toMatchObject([{ status: 70 }, { earned: 0, waiting: 80_00 }])
  // No bill promises a day meanwhile.
  const promised = () =>
    db.all("SELECT DISTINCT substr(thaw_time, 1, 10) AS day FROM bills WHERE task_id = ? AND movement = 'pay'", taskId)
  expect(promised()).toEqual([{ day: null }])
  expect(await solve(filed.id)).toMatchObject({ success: true })
  // None of the 20 days has counted. The complaint came right after the settlement, so at the
  // decision the pay has its seven days still before it.
  expect(promised()).toEqual([{ day: after('7d').slice(0, 10) }])
  expect(await read(newcomer, id)).toMatchObject({ status: states.settled })
  advanceClock(msOf('8d'))
  // Nobody has evaluated, so time does it in the merchant's place: settled work runs out into 51,
  // and the pay arrives.
  expect([await read(newcomer, id), difference(had)]).toMatchObject([{ status: 51 }, { earned: 80_00, waiting: 0 }])
  resetClock()
})

test('a complaint that is taken back makes no pay come sooner or later', async () => {
  const taskId = await publish()
  const id = await submitted(newcomer, taskId)
  await ask(taskId, id, wishes.settle, { income: 80 })
  const payday = () =>
    db.one<{ day: string }>("SELECT thaw_time AS day FROM bills WHERE task_id = ? AND account = 'wallet'", taskId)!.day
  // The extension comes first, so that the day to be kept is no longer the usual one and a plain
  // seven days would be noticed.
  await backend.call(merchant, 'POST /global/overtimeFrozen', { feedback_id: id, remark: '' })
  const planned = payday()
  // Each side files a complaint once, a day apart, and takes it back at once. The payday has to be
  // the same text after both rounds.
  for (const [who, type] of [
    [newcomer, 0],
    [merchant, 1],
  ] as const) {
    advanceClock(msOf('1d'))
    const complaint = {
      user_id: '',
      complaint_id: newcomer.id,
      task_id: taskId,
      reason_for_complaint: null,
      picture: '',
    }
    const { result: filed } = await backend.call(who, 'POST /complaints/saveComplaint', {
      ...complaint,
      explain: '金额不对',
      type,
      delivery_type: disputeKinds.complaint,
    })
    await backend.call(who, 'GET /common/tasks/changeTaskComplaintStatus', { complaintId: filed.id, status: 20 })
    expect(payday()).toBe(planned)
  }
  expect(await read(newcomer, id)).toMatchObject({ status: states.settled })
  resetClock()
})

test('open work is paid as often as the merchant means it, and no oftener', async () => {
  const taskId = await publish({ is_multiple_settlement: 1, employed_num: 3 })
  const id = await submitted(newcomer, taskId)
  const had = money()
  // settledBefore is the number of payments the merchant had seen when paying. The second more(0)
  // comes when one has been made and is refused as a repetition; more(1) knows of it and pays
  // again.
  const more = (settledBefore: number) => ask(taskId, id, wishes.settleMore, { income: 40, settledBefore })
  // Looks for the take in the plan of the month in which the work ends. It stands there until the
  // first payment has been made.
  const isPlanned = async () => {
    const plan = await backend.call(merchant, 'POST /task/capital/steward', {
      merchant_id: '',
      month: day(9).slice(0, 7),
    })
    return plan.result.list.some(({ list }) => list.some((pay) => pay.id === id))
  }
  expect(await isPlanned()).toBe(true)
  expect([(await more(0)).success, (await more(0)).success, (await more(1)).success]).toEqual([true, false, true])
  expect(await isPlanned()).toBe(false)
  expect(difference(had)).toMatchObject({ frozen: -80_00, waiting: 80_00 })
  // Work that has been paid can't be sent back any more. It can be ended, and then keeps the 80.00
  // from two payments of 40.00.
  expect((await ask(taskId, id, wishes.return, { work_end_date: day(3) })).success).toBe(false)
  await ask(taskId, id, wishes.stopWork)
  expect(await read(newcomer, id)).toMatchObject({ status: states.settled, completion_income: '80.00' })
})

test('who goes on with open work reads of each pay when it can be used, to the minute', async () => {
  const taskId = await publish({ task_title: '长期合作', is_multiple_settlement: 1 })
  const id = await submitted(newcomer, taskId)
  for (const settledBefore of [0, 1]) {
    // Pays 40 and then 41, so that the two messages can be told apart by their amounts.
    await ask(taskId, id, wishes.settleMore, { income: 40 + settledBefore, settledBefore })
  }
  const news = async () =>
    (await backend.cards(newcomer, '长期合作'))
      .filter(({ title }) => title === '酬劳已到账')
      .map((card) => card.task_content)
  const { task_content: promise } = (await backend.cards(newcomer, '长期合作')).find(
    (card) => card.title === '工作已结算',
  )!
  // The promised moment is read out of the message itself, since that is what the talent goes by.
  // Month and day come without leading zeros and are filled up to two digits.
  const [month, date, time] = /(\d+)月(\d+)日(\d+:\d+)/
    .exec(promise)!
    .slice(1)
    .map((part) => part.padStart(2, '0'))
  // The message names no year. It is taken from the date in seven days, which is also right when
  // the new year lies between.
  const promised = `${after('7d').slice(0, 5)}${month}-${date} ${time}`
  // The text is exact to the minute, so the clock is set one minute before it, when nothing may
  // have arrived, and then one minute after it, when both payments must have.
  setClock(before('1m', `${promised}:00`))
  expect(await news()).toEqual([])
  setClock(after('1m', `${promised}:00`))
  const told = (yuan: string) => `“长期合作”的${yuan}元酬劳已转入可提现余额。`
  expect((await news()).sort()).toEqual([told('40.00'), told('41.00')])

  // It has arrived, whatever the merchant does with the work afterwards.
  await ask(taskId, id, wishes.stopWork)
  // Both payments have arrived, so an extension has nothing left to hold and is refused.
  expect((await backend.call(merchant, 'POST /global/overtimeFrozen', { feedback_id: id, remark: '' })).success).toBe(
    false,
  )
  expect((await read(newcomer, id)).freeze_end_time?.slice(0, 16)).toBe(promised)
  advanceClock(msOf('8d'))
  expect(await read(newcomer, id)).toMatchObject({ status: states.merchantEvaluated })
  // Time evaluates the ended work, but there is no pay left to free. release then has nothing to
  // tell, and evaluateUnseen sends no third message.
  expect(await news()).toHaveLength(2)
  resetClock()
})

test('what one talent is paid again for open work never comes from what others are to get', async () => {
  const taskId = await publish({ is_multiple_settlement: 1 })
  const [often, once] = [await submitted(newcomer, taskId), await submitted(partner, taskId)]
  const had = money()
  const pay = (id: string, settledBefore: number, moneyAvailable = '') =>
    ask(taskId, id, wishes.settleMore, { income: 100, settledBefore, moneyAvailable })
  expect(await pay(often, 0)).toMatchObject({ success: true })
  // Available money pays the rest only for a merchant who has seen it.
  expect((await pay(often, 1)).message).toContain('只够支付0.00元')
  // 60 from the available money doesn't cover the 100 that are missing. The full 100 does, and is
  // accepted next.
  expect((await pay(often, 1, '60')).success).toBe(false)
  expect(await pay(often, 1, '100')).toMatchObject({ success: true })
  expect(difference(had)).toMatchObject({ available: -100_00, frozen: -100_00, waiting: 200_00 })
  await backend.call(merchant, 'GET /merchant/tasks/changeTaskStatusToStop', { taskId })
  // The partner's 100.00 have stayed frozen all along, so they can be paid even after the task was
  // stopped. The available money doesn't move again.
  expect(await pay(once, 0)).toMatchObject({ success: true })
  expect(difference(had)).toMatchObject({ available: -100_00, frozen: -200_00 })
})

test('whoever vanishes from open work holds its money for a week after its end, and hasn’t missed it', async () => {
  const steps = [step('初稿', 1), step('成片')]
  const taskId = await publish({ is_multiple_settlement: 1, employed_num: 3, feedback_requirements_content: steps })
  // Both apply before the clock moves on, while applications are still taken.
  const waiting = [newcomer, partner].map(async (who) => (await apply(who, taskId)).result!)
  const [idle, reviewed] = await Promise.all(waiting)
  // Its last day has passed, so whoever ends it gives them a week.
  advanceClock(msOf('12d'))
  for (const id of [idle!, reviewed!]) expect(await ask(taskId, id, wishes.accept)).toMatchObject({ success: true })
  const draft = { feedbackId: reviewed!, feedback_content_and_attachment: answers(steps, '初稿一') }
  expect(await backend.call(partner, 'POST /user/tasks/examine', draft)).toMatchObject({ success: true })
  const deadlines = async () => [
    (await read(newcomer, idle!)).feedback_deadline,
    (await read(partner, reviewed!)).feedback_deadline,
  ]
  // Open work has no last day while it runs, so neither of them has a deadline, though the
  // announced end has passed.
  expect(await deadlines()).toEqual([null, null])

  await backend.call(merchant, 'GET /merchant/tasks/changeTaskStatusToStop', { taskId })
  // The stop gives the idle one a week. The other has none yet, because the steps lie with the
  // merchant and the talent can do nothing meanwhile.
  expect(await deadlines()).toEqual([day(7), null])
  advanceClock(msOf('3d'))
  const back = { feedbackId: reviewed!, isPass: 3, reason: '请重拍' }
  await backend.call(merchant, 'POST /merchant/tasks/examineTaskUserStatus', back)
  // Three days of the first week are gone. The second week begins now, with the return of the
  // steps.
  expect(await deadlines()).toEqual([day(4), day(7)])
  advanceClock(msOf('5d'))
  // Eight days after the stop the idle take has failed, yet the money of all three seats stays
  // frozen, since the task hasn't ended while the other can still hand in.
  expect([(await read(newcomer, idle!)).status, frozenFor(taskId)]).toEqual([states.failed, 300_00])
  advanceClock(msOf('3d'))
  const { result: task } = await backend.call(merchant, 'GET /user/tasks/getTaskInfo', { taskId })
  // The second week is over too. With the last take the task ends, and the 300.00 are free again.
  expect([(await read(partner, reviewed!)).status, task.task_status, frozenFor(taskId)]).toEqual([states.failed, 50, 0])
  // runOut writes abandonedWork for open work that was stopped, and an empty description for a
  // missed deadline. An empty one here would mean that somebody is blamed for missing the work.
  expect(db.all("SELECT id FROM takes WHERE task_id = ? AND status_description = ''", taskId)).toEqual([])
  resetClock()
})

test('whoever vanishes from open work once steps have come back leaves the seat to somebody else', async () => {
  const steps = [step('初稿', 1), step('成片')]
  const taskId = await publish({ is_multiple_settlement: 1, feedback_requirements_content: steps })
  const ids = [await accepted(newcomer, taskId), await accepted(partner, taskId)]
  for (const [at, who] of [newcomer, partner].entries()) {
    const feedbackId = ids[at]!
    const draft = { feedbackId, feedback_content_and_attachment: answers(steps, '初稿一') }
    await backend.call(who, 'POST /user/tasks/examine', draft)
    // 2 for the newcomer, whose steps pass, and 3 for the partner, whose steps are returned.
    // Either way the work is back with its talent and gets the same thirty days.
    const decision = { feedbackId, isPass: 2 + at, reason: '请重拍' }
    await backend.call(merchant, 'POST /merchant/tasks/examineTaskUserStatus', decision)
  }
  const found = async () => [await read(newcomer, ids[0]!), await read(partner, ids[1]!)] as const
  const waiting = { feedback_deadline: day(30), may_leave: true }
  expect(await found()).toMatchObject([waiting, waiting])
  expect(seatsTaken(taskId)).toBe(2)
  // One day past the thirty. Both fail, and the two seats counted before are free again.
  advanceClock(msOf('31d'))
  expect((await found()).map(({ status }) => status)).toEqual([states.failed, states.failed])
  expect(seatsTaken(taskId)).toBe(0)
  resetClock()

  // As a former version has left one of them.
  db.update('takes', ids[0]!, { status: states.accepted, ...until(null) })
  backend = await upgrade(backend, '2026-12-25 12:50 openSteps')
  const [{ feedback_deadline, status }] = await found()
  // The upgrade has to give a deadline to a take that had none, thirty days away at the least. The
  // dates can be compared as text, since they begin with the year and have a fixed width.
  expect([status, feedback_deadline! >= day(30)]).toEqual([states.accepted, true])
})

test('open work goes on past its last day, also for whom it used to end then', async () => {
  const taskId = await publish({ is_multiple_settlement: 1, work_end_date: day(8), employed_num: 3 })
  const [idle, delayed] = [await accepted(newcomer, taskId), await accepted(talent, taskId)]
  const returned = await submitted(partner, taskId)
  // This day was set by the merchant for this one person, unlike the announced end of the task.
  expect(await ask(taskId, returned, wishes.return, { work_end_date: day(9) })).toMatchObject({ success: true })
  // As a former version has left them.
  db.update('takes', idle, until(day(8)))
  db.update('takes', delayed, until(day(10)))
  backend = await upgrade(backend, '2026-12-24 21:50 openWork')
  // Twelve days lead past all three dates: day 8, 9 and 10. After the upgrade the first two takes
  // go on as open work, while the one with the merchant's own date fails.
  advanceClock(msOf('12d'))
  const takes = [await read(newcomer, idle), await read(talent, delayed), await read(partner, returned)]
  expect(takes.map(({ status }) => status)).toEqual([states.accepted, states.accepted, states.failed])
  // Nor does it hold anybody: also not whose steps were sent back.
  db.update('takes', delayed, { status: states.returned })
  // mayLeave lets both go, since their task is running and pays in parts. Otherwise returned work
  // couldn't be withdrawn.
  for (const who of [newcomer, talent])
    expect(await backend.call(who, 'GET /user/tasks/delUserApplicationStatus', { taskId })).toMatchObject({
      success: true,
    })
  resetClock()
})

test('nobody holds the money of ended work for years, whatever day they were given', async () => {
  const taskId = await publish({ is_multiple_settlement: 1 })
  const [id, another] = [await submitted(newcomer, taskId), await accepted(partner, taskId)]
  const sendBack = (work_end_date: string) => ask(taskId, id, wishes.return, { work_end_date })
  await sendBack('2036-12-24')
  await backend.call(merchant, 'GET /merchant/tasks/changeTaskStatusToStop', { taskId })
  // The merchant had named a day in 2036. Once the task is stopped, the deadline is cut to ninety
  // days, so the frozen money comes free within that time.
  expect((await read(newcomer, id)).feedback_deadline).toBe(day(90))
  // The work was announced until then.
  expect((await read(partner, another)).feedback_deadline).toBe(day(9))
  await handIn(newcomer, id, answers([step('发布链接')], 'www.example.com/2'))
  // Handed in again, the work can still be sent back after the stop. Thirty days lie within the
  // limit, so this day is kept as it was given.
  await sendBack(day(30))
  advanceClock(msOf('2h'))
  expect((await read(newcomer, id)).feedback_deadline).toBe(day(30))
  resetClock()
})

test('open work takes on nobody whose pay has gone to others', async () => {
  const taskId = await publish({ is_multiple_settlement: 1 })
  const often = await submitted(newcomer, taskId)
  const { result: waiting } = await apply(partner, taskId)
  // Two payments of 100 to one person use up the money of both seats, though the other seat has
  // nobody in it.
  for (const settledBefore of [0, 1]) await ask(taskId, often, wishes.settleMore, { income: 100, settledBefore })
  expect((await ask(taskId, waiting!, wishes.accept)).message).toContain('请先续费')
  expect((await apply(talent, taskId)).message).toContain('席位已满')
  const { adopt_num, employed_num } = (await backend.call(talent, 'GET /user/tasks/getTaskInfo', { taskId })).result
  // The page shows as many seats as there are people taken on, so the empty one that can't be paid
  // isn't offered.
  expect(employed_num).toBe(adopt_num)
  const renewal = { registration_end_date: day(5), work_end_date: day(9), intention_key: newIntention() }
  await backend.call(merchant, 'POST /task/renewal/task', { task_id: taskId, increased_number: '1', ...renewal })
  // On another phone the page still shows the task as it was before.
  const { version } = (
    await backend.call(merchant, 'GET /task/query/renewalTask', { task_id: taskId, increased_number: 0 })
  ).result
  // Each call has an intention of its own and so counts as a new wish. That leaves the version
  // alone to decide: the older one is refused, the current one goes through.
  const renew = (more: object) =>
    backend.call(merchant, 'POST /task/renewal/task', {
      task_id: taskId,
      increased_number: '1',
      ...renewal,
      intention_key: newIntention(),
      ...more,
    })
  expect((await renew({ version: version - 1 })).message).toContain('刚刚续费过')
  expect(await renew({ version })).toMatchObject({ success: true })
  expect((await ask(taskId, waiting!, wishes.accept)).success).toBe(true)
})

/**
 * The pay is 10.00 and 0.10 for each like, so 30 likes make 10 + 3 = 13.00.
 */
const announcement = {
  task_type: taskTypes.announcement,
  announcement_requires_conrtent: {
    manufacture: '用户自己创作',
    manufacture_index: 1,
    commodity: '',
    commodity_id: '',
    commodity_index: '',
    product_link: '',
  },
  platform: 1,
  minimum_wage: '10',
  settlement_amount_json: JSON.stringify([
    { settlement_rules: 1, settlement_rule_name: '按点赞结算', unit_price: '0.1', quantity: '100' },
  ]),
} as const

test('published work is paid by what people make of it until then, not by what was counted before', async () => {
  const taskId = await publish(announcement)
  const id = await submitted(newcomer, taskId)
  await backend.operate('POST interactions', { take: id, like: '30' })
  const refresh = (settles: 0 | 1) => backend.call(merchant, 'GET /user/tasks/refresh/task/arrayData', { id, settles })
  const settle = (income: number) => ask(taskId, id, wishes.settle, { income, settledBefore: 0 })
  const forMany = { taskId, listMap: id, status: wishes.settle, income: '10', settledBefore: 0 }

  // Before the figures are counted for a settlement nothing can be paid, neither one by one nor in
  // a batch, and a refresh with settles 0 isn't such a count.
  expect([(await refresh(0)).success, (await settle(10)).success]).toEqual([false, false])
  expect((await backend.call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatusList', forMany)).success).toBe(
    false,
  )
  expect((await refresh(1)).result).toMatchObject({ like: '30' })
  const had = money()
  expect(await settle(13)).toMatchObject({ success: true })
  expect(difference(had)).toMatchObject({ frozen: -13_00, waiting: 13_00 })
  // The settlement was made on the counted figures, so they can't be counted for it again.
  expect((await refresh(1)).success).toBe(false)

  // Whoever is paid in parts reads what the end of the work leaves unpaid.
  const openTask = await publish({ ...announcement, task_title: '持续官宣', is_multiple_settlement: 1 })
  const open = await submitted(newcomer, openTask)
  const count = async (like: string) => {
    await backend.operate('POST interactions', { take: open, like })
    await backend.call(merchant, 'GET /user/tasks/refresh/task/arrayData', { id: open, settles: 1 })
  }
  await count('30')
  await ask(openTask, open, wishes.settleMore, { income: 13, settledBefore: 0 })
  // 80 likes make 10 + 8 = 18.00. Of these 13.00 are paid, so ending the work leaves the 5.00 that
  // the message names.
  await count('80')
  await ask(openTask, open, wishes.stopWork)
  const [last] = await backend.cards(newcomer, '持续官宣')
  expect(last!.task_content).toContain('还有5.00元没有结算')
})

test('people find published work and shared links though nobody plays them, more of them each day', async () => {
  const published = await submitted(newcomer, await publish(announcement))
  const taskId = await publish({
    task_type: taskTypes.distribution,
    share_wexin: 1,
    share_link: JSON.stringify([{ src: 'https://www.example.com/goods/1' }]),
    settlement_amount_json: JSON.stringify([
      { settlement_rules: 5, settlement_rule_name: '按浏览结算', unit_price: '0.01', quantity: '1000' },
    ]),
  })
  const { result: shared } = await apply(newcomer, taskId)
  await ask(taskId, shared!, wishes.accept)
  const counts = async (path: 'data' | 'arrayData') => {
    // An hour more than a day, since shared links grow just for takes accepted at least a day ago.
    // With an id ending in 0, at 20 a day, the first round gives floor(25 / 24 * 20) = 20 and the
    // second floor(50 / 24 * 20) = 41.
    advanceClock(msOf('25h'))
    const figures = await backend.call(merchant, `GET /user/tasks/refresh/task/${path}`, { id: published })
    const [link] = JSON.parse((await read(newcomer, shared!)).feedback_content_and_attachment) as SharedLink[]
    return [Number(figures.result.like), link!.browse!]
  }
  const [likes, browses] = await counts('arrayData')
  expect([likes! > 0, browses! > 0]).toEqual([true, true])
  // The second round asks by the other path. Its likes have to go on from those of the first, so
  // both must draw on the same count.
  const [laterLikes, laterBrowses] = await counts('data')
  expect([laterLikes! > likes!, laterBrowses! > browses!]).toEqual([true, true])
  resetClock()
})

test('a deadline at the end of all days is far away, and none that no calendar has is taken', async () => {
  const taskId = await publish()
  const id = await submitted(newcomer, taskId)
  const sendBack = (work_end_date: string) => ask(taskId, id, wishes.return, { work_end_date })
  // The text has the form of a date, but February has no 31st day, so the form alone doesn't get
  // it accepted.
  expect((await sendBack('2030-02-31')).success).toBe(false)
  expect((await sendBack('9999-12-31')).success).toBe(true)
  expect(await read(newcomer, id)).toMatchObject({ status: states.returned })
})

test('whoever complains about their application doesn’t hold the merchant’s money back', async () => {
  const taskId = await publish()
  const { result: id } = await apply(talent, taskId)
  const complaint = {
    user_id: '',
    complaint_id: '',
    task_id: taskId,
    reason_for_complaint: null,
    picture: '',
    explain: '一直没有答复',
    type: 0,
    delivery_type: disputeKinds.complaint,
  }
  const { result: filed } = await backend.call(talent, 'POST /complaints/saveComplaint', complaint)
  // The application under complaint doesn't keep the task from being cancelled, and nothing stays
  // frozen for it.
  expect((await backend.call(merchant, 'POST /task/cancel', { id: taskId })).success).toBe(true)
  expect(frozenFor(taskId)).toBe(0)
  expect(await solve(filed.id)).toMatchObject({ success: true })
  // goOn brings the take back to applied, finds that the task no longer runs and makes it due at
  // once. Time then runs it out through missOut, which rejects it.
  expect(await read(talent, id!)).toMatchObject({ status: states.rejected })
})

test('a batch is all or nothing, and names who is in the way', async () => {
  const taskId = await publish({ employed_num: 3 })
  const ids = [await submitted(newcomer, taskId), await submitted(partner, taskId)]
  await apply(talent, taskId)
  const [applicant] = (
    await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', {
      taskId,
      statusType: 0,
      pageNo: 1,
      pageSize: 9,
    })
  ).result.records
  const had = money()
  const settle = (listMap: string, income = '100', intention_key = newIntention()) =>
    backend.call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatusList', {
      taskId,
      listMap,
      status: 50,
      income,
      intention_key,
    })
  // One id that isn't among the takes makes the whole batch fail, also for the two who could be
  // paid.
  expect((await settle([...ids, '1780000000000000000'].join())).success).toBe(false)
  // An application can't be settled. The message names its talent and says that nobody was dealt
  // with, so the merchant can send the batch again without paying anybody twice.
  expect(await settle([...ids, applicant!.id].join())).toMatchObject({
    success: false,
    message: `${applicant!.nickname}：状态已变化，请查看最新内容。\n本次没有处理任何人。`,
  })
  // The merchant has seen another pay.
  expect((await settle(ids.join(), '130')).success).toBe(false)
  expect(difference(had).frozen).toBe(0)
  // The first answer may get lost.
  const confirmed = newIntention()
  // The same intention is sent twice and answered with success both times, but the money below has
  // moved once.
  for (const _ of [1, 2]) expect((await settle(ids.join(), '100', confirmed)).success).toBe(true)
  // Two pays of 100.00 have left the frozen money. waiting shows one of them, since it is the
  // newcomer's wallet alone and the partner's isn't measured.
  expect(difference(had)).toMatchObject({ frozen: -200_00, waiting: 100_00 })
  const evaluated = { feedbackIdList: ids.join(), evaluate: '' }
  expect((await backend.call(merchant, 'GET /merchant/tasks/evaluateFeedbackUserList', evaluated)).success).toBe(true)
  expect(difference(had)).toMatchObject({ waiting: 0, earned: 100_00 })
})

test('nobody begins for a merchant who is barred from signing in, and whoever works there is told', async () => {
  const taskId = await publish()
  await accepted(talent, taskId)
  // Looks at a ban from both sides: whether the partner still finds the task in the open list, and
  // whether the talent who works there has a card about it.
  const seen = async () => {
    const list = await backend.call(partner, 'GET /user/tasks/findUserOpenTaskList', { pageNo: 1, pageSize: 50 })
    // Has the talent's cards worked out again before they are read, so that they show the ban as
    // it stands now.
    lookAnew(talent.id)
    const told = (await backend.openCards(talent)).includes('商家暂时不能结算')
    return { listed: list.result.records.some(({ id }) => id === taskId), told }
  }
  const details = { end_time_sealing: after('30d'), reason_for_suspension: '虚假招聘', sealing_operation_name: '客服' }

  // Whoever is barred from publishing alone still pays.
  ban(merchant.id, 'publishing', details)
  expect(await seen()).toEqual({ listed: true, told: false })
  unban(merchant.id, 'publishing')

  ban(merchant.id, 'signing in', details)
  // Barred from signing in, the merchant can neither review nor pay. The task vanishes from the
  // list, and applying is refused for that reason; lifting the ban brings both back.
  expect(await seen()).toEqual({ listed: false, told: true })
  expect((await apply(partner, taskId)).message).toContain('商家暂时不能审核和结算')

  unban(merchant.id, 'signing in')
  expect(await seen()).toEqual({ listed: true, told: false })
  expect(await apply(partner, taskId)).toMatchObject({ success: true })
})

test('an old list pays for no work that was handed in anew, and dismisses nobody who was taken on since', async () => {
  const taskId = await publish({ employed_num: 3 })
  const listed = async (id: string) => {
    const wish = { taskId, statusType: reviewLists.all, pageNo: 1, pageSize: 9 }
    const { result } = await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', wish)
    return (result.records as MerchantTake[]).find((take) => take.id === id)!
  }
  const id = await submitted(newcomer, taskId)
  const { version } = await listed(id)
  // The return and the new submission each raise the version by one, so the one noted above now
  // stands for work that the merchant hasn't seen.
  await ask(taskId, id, wishes.return, { version, reason: '再改改', work_end_date: day(1) })
  await handIn(newcomer, id, answers([step('发布链接')], 'www.example.com/2'))
  const had = money()
  const pay = { income: 100, settledBefore: 0 }
  const many = { taskId, listMap: id, versions: `${version}`, status: wishes.settle, ...pay }
  // The old version is refused alone and in a batch, where the message begins with the name of the
  // person concerned. The zeros below show that neither try has paid.
  expect((await ask(taskId, id, wishes.settle, { ...pay, version })).message).toContain('工作已有变化')
  expect((await backend.call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatusList', many)).message).toMatch(
    /^.+：这位用户的工作已有变化/,
  )
  expect(difference(had)).toMatchObject({ frozen: 0, waiting: 0 })
  const seen = (await listed(id)).version
  expect(await ask(taskId, id, wishes.settle, { ...pay, version: seen })).toMatchObject({ success: true })
  // A payment is nothing that others have to read first.
  expect((await listed(id)).version).toBe(seen)

  // Nor does a talent give up work by taking back an application that was accepted.
  const { result: asked } = await apply(partner, taskId)
  const { version: applied } = await read(partner, asked!)
  // The acceptance raises the version too. A withdrawal with the version from before is refused,
  // as the talent meant to take back an application and would now give up work.
  await ask(taskId, asked!, wishes.accept)
  const withdrawal = { taskId, version: applied }
  expect((await backend.call(partner, 'GET /user/tasks/delUserApplicationStatus', withdrawal)).message).toContain(
    '录用了您',
  )

  // Pages of every age say whether they turn down an application or dismiss somebody.
  const hired = await accepted(talent, taskId)
  const refusal = { status: wishes.reject, status_description: '人已招满' }
  // 0 says that an application is to be turned down, but this talent has been taken on, so it is
  // refused. The batch below doesn't say which is meant and is refused as well; 1 means a
  // dismissal and goes through.
  expect(await ask(taskId, hired, wishes.reject, { ...refusal, status_description_type: 0 })).toMatchObject({
    success: false,
  })
  const all = { taskId, listMap: hired, ...refusal }
  expect(await backend.call(merchant, 'GET /merchant/tasks/changeTaskUserStatusList', all)).toMatchObject({
    success: false,
  })
  expect(await read(talent, hired)).toMatchObject({ status: states.accepted })
  expect(await ask(taskId, hired, wishes.reject, { ...refusal, status_description_type: 1 })).toMatchObject({
    success: true,
  })
})

test.each([
  [
    'its merchant stops it',
    (id: string) => backend.call(merchant, 'GET /merchant/tasks/changeTaskStatusToStop', { taskId: id }),
  ],
  ['its merchant cancels it', (id: string) => backend.call(merchant, 'POST /task/cancel', { id })],
  ['its time is over', () => advanceClock(msOf('11d'))],
  [
    'its time is over while others wait for their pay',
    async (id: string) => {
      // Work that waits for its pay keeps the task itself from ending. The application has to end
      // all the same.
      await submitted(partner, id)
      advanceClock(msOf('11d'))
    },
  ],
])('an application that still waits when %s ends, and the talent is told', async (_when, end) => {
  letSamplesRest()
  const taskId = await publish({ employed_num: 2 })
  const { result: id } = await apply(talent, taskId)
  await end(taskId)
  expect(await read(talent, id!)).toMatchObject({ status: states.rejected, status_description: '工作已结束' })
  // Takes the newest message alone, so the one about the application must be the last that the
  // talent was sent.
  const told = db.all<{ content: string }>(
    'SELECT content FROM notifications WHERE receiver = ? ORDER BY id DESC LIMIT 1',
    talent.staffId,
  )
  expect(told[0]!.content).toContain('已结束招人，您这次没有被录用')
})

test('work that comes back to its talent just before midnight can still be handed in for three days', async () => {
  const steps = [step('脚本', 1), step('成片')]
  // Answers a function of the take's id, so that it can stand in the same place of the table as
  // sendBack.
  const review = (isPass: number) => async (id: string) => {
    const sent = { feedbackId: id, isPass, reason: '再改改' }
    expect((await backend.call(merchant, 'POST /merchant/tasks/examineTaskUserStatus', sent)).success).toBe(true)
  }
  const atGate = async (taskId: string) => {
    const feedbackId = await accepted(talent, taskId)
    const feedback_content_and_attachment = answers(steps, '脚本')
    await backend.call(talent, 'POST /user/tasks/examine', { feedbackId, feedback_content_and_attachment })
    return feedbackId
  }
  const sendBack = async (id: string, taskId: string) => {
    expect((await ask(taskId, id, wishes.return, { reason: '再改改', work_end_date: day(0) })).success).toBe(true)
  }
  // Three ways in which work comes back: sent back after it was handed in, steps returned, and
  // steps passed. In the last case the talent goes on as accepted and not as returned.
  for (const [begin, comesBack, state] of [
    [(taskId: string) => submitted(talent, taskId), sendBack, states.returned],
    [atGate, review(3), states.returned],
    [atGate, review(2), states.accepted],
  ] as const) {
    setClock(`${day(0)} 23:58:00`)
    // The gate is published just for the cases that begin at one. Otherwise this is false, and
    // spreading false adds nothing to the task.
    const gated = begin === atGate && { feedback_requirements_content: steps }
    const taskId = await publish({ end_date: day(0), work_end_date: day(0), ...gated })
    const id = await begin(taskId)
    await comesBack(id, taskId)
    // The work ends today, two minutes from now, and the merchant gives no later day. The talent
    // gets until the end of the third day nevertheless.
    expect((await read(talent, id)).feedback_deadline).toBe(day(3))
    // 71 hours after 23:58 it is 22:58 on the third day, and the work is still open. Two hours
    // more make it 00:58 on the fourth day, when it has failed.
    advanceClock(msOf('71h'))
    expect((await read(talent, id)).status).toBe(state)
    advanceClock(msOf('2h'))
    expect((await read(talent, id)).status).toBe(states.failed)
    resetClock()
  }
})

test('nobody pays for seats that no one can take', async () => {
  // Worked out before the clock moves. Three days later the first of them has passed, and the
  // second is still to come.
  const [past, coming] = [day(2), day(5)]
  const taskId = await publish({ employed_num: 2, end_date: day(1), work_end_date: day(9) })
  await apply(talent, taskId)
  const renew = (registration_end_date = '') =>
    backend.call(merchant, 'POST /task/renewal/task', {
      task_id: taskId,
      increased_number: '1',
      registration_end_date,
      work_end_date: '',
      intention_key: newIntention(),
    })
  advanceClock(msOf('3d'))
  // Whoever has applied in time can still be accepted.
  expect((await renew()).success).toBe(true)
  await backend.call(talent, 'GET /user/tasks/delUserApplicationStatus', { taskId })
  // Once the last applicant has withdrawn, nobody could fill the seats that are to be paid for, so
  // the renewal also needs a later day for applications.
  expect((await renew()).message).toContain('同时延长报名日期')
  expect((await renew(past)).message).toContain('不能早于今天')
  expect((await renew(coming)).success).toBe(true)
  resetClock()
})

test('more seats are paid for once', async () => {
  const taskId = await publish({ employed_num: 1 })
  const had = money()
  const wish = { task_id: taskId, increased_number: '2' }
  // Two more seats at 100.00 each. Asking for the price changes nothing; the money is set aside
  // with the renewal below.
  expect((await backend.call(merchant, 'GET /task/query/renewalTask', wish)).result).toMatchObject({
    newExpenses: '200.00',
  })
  const confirmed = { ...wish, registration_end_date: day(7), work_end_date: day(12), intention_key: newIntention() }
  const renew = () => backend.call(merchant, 'POST /task/renewal/task', confirmed)
  ban(merchant.id, 'publishing', {
    end_time_sealing: after('1d'),
    reason_for_suspension: '',
    sealing_operation_name: '',
  })
  // A ban from publishing stops a renewal too. The refusal doesn't use up the intention, so the
  // same wish goes through after the ban is lifted.
  expect((await renew()).message).toContain('禁止发布')
  unban(merchant.id, 'publishing')
  // The second call repeats the first and is answered with success, but 200_00 are frozen once and
  // the task has 1 + 2 = 3 seats.
  expect([(await renew()).success, (await renew()).success]).toEqual([true, true])
  expect(difference(had).frozen).toBe(200_00)
  const { result } = await backend.call(talent, 'GET /user/tasks/getTaskInfo', { taskId })
  // What the merchant has set aside is nobody else's to know.
  expect(result).toMatchObject({ employed_num: 3, end_date: day(7), work_end_date: day(12), frozen_amount: '0.00' })
})

test('what a merchant hands over reaches whoever is taken on, and nobody by a complaint before', async () => {
  const taskId = await publish()
  const files = { attachments: '/static/a.pdf', thumbUrl: '/static/a.png' }
  db.update('tasks', taskId, { promotion_requirements_content: JSON.stringify({ commodity: '茶', ...files }) })
  const given = async (who?: Person) => {
    // Without a person the public page is asked, which has to hide the files as well.
    const path = who ? 'GET /user/tasks/getTaskInfo' : 'GET /user/tasks/public/getTaskInfo'
    const { promotion_requirements_content: sent } = (await backend.call(who, path, { taskId })).result
    return JSON.parse(`${sent}`) as unknown
  }
  // The text about the goods is there for everybody; just the files are left blank.
  const none = { commodity: '茶', attachments: '', thumbUrl: '' }
  const { result: id } = await apply(newcomer, taskId)
  expect([await given(), await given(newcomer), await given(merchant)]).toEqual([none, none, { ...none, ...files }])
  // A complaint has the same state before and after the talent is taken on. Whether the files may
  // be seen therefore has to depend on what came before it, which is why it is tried on both sides
  // of the acceptance.
  takes.pass(id!, 'complain')
  expect(await given(newcomer)).toEqual(none)
  takes.pass(id!, 'end complaint')
  await ask(taskId, id!, wishes.accept)
  takes.pass(id!, 'complain')
  expect(await given(newcomer)).toMatchObject(files)
})

test('what a task has cost is what its talents have, to the cent', async () => {
  // Adds up the three parts of the funds, so that freezing and freeing money don't change the sum
  // and just what has really been paid does.
  const funds = () => {
    const { available, frozen, gift } = holdings('funds', merchant.id)
    return available + frozen + gift
  }
  const had = funds()
  const taskId = await publish({ minimum_wage: '33.33', employed_num: 3 })
  const [first, second] = [await submitted(newcomer, taskId), await submitted(partner, taskId)]
  // 33.33 and 6.68 make 40.01, and 0.07 from the second settlement make 40.08. Sums like these go
  // wrong by a cent when they are added as fractions.
  await ask(taskId, first, wishes.settle, { income: '40.01', moneyFreeze: '33.33', moneyAvailable: '6.68' })
  await ask(taskId, second, wishes.settle, { income: '0.07' })
  // Time ends the task and frees the pay. What the seats haven't used returns to the merchant, so
  // nothing stays frozen.
  advanceClock(msOf('30d'))
  const { result: task } = await backend.call(merchant, 'POST /task/info/query', { id: taskId })
  expect(task).toMatchObject({ task_status: 50, accumulated_settlement: '40.08' })
  // The partner's commissions arrive in that time too.
  const [earned] = db.all<{ cents: number }>(
    "SELECT sum(available + frozen) AS cents FROM bills WHERE account = 'wallet' AND task_id = ?",
    taskId,
  )
  expect([funds(), earned!.cents]).toEqual([had - 40_08, 40_08])
  expect(frozenFor(taskId)).toBe(0)
  resetClock()
})

test('whoever accepts a talent’s invitation counts for one of their invitation works, while it runs', async () => {
  const terms = {
    task_type: taskTypes.invitation,
    do_you_want_to_invite_tasks: 1,
    share_link: JSON.stringify([{ src: 'www.example.com/join' }]),
    minimum_wage: '5',
    employed_num: 1,
  }
  const [soon, later] = [
    await publish({ ...terms, work_end_date: day(6) }),
    await publish({ ...terms, employed_num: 2 }),
  ]
  const first = await accepted(partner, soon)
  const second = await accepted(partner, later)
  const { invitation_code: invitationCode } = (await backend.call(partner, 'GET /user/getStaff')).result
  const invite = async (who: Person) =>
    expect((await backend.call(who, 'GET /user/bindInvitationCode', { invitationCode })).success).toBe(true)
  const counted = async () => [(await read(partner, first)).invite_num, (await read(partner, second)).invite_num]
  await invite(people.nameless)
  // The partner has two works of this kind, and an invitation counts for one of them: here for the
  // one that ends sooner.
  expect(await counted()).toEqual([1, 0])
  // Whoever has closed their account and comes back by the same number can be invited, and is nobody new.
  db.update('staff', people.nameless.staffId, { director_id: '' })
  await invite(people.nameless)
  expect(await counted()).toEqual([1, 0])
  // Handed in, the first work takes no more invitations. The next one counts for the second work,
  // although the first is still unpaid.
  expect((await handIn(partner, first, answers([step('发布链接')], '邀请了一位'))).success).toBe(true)
  await invite(people.almost)
  expect(await counted()).toEqual([1, 1])
  const list = { taskId: soon, statusType: reviewLists.submissions, pageNo: 1, pageSize: 9 }
  const seen = (await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', list)).result.records
  expect(seen).toMatchObject([{ id: first, invite_num: 1 }])

  // Nobody loses what has been counted by a tap that they forget, or that their merchant forestalls.
  const idle = await accepted(talent, later)
  expect((await ask(later, second, wishes.reject, { status_description: '不用了' })).message).toContain('已有成果')
  advanceClock(msOf('10d'))
  const ended = [await read(partner, second), await read(talent, idle)]
  // Both run out on the same day. runOut hands in what has counted somebody, though the partner
  // has sent nothing, and lets the idle talent's work fail.
  expect(ended.map(({ status }) => status)).toEqual([states.submitted, states.failed])
  resetClock()

  // Open work ends on no day, so there it is settled when its merchant parts with them.
  const open = await publish({ ...terms, is_multiple_settlement: 1 })
  const third = await accepted(partner, open)
  await invite(people.invited)
  expect((await ask(open, third, wishes.reject, { status_description: '不用了' })).success).toBe(true)
  // The merchant parts with the talent, but the take isn't rejected: it stands among work to be
  // paid in parts, so the one invitation can still be settled.
  expect(await read(partner, third)).toMatchObject({ status: states.instalments, invite_num: 1 })
})

test('who has finished nothing yet takes a few seats at once, and failed work gives its seat back', async () => {
  const who = people.invited
  await saveResume(who)
  const taskIds = []
  // With is_register_review set, applyFor accepts the application at once, so each success below
  // takes a seat. The talent has finished nothing yet and gets five of the six.
  for (let at = 0; at < 6; at++) taskIds.push(await publish({ is_register_review: 1, employed_num: 1 }))
  const answers = []
  for (const id of taskIds) answers.push(await apply(who, id))
  expect(answers.map(({ success }) => success)).toEqual([true, true, true, true, true, false])
  expect(answers.at(-1)!.message).toContain('请先完成')

  const full = await apply(partner, taskIds[0]!)
  expect(full.message).toContain('席位已满')
  takes.pass(answers[0]!.result as string, 'run out')
  // The seat has to stay free when a complaint follows the failure, though the take's state is
  // then no longer failed.
  takes.pass(answers[0]!.result as string, 'complain')
  expect((await apply(partner, taskIds[0]!)).success).toBe(true)
  // One of the five has failed, so this talent has room for one more and gets the seat refused
  // before.
  expect((await apply(who, taskIds.at(-1)!)).success).toBe(true)

  // Whatever is handed in at once would free the hands for the next seat, and so on.
  db.run('UPDATE takes SET status = ? WHERE user_id = ?', states.submitted, who.id)
  let taken = { success: true, message: '' }
  // Everything taken is marked as handed in after each round, so nothing is left to do and just
  // the works waiting for their merchants can stop the next application. The loop ends at the
  // first refusal.
  for (let at = 0; at < 5 && taken.success; at++) {
    taken = await apply(who, await publish({ is_register_review: 1, employed_num: 1, minimum_wage: '5' }))
    db.run('UPDATE takes SET status = ? WHERE user_id = ?', states.submitted, who.id)
  }
  expect(taken.message).toContain('等商家验收')
})
