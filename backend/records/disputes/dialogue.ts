import { disputeKinds as kinds, disputeLimits } from '../../../contract/disputes/complaints'
import { mostProofs, type ComplaintFormDialogue } from '../../../contract/disputes/workOrders'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { checkRate, endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { allOf, page, text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { addressesOf } from '../files/addresses'
import { whenDone } from '../messages/processingCards'
import { answerButton, staffCardKind, tell, tellBoth, tellStaff } from './notices'
import { findOrder, followUpOf, handles, isReported, orderFor, type StoredOrder } from './workOrders'

/** What staff write to each other and to the two sides of a complaint, or to whoever appeals, and their answers. */
schema('dispute dialogue', [
  `CREATE TABLE dispute_dialogue (
    id TEXT PRIMARY KEY,
    task_complaint_form_id TEXT NOT NULL REFERENCES complaints (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    type INTEGER NOT NULL,
    content TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX dialogue_of_order ON dispute_dialogue (task_complaint_form_id)`,
  "ALTER TABLE dispute_dialogue ADD COLUMN picture TEXT NOT NULL DEFAULT ''",
])
limited('dispute_dialogue', {
  of: ['task_complaint_form_id', 'user_id'],
  most: 200,
  within: '1d',
  full: '今天回复的次数已用完，请明天再试。',
})

const speakers = { staff: 0, side: 1 }
const longest = disputeLimits.content

type Said = Pick<ComplaintFormDialogue, 'content' | 'picture'>

/**
 * Senior staff go on with the conversation of the complaint, where both sides read and answer. Whoever has appealed knows
 * the report only, and finds there what is said about the appeal.
 */
function conversationOf(order: StoredOrder, me: Caller) {
  if (order.delivery_type === kinds.seniorComplaint) return findOrder(order.parent_id!)!
  return (isReported(order, me) && followUpOf(order)) || order
}

/** Whoever hears nothing from the server sends it again. */
function isLastWord(order: StoredOrder, { id }: Caller, { content, picture }: Said) {
  const last = db.one<Said & { user_id: string }>(
    'SELECT user_id, content, picture FROM dispute_dialogue WHERE task_complaint_form_id = ? ORDER BY id DESC LIMIT 1',
    order.id,
  )
  return last?.user_id === id && last.content === content && last.picture === picture
}

/** The agent whose complaint it is, and whoever of the staff has spoken last. Appeals are for others than that agent. */
const staffIn = ({ id, customer_service_id, delivery_type }: StoredOrder) =>
  db.all<{ user_id: string }>(
    `SELECT user_id FROM agents WHERE id = ?
     UNION SELECT * FROM (SELECT user_id FROM dispute_dialogue
       WHERE task_complaint_form_id = ? AND type = ${speakers.staff} ORDER BY id DESC LIMIT 1)`,
    delivery_type === kinds.appeal ? null : customer_service_id,
    id,
  )

/** Somebody of the staff has answered or decided, or it lies with others. */
whenDone(staffCardKind, ({ about }, { id }) => {
  const order = findOrder(about)
  const last = db.one<{ type: number }>(
    'SELECT type FROM dispute_dialogue WHERE task_complaint_form_id = ? ORDER BY id DESC LIMIT 1',
    about,
  )
  return (
    !order || !!order.end_time || last?.type === speakers.staff || !staffIn(order).some((one) => one.user_id === id)
  )
})

/** Everybody else whom it concerns hears what was written. */
function passOnWords(order: StoredOrder, { id }: Caller, isStaff: boolean, content: string) {
  if (order.delivery_type === kinds.appeal) {
    if (!isStaff) return staffIn(order).forEach(({ user_id }) => tellStaff(order, user_id, content))
    const report = findOrder(order.parent_id!)!
    const { complaint_id: appellant } = report
    tell(report, appellant, '客服回复了申诉', `的申诉有新的客服回复：${content}`, answerButton(report, appellant))
  }
  if (order.delivery_type !== kinds.complaint) return
  if (isStaff) return tellBoth(order, '客服回复了投诉', `的投诉有新的客服回复：${content}`, true)
  const other = id === order.user_id ? order.complaint_id : order.user_id
  tell(order, other, '对方回复了投诉', `的投诉收到对方回复：${content}`, answerButton(order, other))
  staffIn(order).forEach(({ user_id }) => tellStaff(order, user_id, content))
}

/** Who speaks is for the token to say. About reports only staff write. */
export function say(caller: Caller, id: unknown, words: unknown, proofs?: unknown) {
  const picture = addressesOf(proofs, mostProofs).join()
  const content = text(words).trim() || (picture ? '请查看图片。' : refuse('请输入您要反馈的内容。'))
  const order = conversationOf(orderFor(caller, id), caller)
  const isStaff = handles(order, caller)
  if (!isStaff && order.delivery_type === kinds.report) refuse('举报由客服核实处理，无需回复。')
  if (order.end_time) refuse('该工单已处理完成，不能再回复。')
  if (content.length > longest) refuse(`回复最多${longest}个字。`)
  if (isLastWord(order, caller, { content, picture })) return
  // Each word is told to the other side and to staff.
  if (!isStaff) checkRate('dialogue', 10, caller.id)
  const type = isStaff ? speakers.staff : speakers.side
  db.insert('dispute_dialogue', {
    id: newId(),
    task_complaint_form_id: order.id,
    user_id: caller.id,
    type,
    content,
    picture,
    create_time: now(),
  })
  passOnWords(order, caller, isStaff, content)
}

endpoint(
  'POST /complaints/saveComplaintFormDialogue',
  { for: 'user', long: { content: longest, picture: 3000 } },
  (caller, sent) => {
    say(caller, sent.task_complaint_form_id, sent.content, sent.picture)
    return true
  },
)

/** Senior staff once wrote under their own work order. */
const entries = `SELECT said.id, task_complaint_form_id, said.type, content, said.picture, 0 AS dialog_type, said.create_time,
    said.type = ${speakers.side} AND (said.user_id = complaints.user_id) = (complaints.type = 1) AS by_merchant
  FROM dispute_dialogue AS said JOIN complaints ON complaints.id = task_complaint_form_id
  WHERE task_complaint_form_id IN (?, ?) ORDER BY said.id`

endpoint('GET /complaints/complaintFormDialoguePage', { for: 'user' }, (caller, sent) => {
  const order = orderFor(caller, sent.task_complaint_form_id)
  return page<ComplaintFormDialogue>(allOf(sent), entries, order.id, conversationOf(order, caller).id)
})

export const repliesTo = (orderId: string) =>
  db
    .all<ComplaintFormDialogue>(entries, orderId, orderId)
    .map(({ type, by_merchant, content, picture }) => ({ type, by_merchant, content, picture }))
