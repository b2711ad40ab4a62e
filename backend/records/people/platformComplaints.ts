/*
 * Takes complaints about the platform from users and stores the replies to them. A complaint comes
 * in through the endpoint, is written as open, and leaves that state in answerComplaint, which
 * both the operator's route and the automatic reply go through. That function stores the reply,
 * marks the row as handled and tells the user. The rows belong to staff ids while messages go to
 * user ids, so the code has to translate between the two.
 */
import { platformComplaints as limits } from '../../../contract/people/feedback'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { addressesOf } from '../files/addresses'
import { table } from '../forms/tables'
import { dictionary, hasEntry } from '../system/dictionaries'
import { unlessPlayed } from '../system/unplayed'
import { tellReply } from './replies'
import { needUser } from './users'

/** What users have against the platform itself, and its answers. */
schema('platform complaints', [
  `CREATE TABLE platform_complaints (
    id TEXT PRIMARY KEY,
    create_by TEXT NOT NULL REFERENCES staff (id) ON DELETE CASCADE,
    complaint_type INTEGER NOT NULL,
    feedback_content TEXT NOT NULL,
    complaint_image TEXT NOT NULL,
    processing_status INTEGER NOT NULL DEFAULT 0,
    reply_content TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL,
    update_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX platform_complaints_of_user ON platform_complaints (create_by)`,
])
// Only open complaints are in this index. SQLite uses it just for queries whose condition implies
// processing_status = 0, so the number has to stay the same as the constant "open" below.
schema('2026-12-24 22:30 platformComplaints', [
  'CREATE INDEX platform_complaints_open ON platform_complaints (create_time) WHERE processing_status = 0',
])
limited('platform_complaints', { of: 'create_by', most: 20, within: '1d', full: '今天投诉的次数已用完，请明天再试。' })

dictionary('dict_tsyjb_complaint_type', limits.types)
/**
 * A new row gets 0 from the column's default and not from this constant, so the two have to change
 * together.
 */
const [open, handled] = [0, 1]
dictionary('dict_tsyjb_processing_status', [
  { value: open, text: '未处理' },
  { value: handled, text: '已处理' },
])

table('TSYJB', {
  table: 'platform_complaints',
  columns: [
    'create_by',
    'complaint_type',
    'feedback_content',
    'complaint_image',
    'processing_status',
    'reply_content',
    'create_time',
    'update_time',
  ],
  owner: ({ staffId }) => ({ create_by: staffId }),
  texts: { complaint_type: 'dict_tsyjb_complaint_type', processing_status: 'dict_tsyjb_processing_status' },
  // The column holds a JSON array of addresses, and an empty value is read as an empty list. Each
  // address serves as both file and thumbnail: ["/a.png"] becomes one entry with "/a.png" in both
  // fields.
  read: (row) => ({
    ...row,
    complaint_image: (JSON.parse(text(row.complaint_image, '[]')) as string[]).map((src) => ({
      fileSrc: src,
      thumbUrl: src,
    })),
  }),
})

interface Complaint {
  complaint_type: number
  feedback_content: string
  complaint_image: string[]
}

/**
 * Expects checked input, as the endpoint below prepares it. The status and the empty reply come
 * from the defaults of the table.
 */
export function complainAboutPlatform(create_by: string, { complaint_image, ...said }: Complaint) {
  // The pictures are set after the spread as JSON text, because a STRICT TEXT column can't hold an
  // array.
  const complaint = { id: newId(), create_by, ...said, complaint_image: JSON.stringify(complaint_image) }
  db.insert('platform_complaints', { ...complaint, create_time: now(), update_time: now() })
  return complaint.id
}

/**
 * The complaint may have been handled before: its reply is then overwritten and the user is told
 * again. The row must exist, and its create_by must belong to a user, as the lookup of the
 * recipient relies on finding one.
 */
export function answerComplaint(id: string, reply_content: string) {
  db.update('platform_complaints', id, { reply_content, processing_status: handled, update_time: now() })
  // The complaint names its filer by staff id; the join finds the user id that the message needs.
  const filer =
    'SELECT users.id FROM platform_complaints JOIN users ON staff_id = create_by WHERE platform_complaints.id = ?'
  tellReply(db.one<{ id: string }>(filer, id)!.id, '您的投诉有了回复', reply_content, 'complaintRecord')
}

// This goes the same way as a reply by hand, so the row becomes handled and no longer meets the
// condition.
unlessPlayed('5d', { table: 'platform_complaints', where: `processing_status = ${open}`, since: 'create_time' }, (id) =>
  answerComplaint(id, '感谢您的反馈，我们已经记录并安排跟进。如果问题还没有解决，请联系客服。'),
)

// The page shows the refusals by itself.
endpoint(
  'POST /complaints_reports/save_complaints_reports',
  { for: 'user', most: 20, long: { feedback_content: limits.text, complaint_image: 1000 } },
  ({ staffId }, sent) => {
    // The type is looked up in the dictionary first, so whole() further down only converts a value
    // that is a known entry.
    if (!hasEntry('dict_tsyjb_complaint_type', sent.complaint_type)) refuse('请选择投诉类型', 400)
    const feedback_content = needed(sent.feedback_content, '请填写反馈内容', 400)
    const complaint_image = addressesOf(sent.complaint_image, limits.pictures, '', 400)
    if (!complaint_image.length) refuse('请上传图片', 400)
    complainAboutPlatform(staffId, { complaint_type: whole(sent.complaint_type), feedback_content, complaint_image })
    return null
  },
)

operator(
  'POST complaint/PHONE',
  'The platform answers a complaint of the user, what has waited longest first: {"reply": "…"}.',
  (sent) => {
    const user = needUser(sent.PHONE)
    // The condition becomes part of the SQL text, so only fixed strings from this function may be
    // passed; the staff id is bound as a parameter.
    const find = (which: string) =>
      db.one<{ id: string }>(`SELECT id FROM platform_complaints WHERE create_by = ? AND ${which}`, user.staffId)
    // The open complaint with the lowest id comes first. When none is open, the one with the
    // highest id is taken, though it has been answered: with 1 and 2 handled and 3 and 4 open, 3
    // is chosen; once all four are handled, 4 is.
    const complaint = find(`processing_status = ${open} ORDER BY id`) ?? find('true ORDER BY id DESC')
    answerComplaint(
      (complaint ?? refuse('This user has complained about nothing.')).id,
      needed(sent.reply, 'Give the "reply".'),
    )
  },
)
