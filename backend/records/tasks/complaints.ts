import { disputeKinds as kinds, type TaskComplaintForm } from '../../../contract/tasks/complaints'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { owned } from '../../core/owned'
import { text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { takes } from './takeLife'
import { findTake, withdrawn, type Take } from './takes'
import { findTask } from './tasks'

/** What talents and merchants complain about to the platform. While it looks into a complaint, the take waits. */
schema('complaints', [
  `CREATE TABLE complaints (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    complaint_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    task_id TEXT NOT NULL REFERENCES tasks (id) ON DELETE CASCADE,
    take_id TEXT REFERENCES takes (id) ON DELETE SET NULL,
    reason_for_complaint TEXT,
    explain TEXT NOT NULL,
    picture TEXT NOT NULL,
    type INTEGER NOT NULL,
    delivery_type INTEGER NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE UNIQUE INDEX one_complaint ON complaints (user_id, task_id, complaint_id, delivery_type)`,
])

const bySide = { talent: 0, merchant: 1 }

/** The reasons that each side can name, under the `type` that asks for them. */
const reasons: Record<string, string[]> = {
  '-1': ['要求缴纳押金', '私下交易', '索要个人信息', '虚假工作', '内容违法违规', '其他'],
  '-2': ['未按约定结算', '恶意退回反馈', '工作要求与描述不符', '态度恶劣', '其他'],
  '-3': ['抄袭或非首发', '反馈内容不实', '发布后删除', '态度恶劣', '其他'],
}

endpoint('POST /customer/service/complaint/type', { for: 'user' }, (_, sent) =>
  (reasons[text(sent.type)] ?? []).map((name) => ({ value: name, name })),
)

const mostPictures = 6
const longest = 500

const complaints = owned<{ id: string }>('complaints', 'user_id')

const filed = (caller: Caller, taskId: unknown, about: string, kind: number) =>
  complaints
    .of(caller)
    .all("SELECT id FROM mine WHERE task_id = ? AND ? IN ('', complaint_id) AND delivery_type = ?", text(taskId), about, kind)
    .length > 0

endpoint('GET /complaints/getRepetitionData', { for: 'user' }, (caller, sent) =>
  !filed(caller, sent.task_id, '', whole(sent.delivery_type)),
)

/** The work that the complaint is about; a talent can also report a task that they haven't taken. */
const takeBetween = (taskId: string, talentId: string) =>
  db.one<Take>(
    `SELECT * FROM takes WHERE task_id = ? AND user_id = ? AND status <> ${withdrawn} ORDER BY id DESC LIMIT 1`,
    taskId,
    talentId,
  )

export function complain(caller: Caller, sent: { readonly [Field in keyof TaskComplaintForm]?: unknown }): TaskComplaintForm {
  const task = findTask(text(sent.task_id)) ?? refuse('这项工作不存在。')
  const isMerchant = task.merchant_id === caller.id
  const about = isMerchant ? text(sent.complaint_id) : task.merchant_id
  const kind = whole(sent.delivery_type)
  if (kind !== kinds.complaint && (kind !== kinds.report || isMerchant)) refuse('没有这种投诉。')
  const take = takeBetween(task.id, isMerchant ? about : caller.id)
  if (kind === kinds.complaint && !take) refuse('只有参与该工作的双方可以投诉。')
  if (filed(caller, task.id, about, kind)) refuse(kind === kinds.report ? '您已经举报过了' : '您已经投诉过了')
  const [explain, pictures] = [text(sent.explain), text(sent.picture).split(',').filter(Boolean)]
  if (!explain) refuse('补充说明不能为空！')
  if (explain.length > longest) refuse(`补充说明最多${longest}个字。`)
  if (pictures.length > mostPictures) refuse(`图片最多${mostPictures}张。`)
  const complaint = {
    id: newId(),
    user_id: caller.id,
    complaint_id: about,
    task_id: task.id,
    reason_for_complaint: text(sent.reason_for_complaint) || null,
    explain,
    picture: pictures.join(),
    type: isMerchant ? bySide.merchant : bySide.talent,
    delivery_type: kind,
    create_time: now(),
  }
  db.insert('complaints', { ...complaint, take_id: take?.id ?? null })
  if (kind === kinds.complaint) startDispute(take!)
  return complaint
}

endpoint('POST /complaints/saveComplaint', { for: 'user', long: { explain: longest, picture: 3000 } }, complain)

/** Its time and its pay stand still. Both sides may complain; the take waits for the end of both. */
function startDispute({ id }: Take) {
  if (findTake(id)?.former_status === null) takes.pass(id, 'complain')
}

/** Whoever settles the dispute calls it: the take goes on where it was. */
export const endDispute = (takeId: string) => takes.pass(takeId, 'end complaint')

operator('POST end-complaint', 'Settles the complaint about a take, which goes on where it was: {"take": "its id"}.', (sent) => {
  const { id, status } = endDispute(text(sent.take))
  return { take: id, status }
})

/** Customer service has no queue that a work order could be passed on to yet; it is filed already. */
endpoint('GET /customer/service/uin/id/add', { for: 'user' }, () => null)
