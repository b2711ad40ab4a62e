/*
 * Plays weeks of use by moving the backend's clock and reads the message cards that users find
 * after each step. The helpers of playedWork publish, apply for and hand in work, while the tests
 * look at titles, texts and buttons of the cards. All tests share one backend and one clock, so
 * each starts with the time and data that the one before has left, unless it calls reset. Their
 * order therefore matters.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { disputeKinds } from '../../../contract/disputes/complaints'
import { results } from '../../../contract/disputes/results'
import { mediaPlatforms } from '../../../contract/people/media'
import { payTypes } from '../../../contract/money'
import { reviewLists, reviewRequests } from '../../../contract/tasks/reviews'
import { publicationTypes } from '../../../contract/tasks/tasks'
import { db } from '../../core/database'
import { topUp } from '../../core/movements'
import { day, form, playedWork } from '../../testing/playedWork'
import { after } from '../../core/clock'
import { newIntention, people, startBackend } from '../../testing'

/** What somebody new is told in their first weeks, when nobody but them does anything. */

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())
const { saveResume, apply, handIn, publish, ask, finished } = playedWork(() => backend)

const { agent, almost, merchant, newcomer, senior } = people
type Person = typeof newcomer

/**
 * Gives the whole cards, for tests that need their text or id; titles below is enough where only
 * the heading counts.
 */
const openCards = async (who: Person) => (await backend.cards(who)).filter((card) => !card.complete_status)
const titles = (who: Person) => backend.openCards(who)
const pass = (advance: string) => backend.operate('POST clock', { advance })

test('the first job of a newcomer is paid though nobody plays its merchant, and each step is told by one card', async () => {
  await saveResume(newcomer)
  const { records } = (
    await backend.call(newcomer, 'GET /user/tasks/findUserOpenTaskList', { pageNo: 1, pageSize: 1, taskTitle: '' })
  ).result
  expect(await titles(newcomer)).toContain('找一份适合您的工作')
  const { result: id } = await apply(newcomer, records[0]!.id)
  expect(await titles(newcomer)).not.toContain('找一份适合您的工作')
  // Keeps only cards whose text names this job, so that first steps and offers on the same tab
  // don't disturb the exact lists below.
  const about = async () => {
    const cards = await openCards(newcomer)
    return cards.filter((card) => card.task_content.includes(records[0]!.taskTitle)).map(({ title }) => title)
  }
  expect(await about()).toEqual(['可以开始工作了'])
  const answers = JSON.stringify([1, 2].map(() => ({ feedbackVal: '/files/upFiles/1.png' })))
  expect(await handIn(newcomer, id!, answers)).toMatchObject({ success: true })
  // Handing in finishes the card that told of the start, and no other takes its place until the
  // merchant's side has moved.
  expect(await about()).toEqual([])
  // The work was published there, as its talents have agreed.
  const { result: accounts } = await backend.call(newcomer, 'GET /mine/find/media')
  expect(accounts.filter(({ band_flag }) => band_flag).map(({ platform }) => platform)).toEqual([mediaPlatforms.douyin])
  await pass('6d')
  expect(await about()).toEqual(['工作已结算'])
  await pass('8d')
  // Fourteen days after handing in, the card about the settlement has given way to these two.
  // Sorting makes the check independent of their place on the tab.
  expect((await about()).toSorted()).toEqual(['评价一下合作过的商家', '酬劳已到账'])
})

test('work is announced before its last day, and unpaid work speaks to both sides', async () => {
  const taskId = await publish()
  await saveResume(almost)
  const { result: id } = await apply(almost, taskId)
  await ask(taskId, id!, 10)
  // Leaves one day before the end of the work, which is when the card has to say "tomorrow".
  await pass('8d')
  expect(await titles(almost)).toContain('工作明天截止，请尽快提交')
  await handIn(almost, id!, JSON.stringify([{ feedbackVal: '/files/upFiles/1.png' }]))
  // The merchant is there, and does nothing. The talent looks again when the time for the work is over.
  for (const days of ['4d', '4d']) {
    await pass(days)
    // Reading the cards is what makes the merchant present; the result isn't needed here.
    await titles(merchant)
  }
  expect(await titles(almost)).toContain('商家还没有处理您提交的工作')
  const statistics = await backend.call(almost, 'GET /task_processing_center/query_task_center_statistics')
  // The rate falls only through cards of this month that were done late or missed for good. A
  // merchant who doesn't pay must not cost the talent anything.
  expect(statistics.result.completion_rate).toBe(100)
  // The merchant has looked twice in eight days and still has a single card about the overdue
  // settlement.
  expect((await titles(merchant)).filter((title) => title.includes('等待结算超过'))).toHaveLength(1)

  // A decision alone pays nobody: while the merchant goes on doing nothing, the talent can complain again.
  const complaint = {
    user_id: '',
    complaint_id: '',
    task_id: taskId,
    delivery_type: disputeKinds.complaint,
    type: 0,
    reason_for_complaint: '未按约定结算',
    explain: '一直没有结算',
    picture: '',
  }
  const complain = async () => (await backend.call(almost, 'POST /complaints/saveComplaint', complaint)).result.id
  const decision = (id: string) => ({
    task_complaint_form_id: id,
    customer_service_attributes: '0',
    customer_service_id: '',
    describes: '已提醒商家',
    punishment_type: `${results.solved}`,
  })
  // What is given as more overrides the plain decision, so the same helper serves for a solved
  // complaint and for a penalty.
  const decide = (id: string, more = {}) =>
    backend.call(agent, 'POST /customer/service/report/result', { ...decision(id), ...more })
  expect(await decide(await complain())).toMatchObject({ success: true })
  // Returns two answers that must agree: whether an open card invites to complain again, and
  // whether the backend would allow it. The first is undefined, not false, when there is no such
  // card.
  const again = async () => {
    const card = (await openCards(almost)).find(({ title }) => title === '商家还没有处理您提交的工作')
    const mayComplain = (await backend.call(almost, 'GET /complaints/getRepetitionData', complaint)).result
    return [card?.task_content.includes('再次投诉'), mayComplain]
  }
  for (const days of ['3d', '3d']) {
    await pass(days)
    await titles(merchant)
  }
  // Six days after the decision it is still too early for both.
  expect(await again()).toEqual([undefined, false])
  // Six days and 25 hours make seven days and one hour, just past a week since the decision.
  await pass('25h')
  expect(await again()).toEqual([true, true])
  const second = await complain()
  // While the second complaint is undecided, the card is gone and a third complaint isn't
  // possible.
  expect(await again()).toEqual([undefined, false])

  // What the platform has made good isn't made good again, though the work is still unpaid.
  const ban = { punishment_type: '30', penalty_value: '3', target_punishment: '1', violation_type: '态度恶劣' }
  await decide(second, { punishment_type: `${results.penalty}`, punishment_list: [ban] })
  // The penalty has led to a complaint of its own under the second one. Its id is read from the
  // table, since the answer to the decision isn't used for it.
  const { id: proposal } = db.one<{ id: string }>('SELECT id FROM complaints WHERE parent_id = ?', second)!
  const made = { ...decision(proposal), punishment_type: `${results.none}`, amountCompensation: '12.50' }
  expect(await backend.call(senior, 'POST /operation/task/report/result', made)).toMatchObject({ success: true })
  // Longer than the week that opened the way after the first decision, so only the compensation
  // can be what keeps it shut now.
  await pass('8d')
  expect(await again()).toEqual([undefined, false])
})

test('approved work waits for its merchant on one card, until it is too late and the money is back', async () => {
  const byHand = { publication_type: publicationTypes.byHand, end_date: after('3d').slice(0, 10) }
  for (const task_title of ['橱窗布置', '门头拍照']) await publish({ ...byHand, task_title })
  // Looks for either title in the text, because one card can stand for both works.
  const about = async () => {
    const cards = (await openCards(merchant)).filter(({ task_content }) => /橱窗布置|门头拍照/.test(task_content))
    return cards.map(({ title }) => title)
  }
  // Two works wait, but the merchant gets one card for them.
  expect(await about()).toEqual(['有工作等您发布'])
  await pass('2d')
  // One day is left of the three, and the reminder has taken the place of the first card instead
  // of joining it.
  expect(await about()).toEqual(['请尽快发布工作'])
  await pass('3d')
  // Five days after publishing, the end date has passed. Now each work has its own card, as each
  // has failed by itself.
  expect(await about()).toEqual(['工作未及时发布', '工作未及时发布'])
})

test('a merchant hears of whoever was taken on and hands in nothing', async () => {
  const taskId = await publish({ task_title: '门口排队' })
  await saveResume(almost)
  const { result: id } = await apply(almost, taskId)
  await ask(taskId, id!, 10)
  // Goes past the end of the work without anything handed in.
  await pass('11d')
  const about = (await openCards(merchant)).filter(({ task_content }) => task_content.includes('门口排队'))
  // The end of the work and the missing result are told separately, so both cards are open at
  // once.
  expect(about.map(({ title }) => title).toSorted()).toEqual(['工作已结束', '达人未按时提交工作'])
})

test('a card leads to no work that its talent has given up', async () => {
  const taskId = await publish({ task_title: '夜市直播' })
  await apply(almost, taskId).then(({ result }) => ask(taskId, result!, 10))
  // Searches by the title of the work and takes finished cards too; openCards would lose sight of
  // the card once the work is given up.
  const card = async () => (await backend.cards(almost, '夜市直播'))[0]
  expect(await card()).toMatchObject({ complete_status: 0, button_name: '去完成' })
  await backend.call(almost, 'GET /user/tasks/delUserApplicationStatus', { taskId })
  // The card stays as a record, but without its button, which would lead to work that the talent
  // no longer has.
  expect(await card()).toMatchObject({ complete_status: 1, button_name: '', button_path: '' })
})

test('a talent with nothing to do hears once a week of new work', async () => {
  const told = async () => (await openCards(almost)).find(({ title }) => title.includes('新的工作'))
  // Moves on before it looks, so each call stands for one more week.
  const nextWeek = async () => {
    await pass('7d')
    return told()
  }
  // Their work has been paid or has failed by now, and nobody has published anything since.
  expect([await nextWeek(), await nextWeek()]).toEqual([undefined, undefined])
  await publish({ task_title: '春日野餐拍照' })
  // A minute is enough here: the last weeks brought no such card, so the next one is due as soon
  // as there is work to tell of.
  await pass('1m')
  const card = (await told())!
  expect(card.task_content).toContain('春日野餐拍照')
  await backend.call(almost, 'POST /task_processing_center/updateById', { ids: [card.id] })
  // Whatever day of the week it was.
  await pass('6d')
  await publish({ task_title: '风筝节直播' })
  await pass('1m')
  // Six days and a minute after the last card, new work alone doesn't bring another.
  expect(await told()).toBeUndefined()
  // With this day a full week has passed since the card before, and the work published yesterday
  // is told.
  await pass('1d')
  expect((await told())?.task_content).toContain('风筝节直播')
})

test('a talent is asked for an evaluation every two weeks, not after each pay', async () => {
  // Earlier pay or evaluations of this talent would shift the two weeks, so the count starts from
  // fresh data.
  await backend.operate('POST reset')
  await saveResume(almost)
  // Counts the open wishes and finishes them at once. Otherwise a card left open would be counted
  // again in the next round.
  const wish = async () => {
    const cards = (await openCards(almost)).filter(({ title }) => title === '评价一下合作过的商家')
    await backend.call(almost, 'POST /task_processing_center/updateById', { ids: cards.map(({ id }) => id) })
    return cards.length
  }
  const wishes: number[] = []
  for (let week = 0; week < 4; week++) {
    await finished(almost, await publish({ task_title: `第${week}周` }), '100')
    await pass('7d')
    await pass('25h')
    wishes.push(await wish())
  }
  // A round takes seven days and 25 hours, so about eight days. The second comes eight days after
  // the first wish, which is too early; the third comes sixteen days after it and brings the next,
  // and the fourth is too early again.
  expect(wishes).toEqual([1, 0, 1, 0])
})

test('whoever looks after influencers hears of work only if they have a resume', async () => {
  const { invited } = people
  await backend.operate('POST reset')
  const told = async () => (await titles(invited)).some((title) => title.includes('新的工作'))
  // Makes the invited user somebody who looks after influencers; the work published next would be
  // news for a talent.
  await backend.operate(`POST influencers/agents/${invited.phone}`, { joins: 5, samples: 3 })
  await publish()
  await pass('1m')
  expect(await told()).toBe(false)
  // Nothing else is published from here on, so the resume alone makes the difference.
  await saveResume(invited)
  await pass('1m')
  expect(await told()).toBe(true)
})

test('an entry tells at each step what comes next, and the decision', async () => {
  const entryCard = async () => {
    // Lets a minute pass first, so that the card of the step just taken can appear. The pattern
    // matches every title about the entry, and undefined means that none is open.
    await pass('1m')
    return (await titles(newcomer)).find((title) => /入驻|成为商家/.test(title))
  }
  // The offer doesn't wait for ever, and the tests before have taken weeks.
  await backend.operate('POST reset')
  expect(await entryCard()).toBe('也想发布工作？成为商家')
  // The contact's number has to be proven by the code sent to it. The operator's view of sent
  // messages stands in for the phone, and the proof counts for 24 hours.
  await backend.call(newcomer, 'GET /sys/sms', { mobile: newcomer.phone, smsmode: 3 })
  const { code: smsmode } = (await backend.operate(`GET sms/${newcomer.phone}`)) as { code: string }
  await backend.call(newcomer, 'POST /task/public/checkSmscode', { phone: newcomer.phone, smsmode })
  const papers = {
    entry_type: 0,
    name: '赵小满',
    contact_number: newcomer.phone,
    id_number: '410105199403160012',
    id_number_front_url: '/files/front.jpg',
    id_number_contrary_url: '/files/back.jpg',
    avatar_url: '/files/first.jpg',
  }
  const save = () => backend.call(newcomer, 'POST /task/merchant/info/saveOrUpdate', papers)
  // Reads the record anew each time, because a decision names the version it is about and the
  // entry is sent in twice.
  const decide = async (state: '1' | '2') => {
    const { id, version } = (await backend.call(newcomer, 'POST /task/getMerchantInfoById', { id: newcomer.id }))
      .result!
    const decision = { code: 'RWSJRZB', id, version, state, remark: '头像模糊' } as const
    await backend.call(agent, 'POST /task/merchant/info/audit/check', decision)
  }
  await save()
  // Saved papers don't go to staff while the fee is due, so the card asks for the payment and not
  // for patience.
  expect(await entryCard()).toBe('还差一步：支付入驻费用')
  const fee = { id: newcomer.id, payType: payTypes.alipay, product_name: '', payment_amount: '100' }
  await backend.pay((await backend.call(newcomer, 'POST /task/payForSettledFee', fee)).result)
  expect(await entryCard()).toBe('商家入驻正在审核')
  await decide('1')
  expect(await entryCard()).toBe('商家入驻审核未通过')
  // Sent in again after the refusal, and decided without a second payment.
  await save()
  await decide('2')
  expect(await entryCard()).toBe('商家入驻审核已通过')

  // Their first work finds talents though nobody plays any, and is done.
  topUp({ key: 'first money', cents: 500_00, merchant: newcomer.id, title: '支付宝充值' })
  const sent = { ...form({ work_end_date: day(9) }), intention_key: newIntention() }
  const { result: taskId } = await backend.call(newcomer, 'POST /task/info/save', sent)
  // Staff let the work through first; version 1 is that of work saved only once.
  await backend.call(agent, 'POST /customer/service/task/check', { id: taskId, version: 1, task_status: '20' })
  await pass('1d')
  expect(await titles(newcomer)).toContain('有1位达人正在等您审核')
  // The news of the approval is gone a day later, and nothing about the entry remains open.
  expect(await entryCard()).toBeUndefined()
  const applicants = { taskId, statusType: reviewLists.applications, pageNo: 1, pageSize: 10 }
  const { records } = (await backend.call(newcomer, 'GET /merchant/tasks/findTaskFeedBackInfo', applicants)).result
  const accept = { taskId, feedbackId: records[0]!.id, status: reviewRequests.accept }
  await backend.call(newcomer, 'GET /merchant/tasks/changeTaskFeedBackStatus', accept)
  await pass('25h')
  // Nobody has called anything for the accepted applicant: the result has come in by the clock
  // alone.
  expect(await titles(newcomer)).toContain('有1份工作成果等您审核')
  await backend.call(newcomer, 'GET /merchant/tasks/changeTaskFeedBackStatus', {
    ...accept,
    status: 50,
    income: 100,
    settledBefore: 0,
  })
  await pass('25h')
  expect(await titles(newcomer)).toContain('收到新的评价')
})

test('pages are introduced one after the other, and none to which another card leads', async () => {
  const { invited, partner } = people
  // Collects the title of each card that appears in ten rounds of eight days. The map is keyed by
  // id, so a card seen in several rounds counts once, with its latest title.
  const seen = async (who: Person) => {
    const cards = new Map<string, string>()
    for (let week = 0; week < 10; week++) {
      await pass('8d')
      const now = await backend.cards(who)
      for (const { id, title } of now) cards.set(id, title)
      // Finishes whatever is open before the next round, so that no unread card holds back the
      // page to be introduced next.
      const ids = now.filter((card) => !card.complete_status).map(({ id }) => id)
      await backend.call(who, 'POST /task_processing_center/updateById', { ids })
    }
    return [...cards.values()]
  }
  const ofInvited = await seen(invited)
  // Asks only that these three have come at some time; other cards may stand between them and
  // their order isn't checked.
  expect(ofInvited).toEqual(
    expect.arrayContaining(['您可以免费开通合伙人了', '邀请好友一起来赚钱', '去广场看看短视频']),
  )
  expect(ofInvited).not.toContain('成为合伙人，完成每月指标有保底补贴')
  await seen(partner)
  // Eighty days of visits must not repeat this card. The search also finds it when it is finished,
  // as it is after the rounds above.
  expect(await backend.cards(partner, '老客户为您带来了新朋友')).toHaveLength(1)
})
