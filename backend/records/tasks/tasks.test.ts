/*
 * Plays the life of tasks against one started backend: merchants save, staff decide, the clock is
 * moved on, and the answers are compared with the ledger and the database. Requests go through the
 * API as a given person, while a few cases write rows or counts directly to reach states that
 * would take long to play. All tests share the backend, its clock and the funds of one merchant,
 * so time and money carry over from one test to the next. That is why lists are searched by title
 * or id, and money is compared with what was there before.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { AnnouncementRequirements } from '../../../contract/tasks/steps'
import { publicationTypes, type TaskForm } from '../../../contract/tasks/tasks'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { frozenFor, holdings } from '../../core/ledger'
import { addMerchant } from '../merchants/merchants'
import { ban, unban } from '../people/bans'
import { grantRole } from '../people/users'
import { roles } from '../../../contract/people/roles'
import { material } from '../../seeds/tasks/material'
import { newIntention, people, startBackend } from '../../testing'
import { day, form as plainForm, step } from '../../testing/playedWork'
import { countTakesWith, takesCounted, taskById } from './tasks'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { merchant, agent, partner, talent } = people
const gate = (content: string) => step(content, 1)

/**
 * Three seats at 20 yuan come to 60.00, which is the 60_00 cents that the tests expect to be
 * frozen. Changes are spread last, so they win over these defaults.
 */
const form = (changes: TaskForm = {}) =>
  plainForm({
    task_requirements_content: [gate('到店'), gate('拍摄')],
    feedback_requirements_content: [gate('发布链接')],
    employed_num: 3,
    task_level: 1,
    minimum_wage: '20',
    ...changes,
  })

/**
 * Each call has a new intention and so makes a new task, unless the caller passes a key of its own
 * to repeat a request.
 */
const save = async (changes: TaskForm & { id?: string; intention_key?: string } = {}) =>
  backend.call(merchant, 'POST /task/info/save', { intention_key: newIntention(), ...form(), ...changes })
/**
 * '10' rejects and '20' approves. The version is the one that the auditor has read: 1 until the
 * merchant updates the task. The remark is sent with approvals too.
 */
const check = (id: string, task_status: '10' | '20', version = 1, user = agent) =>
  backend.call(user, 'POST /customer/service/task/check', { id, version, task_status, review_remarks: '看不清步骤' })
const task = async (id: string) => (await backend.call(merchant, 'POST /task/info/query', { id })).result
const rows = async (more = {}) =>
  (await backend.call(merchant, 'GET /merchant/tasks/findMerchantTaskList', { pageNo: 1, pageSize: 100, ...more }))
    .result.records
const wait = (advance: string) => backend.operate('POST clock', { advance })

/** What the merchant has, wherever it lies. */
const worth = () => {
  // Freezing and releasing move money between these three, so the sum stays the same until
  // somebody is paid.
  const { available, frozen, gift } = holdings('funds', merchant.id)
  return available + frozen + gift
}

test('a task goes live after the audit, and its money comes back after a rejection', async () => {
  const had = holdings('funds', merchant.id)
  const intention_key = newIntention()
  const { result: id } = await save({ intention_key })
  // A repeated intention gets the first answer again, and the money is frozen once: 3 × 20.00
  // yuan, not twice that.
  expect((await save({ intention_key })).result).toBe(id)
  expect(frozenFor(id)).toBe(60_00)

  await check(id, '10')
  expect(await task(id)).toMatchObject({ task_status: 10, review_remarks: '看不清步骤' })
  // Compared field by field, not as a sum: the money has to return to where it was taken from.
  expect(holdings('funds', merchant.id)).toEqual(had)

  // Updating a rejected task hands it in again as version 2 and freezes the new pay, 3 × 30.00
  // yuan.
  const again = { ...form({ minimum_wage: '30' }), id, intention_key: newIntention() }
  expect((await backend.call(merchant, 'POST /task/info/update', again)).success).toBe(true)
  expect(frozenFor(id)).toBe(90_00)
  // So had the merchant on another phone, and the agent.
  expect((await backend.call(merchant, 'POST /task/cancel', { id, version: 1 })).success).toBe(false)
  // The default version 1 is out of date by now, so this approval is refused; the next one names
  // version 2 and passes.
  expect((await check(id, '20')).message).toContain('商家已修改')
  await check(id, '20', 2)
  const live = await task(id)
  expect(live).toMatchObject({
    task_status: 20,
    release_time: live.approval_time,
    review_remarks: '',
    task_total: '90.00',
  })
  // The list has numbers of its own: 70 here is the same task whose task_status is 20.
  expect((await rows()).find((row) => row.id === id)).toMatchObject({ status: 70, taskTitle: '门店短视频' })
  // With a new key, so that the refusal is about the live task and not an answer kept from the
  // update above.
  expect(
    (await backend.call(merchant, 'POST /task/info/update', { ...again, intention_key: newIntention() })).success,
  ).toBe(false)
})

test('of what is sent the server takes neither ids, prices nor hidden choices', async () => {
  const other = (await save()).result
  const { result: id } = await save({
    id: other,
    task_total: 0.01,
    freeze_total: 0,
    gift_money: 99,
    task_status: 20,
    merchant_id: talent.id,
    novice_task_number: 5,
    share_wexin: 1,
  } as TaskForm)
  // The id that was sent belongs to a real task, so a server that took it would have answered with
  // that one.
  expect(id).not.toBe(other)
  expect(await task(id)).toMatchObject({
    task_total: '60.00',
    task_status: 0,
    merchant_id: merchant.id,
    novice_task_number: 0,
    share_wexin: 0,
  })
  // Sharing pays for what it brings alone, whatever pay was typed before.
  const { result: shared } = await save({
    task_type: 13,
    share_wexin: 1,
    minimum_wage: '15',
    maximum_salary: '20',
    share_link: '[{"src":" "},{"src":"https://example.com"}]',
    settlement_amount_json: '[{"settlement_rules":1,"unit_price":"0.1","quantity":"10"}]',
  })
  // The typed pay of 15 to 20 is dropped, and so is the link that was a mere space.
  expect(await task(shared)).toMatchObject({
    minimum_wage: '0.00',
    maximum_salary: '',
    share_link: '[{"src":"https://example.com"}]',
  })
  // The wizard names goods with the number of their free combinations.
  const goods = { commodity: `${material.name}（6）`, commodity_id: material.id, commodity_index: 0 }
  const files = { attachments: '/files/upFiles/a.jpg', thumbUrl: '', fileSuffix: '.jpg' }
  const { result: promoted } = await save({ task_type: 11, promotion_requirements_content: { ...goods, ...files } })
  const { promotion_requirements_content: stored } = await task(promoted)
  // The content is stored as JSON text, whatever its type says, and the goods are named without
  // the “（6）” that was sent.
  expect(JSON.parse(stored as unknown as string)).toMatchObject({ commodity: material.name })
  // Gives the frozen money back to the merchant, whose funds the later tests need.
  for (const one of [other, id, shared, promoted]) await backend.call(merchant, 'POST /task/cancel', { id: one })
})

test('what a merchant attaches lies in the app’s own storage, or is in their published work already', async () => {
  const src = 'https://stranger.example/a.png'
  const goods = { commodity: material.name, commodity_id: material.id, commodity_index: 0 } as const
  // The same address stands in the text and in `src`; it is `src` that gets the step refused, as
  // the typed one below shows.
  const steps = { task_requirements_content: [{ ...gate(src), src }] }
  const attached: TaskForm[] = [
    steps,
    { feedback_requirements_content: [{ ...gate('发布链接'), src }] },
    { task_type: 11, promotion_requirements_content: { ...goods, attachments: src, thumbUrl: '', fileSuffix: '.png' } },
  ]
  // An address that is typed is no picture.
  const { result: typed } = await save({ task_requirements_content: [gate(src)] })
  for (const changes of attached) expect((await save(changes)).message).toContain('重新上传')
  // As an earlier version has taken it.
  db.update('tasks', typed, { task_requirements_content: JSON.stringify(steps.task_requirements_content) })
  // The address now lies in a task of this merchant, but an unpublished one doesn't vouch for it.
  expect((await save(steps)).success).toBe(false)
  // `isPublic` looks at release_time alone, so this is enough to make the task count as published.
  db.update('tasks', typed, { release_time: now() })
  const { result: again } = await save(steps)
  db.update('tasks', typed, { release_time: null })
  expect(await task(again)).toMatchObject({ task_requirements_content: expect.stringContaining(`"src":"${src}"`) })
  for (const id of [typed, again]) await backend.call(merchant, 'POST /task/cancel', { id })
})

test('each scheduled release is a task with its own seats and money', async () => {
  const before = worth()
  const publication_json = JSON.stringify([1, 2, 3].map((ahead) => ({ release_time: `${day(ahead)} 01:00:00` })))
  const { result: id } = await save({ task_title: '三次发布', publication_type: 12, publication_json })
  // Each release needs the full pay for its seats: 3 × 60.00 yuan are frozen at once.
  expect(await task(id)).toMatchObject({ timing_task_total: '180.00', release_time_list: { length: 3 } })
  await check(id, '20')
  const live = async () => (await rows({ taskTitle: '三次发布', status: 70 })).map((row) => row.id)
  expect(await live()).toEqual([])

  // From any time of day, 25 hours lead past 01:00 of tomorrow but not to 01:00 of the day after,
  // so exactly one release is due.
  await wait('25h')
  const [first] = await live()
  // The release has taken its own 60_00 along, and the schedule keeps the money for the two that
  // are left.
  expect([frozenFor(first!), frozenFor(id)]).toEqual([60_00, 120_00])
  // The merchant brings the next one forward, and asks again since no answer came. What is left is cancelled.
  const confirmed = { taskId: id, intention_key: newIntention() }
  for (const _ of [1, 2])
    expect((await backend.call(merchant, 'GET /merchant/tasks/publishTask', confirmed)).success).toBe(true)
  // Two and not three: the second request had the same intention, so it published nothing more.
  expect(await live()).toHaveLength(2)
  expect((await backend.call(merchant, 'POST /task/cancel', { id })).success).toBe(true)
  // Cancelling the schedule frees what was left on it and doesn't touch a release that is already
  // live.
  expect([frozenFor(first!), frozenFor(id)]).toEqual([60_00, 0])
  await wait('72h')
  expect(await live()).toHaveLength(2)
  expect(worth()).toBe(before)
})

test('releases that nobody has looked at happen all the same, each at its time', async () => {
  const moments = [1, 1, 2].map((ahead) => `${day(ahead)} 01:00:00`)
  const publication_json = JSON.stringify(moments.map((release_time) => ({ release_time })))
  await check((await save({ task_title: '无人查看', publication_type: 12, publication_json })).result, '20')
  await wait('72h')
  // Two releases share a moment and must still become two tasks. The times are the planned ones,
  // not that of this first look, and no further row stands for the schedule itself.
  expect((await rows({ taskTitle: '无人查看' })).map((row) => row.releaseTime).toSorted()).toEqual(moments)
})

test('a release that the audit has missed comes with the approval, and after the last day of applications nothing waits', async () => {
  const publication_json = JSON.stringify([{ release_time: `${day(1)} 01:00:00` }])
  const scheduled = { publication_type: publicationTypes.scheduled, publication_json }
  // The first misses its release during the audit but can still take applications. The second is
  // never audited in time, and the third is approved but left for its merchant to publish; both
  // take applications until tomorrow.
  const [{ result: late }, { result: missed }, { result: tooLate }] = [
    await save(scheduled),
    await save({ ...scheduled, end_date: day(1) }),
    await save({ publication_type: 0, end_date: day(1) }),
  ]
  await check(tooLate, '20')
  expect(frozenFor(missed)).toBeGreaterThan(0)
  // Applications until tomorrow close at the midnight after it, at most 48 hours from now.
  await wait('49h')
  await check(late, '20')
  const live = await task(late)
  expect(live.release_time).toBe(live.approval_time)

  expect((await check(missed, '20')).success).toBe(false)
  // Time has rejected it already, with a remark that tells the merchant why, so there was nothing
  // left to approve.
  expect(await task(missed)).toMatchObject({ task_status: 10, review_remarks: expect.stringContaining('未能及时审核') })
  expect(frozenFor(missed)).toBe(0)

  // Its merchant was reminded and never published it: the money is back, and new dates are all that it needs.
  const byHand = { taskId: tooLate, intention_key: newIntention() }
  expect((await backend.call(merchant, 'GET /merchant/tasks/publishTask', byHand)).success).toBe(false)
  expect(await task(tooLate)).toMatchObject({ task_status: 90 })
  expect(frozenFor(tooLate)).toBe(0)
})

test('a task ends with its last day, but not while somebody works on it', async () => {
  const { result: id } = await save()
  await check(id, '20')
  // A copy, because `countTakesWith` writes into the shared object; the old counts are put back
  // from it below.
  const counted = { ...takesCounted }
  // Stands in for real takes: `live` is 1 for this task and 0 for others, which is what holds up
  // its end.
  countTakesWith({ ...counted, live: `tasks.id = '${id}'`, submissions: `2 * (tasks.id = '${id}')` })
  expect((await backend.call(merchant, 'POST /task/cancel', { id })).message).toContain('进行中的达人')
  await wait('300h')
  expect((await rows({ status: 40 })).map((row) => row.id)).toContain(id)
  countTakesWith(counted)
  // A task that is held up is looked at again after an hour, so two hours are enough for it to
  // end.
  await wait('2h')
  expect(await task(id)).toMatchObject({ task_status: 50 })
  expect(frozenFor(id)).toBe(0)
})

test('ended tasks go through the bin, and are gone for their merchant only', async () => {
  const { result: id } = await save()
  const bin = async () =>
    (await backend.call(merchant, 'POST /task/find/recycle/bin', { pageNo: 1, pageSize: 100 })).result.records
  const ask = async (
    name: 'POST /task/del/to/recycle/bin' | 'POST /task/recover/recycle/bin' | 'POST /task/del/recycle/bin',
  ) => (await backend.call(merchant, name, { id })).success
  // A task that still waits for its audit is not at rest, so it can't be thrown away.
  expect(await ask('POST /task/del/to/recycle/bin')).toBe(false)
  await backend.call(merchant, 'POST /task/cancel', { id })
  expect([await ask('POST /task/del/to/recycle/bin'), await ask('POST /task/recover/recycle/bin')]).toEqual([
    true,
    true,
  ])
  expect((await rows()).find((row) => row.id === id)).toMatchObject({ status: 90, is_delete: 1 })
  // Recovered, it is out of the bin, and what isn't in the bin can't be deleted for good.
  expect(await ask('POST /task/del/recycle/bin')).toBe(false)
  await ask('POST /task/del/to/recycle/bin')
  expect((await bin()).map((row) => row.id)).toContain(id)
  // Copied while the task lies in the bin, so the copies lie there too. Ids and task numbers have
  // to be unique.
  const copies = Array.from({ length: 20 }, (_, at) => ({ ...taskById(id), id: newId(), task_number: `copy ${at}` }))
  for (const copy of copies) db.insert('tasks', { ...copy })
  const chosen = copies.map((copy) => copy.id).join()
  expect(await backend.call(merchant, 'POST /task/del/recycle/bin', { id: chosen })).toMatchObject({ success: true })
  // Thirty days and an hour: the task that was left in the bin is deleted by time alone.
  await wait('721h')
  expect((await bin()).map((row) => row.id)).not.toContain(id)
  expect((await task(id)) as unknown).toBeNull()
  // Its merchant gets null, but the row stays for everybody else who refers to it.
  expect(db.one('SELECT task_number FROM tasks WHERE id = ?', id)).toBeDefined()
})

test('who may not publish, and who may not decide', async () => {
  const refusal = async (changes: TaskForm) => (await save(changes)).message
  expect(await refusal({ task_limited_audience: 1 })).toContain('VIP商家')
  expect(await refusal({ employed_num: 10_000 })).toContain('可用金额不足')
  expect(await refusal({ task_type: 12, platform: 1 })).toContain('官宣要求')
  const { id: commodity_id, name } = material
  const announcement: AnnouncementRequirements = {
    manufacture: '商家提供作品',
    manufacture_index: 0,
    commodity: name,
    commodity_id,
    commodity_index: 0,
    product_link: '',
  }
  const handedOut = { task_type: 12, platform: 1, announcement_requires_conrtent: announcement }
  const twice = JSON.stringify([2, 3].map((ahead) => ({ release_time: `${day(ahead)} 01:00:00` })))
  // The goods have six free combinations and each seat needs one, so seven seats are too many.
  expect(await refusal({ ...handedOut, employed_num: 7 })).toContain('组合数量为:6')
  // Four seats would fit once, but two releases need eight combinations.
  expect(await refusal({ ...handedOut, employed_num: 4, publication_type: 12, publication_json: twice })).toContain(
    '不够发布2次',
  )

  addMerchant({ id: partner.id, entry_type: 0, merchant_nickname: '一帆', name: '陈一帆' })
  grantRole(partner.id, roles.merchant)
  grantRole(partner.id, roles.taskAudit)
  // Both attempts use one key and get different answers, so a refusal doesn't use up the
  // intention.
  const official = { ...form({ is_level_system_task: 1 }), intention_key: newIntention() }
  const publish = async () => (await backend.call(partner, 'POST /task/info/save', official)).message
  expect(await publish()).toContain('官方工作')
  await backend.operate(`POST official/${partner.phone}`)
  // Being stopped by the missing money shows that the check for official work has been passed.
  expect(await publish()).toContain('可用金额不足')

  const { result: id } = await save()
  for (const path of ['POST /task/cancel', 'POST /task/del/to/recycle/bin'] as const) {
    expect((await backend.call(partner, path, { id })).success).toBe(false)
  }
  expect((await check(id, '20', 1, merchant)).code).toBe(403)
  grantRole(merchant.id, roles.taskAudit)
  // The role alone isn't enough: nobody decides on their own task, and the queue below leaves it
  // out for them as well.
  expect((await check(id, '20', 1, merchant)).message).toContain('没有权限')
  const queue = { pageNo: 1, pageSize: 100, state: '0' } as const
  const waiting = async (user: typeof agent) =>
    (await backend.call(user, 'POST /customer/service/task/list', queue)).result.records.map((row) => row.id)
  expect([(await waiting(agent)).includes(id), (await waiting(merchant)).includes(id), await waiting(talent)]).toEqual([
    true,
    false,
    [],
  ])

  ban(merchant.id, 'publishing', {
    end_time_sealing: after('3d'),
    reason_for_suspension: '私下交易',
    sealing_operation_name: '许宁',
  })
  expect(await refusal({})).toContain('被禁止发布工作')
  // What was handed in before waits as well, whatever its schedule says.
  const publication_json = JSON.stringify([{ release_time: `${day(1)} 01:00:00` }])
  const earlier = { publication_type: publicationTypes.scheduled, publication_json }
  // Lifted for a moment, because tasks can't be saved under the ban; the same ban then follows.
  unban(merchant.id, 'publishing')
  const [{ result: scheduled }, { result: atOnce }] = [await save(earlier), await save()]
  ban(merchant.id, 'publishing', {
    end_time_sealing: after('3d'),
    reason_for_suspension: '私下交易',
    sealing_operation_name: '许宁',
  })
  for (const one of [scheduled, atOnce]) await check(one, '20')
  await wait('48h')
  // The audit goes on under the ban, but neither approval nor the planned time publishes anything.
  for (const one of [scheduled, atOnce]) expect(await task(one)).toMatchObject({ task_status: 20, release_time: null })
  // 74 hours in all, past the 72 of the ban and the hourly look at held-up tasks, so the scheduled
  // one goes out by itself.
  await wait('26h')
  expect((await task(scheduled)).release_time).not.toBeNull()
  expect((await save()).success).toBe(true)
})
