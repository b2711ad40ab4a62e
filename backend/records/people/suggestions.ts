/*
 * Takes in what users suggest, lets operations staff search, read and collect it, and sends their
 * answers back. A suggestion starts as fresh and becomes read when staff open or answer it;
 * collecting is an edit of `state` through the WTFKB table. Both ways of reading go through
 * `noteRead`, which moves only fresh rows, so a collected one is never set back. The count of
 * fresh rows tells staff what is waiting.
 */
import {
  suggestionLimits as limits,
  suggestionStates as states,
  type ReadSuggestion,
  type UserSuggestion,
} from '../../../contract/people/feedback'
import { roles } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { answer, endpoint, refuse, refuseUnknown } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { containing, needed, page, text, whole } from '../../core/read'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { addressesOf } from '../files/addresses'
import { table } from '../forms/tables'
import { dictionary, dictText, hasEntry } from '../system/dictionaries'
import { tellReply } from './replies'
import { needUser, shownPhone } from './users'

/** What users think of the app, and what staff have answered. */
schema('suggestions', [
  `CREATE TABLE suggestions (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    feedback_type TEXT NOT NULL,
    feedback_content TEXT NOT NULL,
    feedback_photos TEXT NOT NULL DEFAULT '',
    state INTEGER NOT NULL DEFAULT 0,
    reply_content TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX suggestions_of_user ON suggestions (user_id)`,
  'CREATE INDEX suggestions_by_state ON suggestions (state)',
])
limited('suggestions', { of: 'user_id', most: 20, within: '1d', full: '今天反馈的次数已用完，请明天再试。' })

/**
 * The same list fills the dictionary and checks what is sent. Rows store the words themselves, so
 * renaming a kind leaves older rows with the old name.
 */
const kinds = ['功能建议', '页面问题', '工作与结算', '账号与安全', '其他']
dictionary('dict_wtfkb_feedback_type', kinds)
dictionary('dict_wtfkb_state', [
  { value: states.fresh, text: '未读' },
  { value: states.read, text: '已读' },
  { value: states.collected, text: '已收藏' },
])

// There is no `add` here: new rows come through `suggest`. Users find their own, and operations
// staff may change the state and nothing else.
table('WTFKB', {
  table: 'suggestions',
  columns: ['feedback_type', 'feedback_content', 'feedback_photos', 'state', 'reply_content', 'create_time'],
  owner: ({ id }) => ({ user_id: id }),
  texts: { state: 'dict_wtfkb_state' },
  editedBy: [roles.operations],
  edit: ['state'],
  // The state may arrive as text, such as '2'. Once it is known to the dictionary, the whole
  // number is handed back for the INTEGER column.
  check({ state }) {
    if (!hasEntry('dict_wtfkb_state', state)) refuseUnknown()
    return { state: whole(state) }
  },
})

interface Suggestion {
  feedback_type: string
  feedback_content: string
  feedback_photos?: string
}

/**
 * Checks nothing itself, so callers must pass clean values. The rest of the object is spread into
 * the row, so its keys have to be columns of the table. Missing photos become '' because the
 * column takes no NULL.
 */
export function suggest(user_id: string, { feedback_photos = '', ...said }: Suggestion) {
  const id = newId()
  db.insert('suggestions', { id, user_id, ...said, feedback_photos, create_time: now() })
  return id
}

/** What a colleague has collected stays so. */
const noteRead = (id: string) =>
  db.run('UPDATE suggestions SET state = ? WHERE id = ? AND state = ?', states.read, id, states.fresh)

/** Staff have read what they answer. */
export function replyTo(id: string, reply_content: string) {
  // A second answer replaces the first.
  db.update('suggestions', id, { reply_content })
  noteRead(id)
  // The id must belong to an existing row, or taking user_id out of the result throws.
  const { user_id } = db.one<{ user_id: string }>('SELECT user_id FROM suggestions WHERE id = ?', id)!
  tellReply(user_id, '您的意见有了回复', reply_content, 'historicalFeedback')
}

endpoint(
  'POST /mine/problem/feedback',
  { for: 'user', most: 20, long: { feedback_content: limits.text, feedback_photos: 1000 } },
  ({ id }, sent) => {
    // What is stored is the entry from `kinds`, so no other text can get in.
    const feedback_type = kinds.find((kind) => kind === sent.feedback_type) ?? refuse('请选择反馈类型！')
    const feedback_content = needed(sent.feedback_content, '请填写反馈内容！')
    // Addresses that were not uploaded here are refused; the others are joined with commas into
    // the one text column.
    const feedback_photos = addressesOf(sent.feedback_photos, limits.pictures).join()
    suggest(id, { feedback_type, feedback_content, feedback_photos })
    return answer(null, { message: '提交成功，感谢您的反馈！' })
  },
)

const read = (row: Omit<UserSuggestion, 'state_name'>) => ({
  ...row,
  state_name: dictText('dict_wtfkb_state', row.state),
})

// Both columns are searched with the same pattern, hence `wanted` twice. The doubled backslash
// reaches SQLite as a single one, as ESCAPE takes exactly one character.
endpoint('POST /operation/user/suggest', { for: roles.operations }, (_caller, sent) => {
  const wanted = containing(sent.search)
  const found = page<UserSuggestion>(
    sent,
    `SELECT id, feedback_type, feedback_content, feedback_photos, state, reply_content, create_time FROM suggestions
     WHERE state = ? AND (feedback_type LIKE ? ESCAPE '\\' OR feedback_content LIKE ? ESCAPE '\\')
     /* reads all: by any word in it */ ORDER BY id DESC`,
    whole(sent.state),
    wanted,
    wanted,
  )
  return { ...found, records: found.records.map(read) }
})

endpoint('POST /operation/user/suggest/info', { for: roles.operations }, (_caller, sent) => {
  // Marked before it is read, so the answer already shows a fresh suggestion as read. An unknown
  // id changes nothing here and is refused below.
  noteRead(text(sent.id))
  const found = db.one<ReadSuggestion>(
    `SELECT suggestions.id, feedback_type, feedback_content, feedback_photos, suggestions.state, reply_content,
       suggestions.create_time, ${shownPhone()} AS phone, coalesce(photo, '') AS photo
     FROM suggestions JOIN users ON users.id = user_id JOIN staff ON staff.id = staff_id WHERE suggestions.id = ?`,
    text(sent.id),
  )
  // `refuse` throws, so the state is looked up only for a row that was found.
  return {
    ...(found ?? refuse('没有找到这条反馈，请返回后重试。', 400)),
    state_name: dictText('dict_wtfkb_state', found?.state),
  }
})

/** What nobody of the staff has opened yet. */
export const suggestionsWaiting = ({ roles: held }: Caller) =>
  held.includes(roles.operations)
    ? db.one<{ count: number }>(
        'SELECT count(*) AS count FROM suggestions WHERE state = ? -- reads all: what waits for staff',
        states.fresh,
      )!.count
    : 0

// The highest id counts as the latest, which holds as long as `newId` gives growing ids.
operator('POST feedback/PHONE', 'Staff answer what the user has suggested last: {"reply": "…"}.', (sent) => {
  const user = needUser(sent.PHONE)
  const last = db.one<{ id: string }>('SELECT id FROM suggestions WHERE user_id = ? ORDER BY id DESC', user.id)
  replyTo((last ?? refuse('This user has suggested nothing.')).id, needed(sent.reply, 'Give the "reply".'))
})
