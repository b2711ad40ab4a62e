/*
 * Runs one backend for the whole suite and calls its message endpoints as several people, to see
 * whose notifications get read and when. The helpers split a person into the caller and the
 * staffId sent as receiver, so a test can send somebody else's. State carries over between tests:
 * the first leaves messages read, so the last publishes a task of its own and tells its messages
 * apart by that id.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { disputeKinds } from '../../../contract/disputes/complaints'
import { messageKinds } from '../../../contract/messages'
import { reviewLists } from '../../../contract/tasks/reviews'
import { playedWork } from '../../testing/playedWork'
import { people, startBackend } from '../../testing'
import { momentInWords } from './notifications'

const { merchant, newcomer, talent } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

type Person = typeof talent
const messages = async ({ staffId: receiver, ...who }: Person, sms_code: string) =>
  (await backend.call(who, 'POST /sms/type', { page: 1, page_size: 10, sms_code, receiver })).result.records
const unread = async ({ staffId: receiver, ...who }: Person) =>
  (await backend.call(who, 'POST /sms/type/count', { receiver })).result

test('users read and clear their own messages only, whoever they say they are', async () => {
  const [first] = await messages(merchant, messageKinds.work)
  const before = await unread(merchant)
  // The counts are grouped by kind without a promised order, hence the sort. A kind with nothing
  // unread has no row, so both need something unread at the start.
  expect(before.map(({ code }) => code).sort()).toEqual([messageKinds.work, messageKinds.user])

  const receiver = merchant.staffId
  await backend.call(talent, 'POST /sms/read', { receiver, id: first!.id })
  await backend.call(talent, 'POST /sms/clear/unread', { receiver })
  expect(await unread(talent)).toEqual([])
  expect(await unread(merchant)).toEqual(before)
  const asked = await messages({ ...talent, staffId: receiver }, messageKinds.work)
  expect(asked.filter((message) => message.receiver !== talent.staffId)).toEqual([])

  await backend.call(merchant, 'POST /sms/read', { receiver, id: first!.id })
  expect((await messages(merchant, messageKinds.work))[0]!.is_have_read).toBe(1)
  // Summed over the kinds, because a kind that falls to zero drops out of the counts. A fall by
  // exactly one also shows that the message was unread before.
  const total = (counts: typeof before) => counts.reduce((sum, kind) => sum + kind.total, 0)
  expect(total(await unread(merchant))).toBe(total(before) - 1)
})

test('a day has its year only where people would think of another one', () => {
  // Nearness decides, not the calendar year: within 300 days either way the year is left out. The
  // four answers fit a clock between late September 2026 and early February 2027.
  const moments = ['2026-12-28 09:30:00', '2027-02-05 21:48:00', '2027-12-01 00:00:00', '2025-11-30 00:00:00']
  const told = ['12月28日09:30', '2月5日21:48', '2027年12月1日00:00', '2025年11月30日00:00']
  expect(moments.map(momentInWords)).toEqual(told)
})

test('whoever looks at work has read what they were told about it', async () => {
  const { publish, saveResume, accepted, read } = playedWork(() => backend)
  await saveResume(newcomer)
  const taskId = await publish()
  const take = await accepted(newcomer, taskId)
  const toldBoth = async () => {
    const all = [await messages(merchant, messageKinds.work), await messages(newcomer, messageKinds.user)]
    // Merchant first, newcomer second: true while an unread message among the newest ten has the
    // task's id in its parameters, which arrive as JSON text.
    return all.map((some) => some.some(({ is_have_read, param }) => !is_have_read && param.includes(taskId)))
  }
  expect(await toldBoth()).toEqual([true, true])
  await backend.call(merchant, 'GET /merchant/tasks/findPendingMattersNum', { taskId })
  expect(await toldBoth()).toEqual([false, true])
  await read(newcomer, take)
  expect(await toldBoth()).toEqual([false, false])

  // A complaint stands on a list of its own: until that is opened, nobody has read who complains.
  const complaint = { task_id: taskId, delivery_type: disputeKinds.complaint, explain: '一直没有回复', type: 0 }
  const more = { complaint_id: merchant.id, user_id: newcomer.id, picture: '', reason_for_complaint: null }
  await backend.call(newcomer, 'POST /complaints/saveComplaint', { ...complaint, ...more })
  await backend.call(merchant, 'GET /merchant/tasks/findPendingMattersNum', { taskId })
  const [told] = await messages(merchant, messageKinds.work)
  // The merchant has just asked for the task's counters, which was enough to read the earlier
  // notice, yet the complaint stays unread.
  expect(told).toMatchObject({ is_have_read: 0, title: expect.stringMatching(/^.+投诉了您$/) })
  const complaints = { taskId, statusType: reviewLists.complaints, pageNo: 1, pageSize: 10 }
  await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', complaints)
  expect((await toldBoth())[0]).toBe(false)
})
