import {
  applyStatus,
  approvalEnds,
  auditTypes,
  type ApprovalApplication,
  type ApprovalLogEntry,
  type ListButton,
} from '../../../contract/forms/descriptions'
import { messageKinds } from '../../../contract/messages'
import type { ApplicationRecord } from '../../../contract/forms/tables'
import type { RoleId } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { life } from '../../core/life'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import type { TableRules } from '../../core/tableRules'
import { notifyUser, sentence } from '../messages/notifications'

/** The way of a record through the hands that have to agree to it. Its id is the record's own. */
schema('approvals', [
  `CREATE TABLE approvals (
    id TEXT PRIMARY KEY,
    create_time TEXT NOT NULL,
    code TEXT NOT NULL,
    apply_user_id TEXT NOT NULL,
    last_user_id TEXT NOT NULL,
    approver_id TEXT,
    node INTEGER NOT NULL DEFAULT 0,
    state TEXT NOT NULL
  ) STRICT;
  CREATE INDEX approvals_of_approver ON approvals (approver_id, state);
  CREATE INDEX approvals_of_applicant ON approvals (apply_user_id, code);
  CREATE TABLE approval_log (
    id TEXT PRIMARY KEY,
    approval_id TEXT NOT NULL REFERENCES approvals (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL,
    node_name TEXT NOT NULL,
    user_id TEXT NOT NULL,
    audit_type INTEGER NOT NULL,
    content TEXT NOT NULL
  ) STRICT;
  CREATE INDEX log_of_approval ON approval_log (approval_id, id)`,
])

type State = 'draft' | 'waiting' | 'passed' | 'voided'
interface Approval {
  id: string
  create_time: string
  code: string
  apply_user_id: string
  last_user_id: string
  approver_id: string | null
  node: number
  state: State
}

/** Who decides at one node: whoever holds the role. */
export interface ApprovalNode {
  name: string
  role: RoleId
}
const models = new Map<string, { table: string; nodes: readonly ApprovalNode[]; page: string }>()
const modelOf = ({ code }: Pick<Approval, 'code'>) => models.get(code)!

/** Where there is somebody else, nobody decides about their own record. */
const approverAt = (nodes: readonly ApprovalNode[], node: number, applicant: string) =>
  db.one<{ user_id: string }>(
    'SELECT user_id FROM user_roles WHERE role_id = ? ORDER BY user_id = ?, user_id LIMIT 1 -- reads all: only staff hold roles',
    nodes[node]!.role,
    applicant,
  )?.user_id ?? null

const actions: Record<number, string> = {
  [auditTypes.submitted]: '提交申请',
  [auditTypes.returned]: '退回',
  [auditTypes.passed]: '通过',
  [auditTypes.revoked]: '撤回',
  [auditTypes.ended]: '作废',
}

function log({ id, node, code }: Approval, user: string, audit_type: number, sent: Record<string, unknown>) {
  const ownStep = audit_type !== auditTypes.passed && audit_type !== auditTypes.returned
  const node_name = ownStep ? actions[audit_type]! : modelOf({ code }).nodes[node]!.name
  const content = text(sent.auditOpinion)
  db.insert('approval_log', {
    id: newId(),
    approval_id: id,
    create_time: now(),
    node_name,
    user_id: user,
    audit_type,
    content,
  })
}

/** The record itself shows whether its approval has ended. */
const mark = (approval: Approval, is_end: number) => db.update(modelOf(approval).table, approval.id, { is_end })

const step =
  (auditType: number, is_end: number, goesTo: (approval: Approval) => number | null = () => null) =>
  (approval: Approval, sent: Record<string, unknown>, caller?: Caller) => {
    log(approval, caller!.id, auditType, sent)
    mark(approval, is_end)
    const node = goesTo(approval)
    const approver_id = node === null ? null : approverAt(modelOf(approval).nodes, node, approval.apply_user_id)
    return { last_user_id: caller!.id, node: node ?? 0, approver_id }
  }

/** Whoever has applied has something to do again. */
function giveBack(approval: Approval, sent: Record<string, unknown>, caller?: Caller) {
  const opinion = text(sent.auditOpinion).trim()
  notifyUser(approval.apply_user_id, {
    kind: messageKinds.user,
    title: '您提交的资料被退回',
    content: `${opinion ? `原因：${sentence(opinion)}` : ''}请修改后重新提交审批。`,
    card: { button_name: '去修改', button_path: modelOf(approval).page },
  })
  return step(auditTypes.returned, underWay)(approval, sent, caller)
}

const { underWay, passed, voided } = approvalEnds
const approvals = life(
  {
    table: 'approvals',
    column: 'state',
    who: {
      applicant: ({ apply_user_id }: Approval, me) => apply_user_id === me.id,
      approver: ({ approver_id }: Approval, me) => approver_id === me.id,
    },
  },
  [
    {
      from: ['draft', 'voided'],
      request: 'submit',
      who: 'applicant',
      to: 'waiting',
      does: step(auditTypes.submitted, underWay, () => 0),
    },
    {
      from: 'waiting',
      request: 'pass on',
      who: 'approver',
      to: 'waiting',
      does: step(auditTypes.passed, underWay, ({ node }) => node + 1),
    },
    { from: 'waiting', request: 'pass', who: 'approver', to: 'passed', does: step(auditTypes.passed, passed) },
    { from: 'waiting', request: 'return', who: 'approver', to: 'draft', does: giveBack },
    { from: 'waiting', request: 'revoke', who: 'applicant', to: 'draft', does: step(auditTypes.revoked, underWay) },
    { from: 'passed', request: 'void', who: 'applicant', to: 'voided', does: step(auditTypes.ended, voided) },
  ],
)

const approvalOf = (id: unknown) => db.one<Approval>('SELECT * FROM approvals WHERE id = ?', text(id))

const isVoidable = ({ code, id }: Approval) => {
  const record = db.one<{ create_time: string }>(`SELECT create_time FROM ${modelOf({ code }).table} WHERE id = ?`, id)
  return record?.create_time.slice(0, 7) === now().slice(0, 7)
}

/** What the applicant and the approvers ask for, by its number. Whose turn it is decides what passing means. */
function requestOf(approval: Approval, status: number) {
  if (status === applyStatus.back) return 'return'
  if (status === applyStatus.revoke) return 'revoke'
  if (status === applyStatus.void) return isVoidable(approval) ? 'void' : refuse('只能作废当月提交的申请。')
  if (status !== applyStatus.pass) return refuse('不支持这种审批操作。')
  if (approval.state !== 'waiting') return 'submit'
  return approval.node < modelOf(approval).nodes.length - 1 ? 'pass on' : 'pass'
}

endpoint('GET /application/audit', { for: 'user', long: { auditOpinion: 500 } }, (caller, sent) => {
  const approval = approvalOf(sent.id)
  if (!approval || approval.code !== sent.code) return refuse('这条记录不存在，或不需要审批。')
  approvals.ask(caller, approval.id, requestOf(approval, whole(sent.dictApplyStatusId)), sent)
  return null
})

const person = (id: string | null) =>
  db.one<{ name: string; photo: string }>(
    'SELECT realname AS name, photo FROM users JOIN staff ON staff.id = staff_id WHERE users.id = ?',
    id,
  ) ?? { name: '', photo: '' }

endpoint('GET /application/buActApplyAuditLog/findListByDataId', { for: 'user' }, (caller, sent) => {
  const approval = approvalOf(sent.dataId)
  if (!approval || ![approval.apply_user_id, approval.approver_id].includes(caller.id)) return []
  return db
    .all<Omit<ApprovalLogEntry, 'auditTypeStr'>>(
      `SELECT approval_log.id, node_name AS nodeName, realname AS userName, photo AS avatar, audit_type AS auditType,
         content, approval_log.create_time AS createTime
       FROM approval_log JOIN users ON users.id = user_id JOIN staff ON staff.id = staff_id
       WHERE approval_id = ? ORDER BY approval_log.id DESC`,
      approval.id,
    )
    .map((entry) => ({ ...entry, auditTypeStr: actions[entry.auditType] ?? '' }))
})

const button = (buttonEvent: ListButton['buttonEvent'], showName: string): ListButton => ({
  id: `btn-${buttonEvent}`,
  buttonEvent,
  showName,
})
const offers = {
  write: [button('delete', '删除'), button('save', '保存草稿'), button('pass', '提交审批')],
  decide: [button('back', '退回'), button('agree', '通过')],
}

/** What a description says of the record's approval, and which buttons it offers to whom. */
export function approvalFor(
  caller: Caller,
  code: string,
  id: string,
): { listButtons?: ListButton[]; buActApply?: ApprovalApplication } {
  const approval = approvalOf(id)
  if (!approval || approval.code !== code) return { listButtons: offers.write }
  const isApplicant = approval.apply_user_id === caller.id
  const isApprover = approval.approver_id === caller.id
  if (!isApplicant && !isApprover) return {}
  const { name, photo } = person(approval.approver_id)
  if (['draft', 'voided'].includes(approval.state)) return { listButtons: offers.write }
  return {
    ...(isApprover && { listButtons: offers.decide }),
    buActApply: {
      applyUserId: approval.apply_user_id,
      lastOperationUserId: approval.last_user_id,
      currNodeUserIds: approval.approver_id ?? '',
      currNodeUserName: name,
      currNodeUserPhoto: photo,
      nodeName: modelOf(approval).nodes[approval.node]!.name,
    },
  }
}

/** Sends the records of a table through an approval: `table('YGXX', { …, ...approvedBy('YGXX', 'staff_forms', nodes, page) })`. `page` leads applicants back. */
export function approvedBy(code: string, table: string, nodes: readonly ApprovalNode[], page: string) {
  models.set(code, { table, nodes, page })
  return {
    alsoReads: ({ id }) => ["SELECT id FROM approvals WHERE approver_id = ? AND state = 'waiting'", id],
    stored({ id }: ApplicationRecord, caller: Caller) {
      const approval = approvalOf(id)
      const isApprover = approval?.state === 'waiting' && approval.approver_id === caller.id
      if (approval && !isApprover && !['draft', 'voided'].includes(approval.state))
        refuse('这条记录正在审批或已经通过，不能修改。')
      if (approval) return
      const mine = { apply_user_id: caller.id, last_user_id: caller.id }
      db.insert('approvals', { id, create_time: now(), code, ...mine, state: 'draft' })
    },
    removed({ id }: ApplicationRecord) {
      if (['waiting', 'passed'].includes(approvalOf(id)?.state ?? '')) refuse('这条记录正在审批或已经通过，不能删除。')
      db.remove('approvals', id)
    },
  } satisfies Partial<TableRules>
}

operator(
  'POST approval/PHONE',
  'Decides on what a user has applied for: {"pass": true}, or {"pass": false, "opinion": "…"} to return it.',
  ({ PHONE, pass, opinion }) => {
    const approval = db.one<Approval>(
      `SELECT approvals.* FROM users JOIN approvals ON apply_user_id = users.id
       WHERE phone = ? AND approvals.state = 'waiting' ORDER BY approvals.id DESC LIMIT 1`,
      needed(PHONE, 'Whose application?'),
    )
    if (!approval) return refuse('Nothing of this user waits for approval.')
    const approver = { id: approval.approver_id ?? '', staffId: '', phone: '', roles: [] }
    const request = requestOf(approval, pass === false ? applyStatus.back : applyStatus.pass)
    const { state, node } = approvals.ask(approver, approval.id, request, { auditOpinion: opinion })
    return { state, next: state === 'waiting' ? modelOf(approval).nodes[node]!.name : undefined }
  },
)
