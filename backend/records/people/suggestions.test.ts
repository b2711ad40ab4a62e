/*
 * Sends suggestions and complaints through the endpoints of one running backend, first as the user
 * who writes them and then as the staff who read and answer. Both tests share its database, so
 * what the first leaves behind is still there for the second. They therefore search for their own
 * words or compare single entries instead of counting everything.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SuggestionState } from '../../../contract/people/feedback'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { agent, newcomer, talent } = people

test('staff read and collect what users suggest, and find only their own in their history', async () => {
  const said = { feedback_type: '其他', feedback_content: '夜间模式', feedback_photos: '', code: 'WTFKB' } as const
  await backend.call(newcomer, 'POST /mine/problem/feedback', said)
  // The search keeps other suggestions out, so the counts below are exact.
  const listed = async (state: SuggestionState) =>
    (await backend.call(agent, 'POST /operation/user/suggest', { pageNo: 1, pageSize: 15, state, search: '夜间' }))
      .result.records
  const [fresh] = await listed(0)
  // True while the agent has an unfinished card for suggestions.
  const isTold = async () => {
    const sent = { pageNo: 1, pageSize: 50, task_content: '意见反馈' }
    const { records } = (await backend.call(agent, 'GET /task_processing_center/page_list', sent)).result
    return records.some((card) => !card.complete_status)
  }
  expect(await isTold()).toBe(true)
  // The cast lets the test send states that the contract's type forbids.
  const mark = (who: typeof agent, state: string) =>
    backend.call(who, 'POST /application/edit', { code: 'WTFKB', id: fresh!.id, state } as never)
  // The writer lacks the role, 7 is not in the dictionary, and only the third call moves the row
  // from 0 to 2.
  expect([
    (await mark(newcomer, '2')).success,
    (await mark(agent, '7')).success,
    (await mark(agent, '2')).success,
  ]).toEqual([false, false, true])
  expect([(await listed(0)).length, (await listed(2)).length]).toEqual([0, 1])
  expect((await backend.call(agent, 'POST /operation/user/suggest/info', { id: fresh!.id })).result.phone).toBe(
    newcomer.phone,
  )
  // Whoever opens it from an older list takes it out of nothing.
  expect((await listed(2)).length).toBe(1)
  // The agent may read all suggestions on the staff page, but this list holds only what the caller
  // wrote.
  expect((await backend.call(agent, 'GET /application/list', { code: 'WTFKB' })).result).toEqual([])
  // Others may still be unread, and the card goes only when none is left.
  db.run('UPDATE suggestions SET state = 1 WHERE state = 0')
  expect(await isTold()).toBe(false)
})

test('a complaint about the platform needs a picture, and comes back with its answer', async () => {
  const complain = (complaint_image: string[]) =>
    backend.call(newcomer, 'POST /complaints_reports/save_complaints_reports', {
      complaint_type: 99,
      feedback_content: '收不到验证码',
      complaint_image,
    })
  // Staff open what lies there.
  expect((await complain(['javascript:alert(1)'])).message).toContain('不是在这里上传的')
  // Suggestions send their pictures as one string instead of a list, and the same rule has to hold
  // there.
  expect(
    (
      await backend.call(newcomer, 'POST /mine/problem/feedback', {
        code: 'WTFKB',
        feedback_type: '其他',
        feedback_content: '看图',
        feedback_photos: '"><script>',
      })
    ).message,
  ).toContain('不是在这里上传的')
  // The empty list gets its own message, so it is told apart from a bad address.
  expect([(await complain([])).message, (await complain(['/files/a.png'])).code]).toEqual(['请上传图片', 200])
  await backend.operate(`POST complaint/${newcomer.phone}`, { reply: '已修复' })
  const read = async (who: typeof talent) =>
    (await backend.call(who, 'POST /application/pageList', { code: 'TSYJB', pageNo: 1, pageSize: 10 })).result.records
  expect(await read(newcomer)).toMatchObject([
    {
      complaint_type_name: '其他',
      processing_status: 1,
      reply_content: '已修复',
      complaint_image: [{ fileSrc: '/files/a.png' }],
    },
  ])
  // Another user's list must not contain the complaint.
  expect((await read(talent)).map(({ feedback_content }) => feedback_content)).not.toContain('收不到验证码')
})
