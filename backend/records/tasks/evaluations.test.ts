/*
 * Checks the list of evaluations and the replies under them on a started backend with seeded data:
 * one task with three evaluations. The helpers wrap the requests, and each test picks its
 * evaluation by a filter that holds just one. Replies stay for the tests that follow, so totals
 * are compared with what was read before or belong to an evaluation that no other test writes to.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PageResult } from '../../../contract/envelope'
import type { Evaluation } from '../../../contract/tasks/evaluations'
import { discussedTask } from '../../seeds/evaluations'
import { people, startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

type Person = { id: string }

const list = async (eType = 0, pageNo = 1, pageSize = 10) => {
  const sent = { taskId: discussedTask, tabType: 3, eType, pageNo, pageSize }
  const { result } = await backend.call(people.talent, 'GET /merchant/tasks/findTaskUserByStatus', sent)
  return result as PageResult<Evaluation>
}

/**
 * The respondent's name is made up on purpose: the server has to take names from its own records,
 * which the next test but one line of replies compares.
 */
const reply = (user: Person | undefined, topLevelId: string, content: string, to: Person | null = null) =>
  backend.call(user, 'GET /common/tasks/replyToComplaint', {
    topLevelId,
    content,
    replyContent: content,
    userType: 2,
    type: 2,
    level: 2,
    respondentUserId: to?.id ?? null,
    respondentUserName: '别人起的名字',
    respondentUserAvatar: '',
  })

const thread = async (topLevelId: string, pageSize: number) => {
  const sent = { topLevelId, pageNo: 1, pageSize, level: 2, type: 2 } as const
  return (await backend.call(people.talent, 'GET /common/tasks/findCommentReplyRecord', sent)).result
}

test('every evaluation is in one of the filters, newest first, with its first two replies', async () => {
  const all = await list()
  const filtered = await Promise.all([1, 2, 3].map((kind) => list(kind)))
  // Of the stars 4.8, 3 and 2, each falls into one filter, in this order.
  expect(filtered.map(({ total }) => total)).toEqual([1, 1, 1])
  expect(all.records.map(({ starRating }) => starRating)).toEqual([2, 3, 4.8])
  expect(all.records[1]).toMatchObject({ nickname: people.partner.realname, childPage: { size: 2, total: 5 } })
  // With two on a page, the second page holds only the third and oldest.
  expect((await list(0, 2, 2)).records.map(({ id }) => id)).toEqual([all.records[2]!.id])
})

test('who took part in the task replies under the name of the token, to somebody who wrote there', async () => {
  const { id } = (await list(2)).records[0]!
  // The answer to the first one gets lost.
  await reply(people.talent, id, '我也等了三天', people.partner)
  expect((await reply(people.talent, id, '我也等了三天', people.partner)).success).toBe(true)
  const { records, total } = await thread(id, 50)
  // Five replies were seeded and two were sent, but the repeated one counts once.
  expect(total).toBe(6)
  expect(records.at(-1)).toMatchObject({
    topLevelId: id,
    content: '我也等了三天',
    replyUserUserId: people.talent.id,
    replyUserUserName: people.talent.realname,
    respondentUserId: people.partner.id,
    respondentUserName: people.partner.realname,
  })
})

test('the merchant speaks under the name that staff have approved, not the one on the papers', async () => {
  const { id } = (await list(1)).records[0]!
  expect((await reply(people.merchant, id, '欢迎再来', people.talent)).success).toBe(true)
  expect((await thread(id, 50)).records.at(-1)).toMatchObject({ replyUserUserName: '周成的小店' })
})

test('other replies are refused and leave nothing behind', async () => {
  const { id } = (await list(1)).records[0]!
  const before = (await thread(id, 50)).total
  // In order: nobody logged in, somebody who took no part, blank text, 501 characters, an unknown
  // evaluation, and an answer to somebody who hasn't written there.
  const refused = await Promise.all([
    reply(undefined, id, '我是谁'),
    reply(people.newcomer, id, '我没做过这份工作'),
    reply(people.merchant, id, '  '),
    reply(people.merchant, id, '长'.repeat(501)),
    reply(people.merchant, '1780000000000029999', '没有这条评价'),
    reply(people.merchant, id, '回复局外人', people.agent),
  ])
  expect(refused.map(({ success }) => success)).toEqual(Array(6).fill(false))
  expect((await thread(id, 50)).total).toBe(before)
})
