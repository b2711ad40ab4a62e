/*
 * Walks a reply thread through the sizes and button labels it passes while being unfolded and
 * folded, then adds replies of one's own and reads the thread again in a larger size. Each new
 * size is fed into a fresh thread, so the steps build on each other.
 */
import { expect, it } from 'vitest'
import type { CommentReply } from '@contract/tasks/evaluations'
import { newOwnId, resized, sizeFolded, sizeUnfolded, threadButtons, withReply, type Thread } from './thread'

const thread = (size: number, total: number): Thread => ({
  size,
  total,
  pages: 1,
  current: 1,
  records: Array.from({ length: Math.min(size, total) }, (_, id) => ({ id: `${id}` }) as CommentReply),
})
const offered = (shown: Thread) => Object.values(threadButtons(shown)).filter(Boolean).join(' ')

it('unfolds a thread of nine in two steps and folds it again', () => {
  const sizes = [2]
  const seen = [offered(thread(2, 9))]
  // From 2 of 9: min(2 + 5, 9) = 7, min(7 + 5, 9) = 9, then max(9 - 5, 2) = 4 and max(4 - 5, 2) =
  // 2.
  for (const next of [sizeUnfolded, sizeUnfolded, sizeFolded, sizeFolded]) {
    sizes.push(next(thread(sizes.at(-1)!, 9)))
    seen.push(offered(thread(sizes.at(-1)!, 9)))
  }
  expect(sizes).toEqual([2, 7, 9, 4, 2])
  expect(seen).toEqual(['展开7条回复', '展开更多回复 收起', '收起', '展开更多回复 收起', '展开7条回复'])
})

it('offers nothing for a short thread', () => expect([offered(thread(2, 2)), offered(thread(2, 0))]).toEqual(['', '']))

it('counts a reply of one’s own as shown, and still finds those that are hidden', () => {
  const own = { id: 'own' } as CommentReply
  const long = withReply(thread(2, 5), own)
  // Hidden replies are total less records, 6 - 3 = 3; the size stays 2, so unfolding asks for
  // min(7, 6) = 6.
  expect([offered(long), sizeUnfolded(long)]).toEqual(['展开3条回复', 6])
  expect(offered(withReply(thread(2, 2), own))).toBe('')
  expect(offered(withReply(thread(7, 7), own))).toBe('收起')
  expect(withReply(undefined, own)).toMatchObject({ size: 1, total: 1, records: [own] })
})

it('a reply just sent stays in sight while a long thread is unfolded, and stands there once', () => {
  const said = { replyUserUserId: 'me', content: '谢谢' }
  const read = (size: number, stored: object[] = []): Thread => ({
    ...thread(size, 20),
    records: [...Array(size - stored.length).keys()]
      .map((id) => ({ id: `${id}`, replyUserUserId: 'other', content: '好' }) as CommentReply)
      .concat(stored as CommentReply[]),
  })
  const sent = withReply(read(2), { ...said, id: newOwnId() } as CommentReply)
  expect(resized(read(7), sent).records.at(-1)).toMatchObject(said)
  // The stored copy has another id, so user and content must match for the local one to be
  // dropped; otherwise there would be 21.
  expect(resized(read(20, [{ ...said, id: '19' }]), resized(read(7), sent)).records).toHaveLength(20)
})
