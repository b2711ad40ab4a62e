import type { PageResult } from '@contract/envelope'
import type { CommentReply } from '@contract/tasks/evaluations'

export type Thread = PageResult<CommentReply>

/** A thread is always read from its first reply on: folded only the first two, then in steps of five. */
const folded = 2
const step = 5

export const sizeUnfolded = ({ size, total }: Thread) => Math.min(size + step, total)
export const sizeFolded = ({ size }: Thread) => Math.max(size - step, folded)

export function threadButtons({ size, total, records }: Thread) {
  const hidden = total - records.length
  const isFolded = size <= folded
  return {
    unfold: hidden <= 0 ? '' : isFolded ? `展开${hidden}条回复` : '展开更多回复',
    fold: isFolded ? '' : '收起',
  }
}

const ownId = 'own-'
export const newOwnId = () => `${ownId}${Date.now()}`

/** The thread as it was read in another size. A reply just sent stays in sight, though it belongs at the far end. */
export function resized(read: Thread, shown?: Thread): Thread {
  const isThere = ({ replyUserUserId, content }: CommentReply) =>
    read.records.some((reply) => reply.replyUserUserId === replyUserUserId && reply.content.trim() === content.trim())
  const own = shown?.records.filter((reply) => reply.id.startsWith(ownId) && !isThere(reply)) ?? []
  return { ...read, records: [...read.records, ...own] }
}

/** A reply of one's own stands under the others at once, without reading the thread again. */
export const withReply = (thread: Thread | undefined, reply: CommentReply): Thread => ({
  ...(thread ?? { pages: 1, current: 1, size: 1 }),
  total: (thread?.total ?? 0) + 1,
  records: [...(thread?.records ?? []), reply],
})
