/*
 * Plays the small paid tasks through against one started backend: claiming a place, handing in
 * proof, being judged, searching, and offering a new task. The tests share one database and one
 * clock that is only moved forward, so they need their order: the claim made in the first is the
 * one that the second tries to save and the third has judged.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'

const { talent, merchant, newcomer } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const idOf = (title: string) => db.one<{ id: string }>('SELECT id FROM points_tasks WHERE title = ?', title)!.id
/**
 * Asks the check first and then claims whatever it answered, so that every use also proves that
 * both give the same refusal. `more` goes with the claim alone, to try values that the backend
 * must not take over.
 */
const claim = async (who: typeof talent, title: string, more = {}) => {
  const task = { code: 'LQRW' as const, fk_bu_integral_task_id: idOf(title) }
  const check = await backend.call(who, 'POST /space/station/check/task', task)
  const added = await backend.call(who, 'POST /application/add', { ...task, ...more })
  expect(added.message).toBe(check.success ? '操作成功' : check.message)
  return added
}

test('a place is taken once a user, while there is one and the task runs', async () => {
  // With one place, the newcomer's claim fills the task, and the merchant's has to fail at 1 of 1.
  db.run('UPDATE points_tasks SET places = 1 WHERE title = ?', '体验新版找工作')
  const forged = { userid: merchant.id, state: '已通过', title: '别的任务' }
  expect((await claim(newcomer, '体验新版找工作', forged)).result).toMatchObject({
    userid: newcomer.id,
    state: '已领取',
    title: '体验新版找工作',
    name: newcomer.realname,
  })
  expect((await claim(newcomer, '体验新版找工作')).message).toBe('您已经领取过这个任务。')
  expect((await claim(merchant, '体验新版找工作')).message).toBe('名额已满，请看看其他任务。')
  expect((await claim(merchant, '春季新品问卷')).message).toBe('任务已结束，不能再领取。')
})

test('proof needs pictures, and nobody passes their own', async () => {
  const { task_id: id } = (await backend.call(newcomer, 'POST /space/station/task/id', { id: idOf('体验新版找工作') }))
    .result[0]!
  const save = (who: typeof talent, fields: object) =>
    backend.call(who, 'POST /application/edit', { code: 'RWPZJLB', fields: { id, ...fields } })
  expect((await save(newcomer, { feedback_content: '好' })).message).toBe('请上传完成任务的凭证图片。')
  // `state` is not among the fields that may be edited, so nothing is stored and nothing handed
  // in; a hand-in without pictures would have been refused as above.
  expect((await save(newcomer, { state: '已通过' })).result.state).toBe('已领取')
  expect((await save(merchant, { feedback_content: '好' })).success).toBe(false)
})

test('a claimed task is announced until it is handed in, and judged in time though nobody plays the platform', async () => {
  const open = () => backend.openCards(newcomer, '体验新版找工作')
  expect(await open()).toEqual(['请完成领取的小任务'])
  // Written straight into the row, as a real hand-in needs attached pictures. The time has to be
  // set with it, because the wait for a judgement counts from there.
  db.run("UPDATE points_proofs SET state = '待审核', hand_in_time = ? WHERE userid = ?", now(), newcomer.id)
  // 20 hours are less than the one day after which a proof passes unjudged; the 28 further on make
  // it 48.
  await backend.operate('POST clock', { advance: '20h' })
  expect(await open()).toEqual([])
  // The page promises an answer within two days.
  await backend.operate('POST clock', { advance: '28h' })
  expect(await open()).toEqual(['小任务已通过'])
})

test('a search finds the text in any of its fields, and only in those', async () => {
  const search = async (value: string, ...names: string[]) => {
    const searchFields = JSON.stringify(names.map((fieldName) => ({ fieldName, compareSymbols: 'like', value })))
    const page = { pageNo: 1, pageSize: 10, code: 'JFRW' as const, searchFields }
    const { success, result } = await backend.call(talent, 'POST /space/station/user/task', page)
    return success ? result.records.map(({ title }) => title) : 'refused'
  }
  expect(await search('退回', 'title', 'state', 'briefly')).toEqual(['门店打卡拍照'])
  expect(await search('朋友圈', 'title', 'state', 'briefly')).toEqual(['晒出今天的下午茶'])
  // An empty text fits whatever the columns hold, so this counts what the talent has claimed.
  expect(await search('', 'title', 'state', 'briefly')).toHaveLength(3)
  expect(await search('1', 'userid')).toBe('refused')
})

test('the platform offers more of them when the first are over', async () => {
  const page = { code: 'JFRW' as const, pageNo: 1, pageSize: 9, is_it_over: 0 }
  const running = async () => (await backend.call(newcomer, 'POST /space/station/all/task', page)).result.records
  await backend.operate('POST clock', { advance: '40d' })
  expect(await running()).toEqual([])
  const task = { title: '给门店打分', amount: '3.50', steps: ['到店看看'], proof: '上传一张照片', kind: '线下' }
  expect(await backend.operate('POST points-tasks', { ...task, amount: '0' })).toHaveProperty('error')
  await backend.operate('POST points-tasks', task)
  expect(await running()).toMatchObject([{ title: '给门店打分', complete_earnings: 3.5, task_type: '线下' }])
  // No "days" were given, so the task runs for 14, and 15 later it is over.
  await backend.operate('POST clock', { advance: '15d' })
  expect(await running()).toEqual([])
})
