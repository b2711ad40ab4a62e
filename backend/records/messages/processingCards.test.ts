import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Sent } from '../../../contract/envelope'
import { people, startBackend } from '../../testing'

const { merchant, newcomer, partner, talent } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeEach(async () => void (backend = await startBackend()))
afterEach(() => backend.stop())

type Person = typeof talent
const list = async (who: Person, wish: Partial<Sent<'GET /task_processing_center/page_list'>> = {}) =>
  (await backend.call(who, 'GET /task_processing_center/page_list', { pageNo: 1, pageSize: 50, ...wish })).result
const pending = async (who: Person) =>
  (await backend.call(who, 'GET /task_processing_center/query_pending_quantity')).result
const finish = async (who: Person, ids: string[]) =>
  (await backend.call(who, 'POST /task_processing_center/updateById', { ids })).result
const find = async (who: Person, title: string) => (await list(who)).records.find((card) => card.title.includes(title))!

test('a newcomer finds the first cards once, whatever is asked first', async () => {
  const before = await pending(newcomer)
  await backend.call(newcomer, 'POST /user/create_task')
  const { records } = await list(newcomer, { beginner: 1 })
  expect(records[0]!.title).toBe('欢迎加入Tarvo合伙')
  expect(records).toHaveLength(4)
  expect(await pending(newcomer)).toBe(before)
})

test('a card is done when its owner says so, or when its thing is found done', async () => {
  const [welcome, profile] = [await find(newcomer, '欢迎加入'), await find(newcomer, '完善个人资料')]
  const before = await pending(newcomer)
  expect(await finish(talent, [welcome.id, profile.id])).toEqual([])
  expect(await finish(newcomer, [welcome.id, profile.id, 'unknown'])).toEqual([welcome.id])
  expect(await pending(newcomer)).toBe(before - 1)

  const me = { id: newcomer.staffId, gender: '2', staff_age: '26', region: '杭州市' }
  await backend.call(newcomer, 'POST /user/edit/info', me)
  expect(await pending(newcomer)).toBe(before - 2)
  expect((await finish(newcomer, [welcome.id, profile.id])).sort()).toEqual([welcome.id, profile.id].sort())
})

test('a card about applications is done once nobody waits any more', async () => {
  const card = await find(merchant, '等您审核')
  const taskId = card.button_path.split('id=')[1]!
  const waiting = { taskId, statusType: 0, pageNo: 1, pageSize: 10 }
  const { records } = (await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', waiting)).result
  for (const { id: feedbackId } of records) {
    expect(await finish(merchant, [card.id])).toEqual([])
    await backend.call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatus', { taskId, feedbackId, status: 10 })
  }
  expect(await finish(merchant, [card.id])).toEqual([card.id])
})

test('what is done after its time counts as done, but not in time', async () => {
  const statistics = async () =>
    (await backend.call(talent, 'GET /task_processing_center/query_task_center_statistics')).result
  await backend.operate('POST clock', { now: '2027-03-15 12:00:00' })
  await backend.operate('POST reset')
  const [inTime, late] = [await find(talent, '种草视频'), await find(talent, '达人礼包')]
  const first = await statistics()
  await finish(talent, [inTime.id])
  await backend.operate('POST clock', { advance: '19h' })
  expect((await find(talent, '达人礼包')).task_state).toBe(2)
  await finish(talent, [late.id])
  expect((await find(talent, '达人礼包')).task_state).toBe(3)
  const done = first.completion_count
  expect(await statistics()).toEqual({
    all_count: first.all_count,
    completion_count: done + 2,
    pengding_count: first.pengding_count - 2,
    // Another one was missed before.
    completion_rate: Math.round(((done + 1) / (done + 3)) * 100),
  })
})

test('the list has the open cards first, and is narrowed by kind and by word', async () => {
  const { records, friend_count, other_count } = await list(partner)
  const states = records.map((card) => card.complete_status)
  expect(states).toEqual([...states].sort())
  expect(friend_count + other_count).toBe(await pending(partner))

  const customers = (await list(partner, { type: 1 })).records
  expect(customers.map((card) => card.task_object)).toEqual(Array(friend_count + 1).fill('2'))
  expect((await list(partner, { type: 2 })).total).toBe(records.length - customers.length)
  const words = { 张丽: 1, 益生菌: 1, '%': 0, _: 0 }
  for (const [word, found] of Object.entries(words)) {
    expect([word, (await list(partner, { task_content: word })).total]).toEqual([word, found])
  }
})
