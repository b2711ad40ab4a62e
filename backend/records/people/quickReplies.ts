/*
 * Keeps the ready-made phrases of each user, with endpoints to list, add, change, delete and
 * reorder them. They reach the table through "replies", bound to the caller, so an id sent by the
 * phone is looked for among that user's own rows. The order lies in the sort column: adding puts a
 * phrase at the end, and reordering numbers the whole list anew.
 */
import { longestQuickReply, type QuickReplyQuote } from '../../../contract/people/quickReplies'
import { answer, endpoint } from '../../core/endpoint'
import { owned } from '../../core/owned'
import { fields, list, needed, text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'

schema('quickReplies', [
  `CREATE TABLE quick_replies (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    content TEXT NOT NULL,
    sort INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX quick_replies_of ON quick_replies (user_id, sort)`,
])
limited('quick_replies', { of: 'user_id', most: 100, full: '最多保存100条常用语，请先删除不用的。' })

/**
 * The same number as in the limit on the table above; the two should change together.
 */
const most = 100
const replies = owned<QuickReplyQuote & { user_id: string }>('quick_replies', 'user_id')
/**
 * Phrases with equal sort values fall back on their ids, so the order is the same at each reading.
 */
const inOrder = 'SELECT id, content, sort FROM mine ORDER BY sort, id'

endpoint('GET /complaints/quickReplyQuotesList', { for: 'user' }, (caller) =>
  replies.of(caller).all<QuickReplyQuote>(inOrder),
)

endpoint(
  'POST /complaints/saveQuickReplyQuotes',
  { for: 'user', long: { content: longestQuickReply } },
  (caller, sent) => {
    const content = needed(sent.content, '请输入常用语')
    const mine = replies.of(caller)
    const known = mine.all(inOrder)
    if (known.length >= most) refuse(`常用语最多${most}条。`)
    // One more than the last value, not the number of phrases: after 1, 2 and 5 comes 6, so gaps
    // left by deletion do no harm. The first phrase gets 1.
    mine.add({ content, sort: (known.at(-1)?.sort ?? 0) + 1 })
    return answer(null, { message: '添加成功' })
  },
)

endpoint(
  'POST /complaints/updateQuickReplyQuotesById',
  { for: 'user', long: { content: longestQuickReply } },
  (caller, sent) => {
    replies.of(caller).change(sent.id, { content: needed(sent.content, '请输入常用语') })
    return answer(null, { message: '保存成功' })
  },
)

endpoint('POST /complaints/deleteQuickReplyQuotesById', { for: 'user' }, (caller, sent) => {
  replies.of(caller).remove(sent.id)
  return answer(null, { message: '删除成功' })
})

/** Those that the phone doesn't know of follow the others. */
endpoint('POST /complaints/updateQuickReplyQuotesListById', { for: 'user' }, (caller, sent) => {
  const mine = replies.of(caller)
  const wanted = list(sent.updateList).map((entry) => text(fields(entry).id))
  // With b and a wanted and a, b and c stored, the places are 1, 0 and 2, which gives b, a, c.
  // Unknown phrases share the last place and keep their order among themselves, because sorting is
  // stable. An id sent twice counts where it stands first.
  const place = ({ id }: { id: string }) => (wanted.includes(id) ? wanted.indexOf(id) : wanted.length)
  const sorted = mine.all(inOrder).sort((a, b) => place(a) - place(b))
  // Every phrase is numbered anew from 1, which also closes gaps. Ids in the request that aren't
  // the caller's are never written, since the loop runs over the stored rows.
  sorted.forEach(({ id }, at) => mine.change(id, { sort: at + 1 }))
  return answer(true, { message: '排序已保存' })
})
