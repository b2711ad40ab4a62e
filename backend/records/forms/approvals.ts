/*
 * Keeps the approval of form records as a state machine and drives it from user endpoints, table
 * rules and an operator command. A table joins through approvedBy, which registers its model and
 * starts a draft when a record is stored; looking up the model relies on that. To decide,
 * requestOf turns a status number into a named request, and approvals.ask runs the transition,
 * which logs the step, marks the record and moves the node. Who may decide is worked out from
 * roles when it is asked, so buttons, cards and reading rights follow the node at which the record
 * stands.
 */
import {
  applyStatus,
  approvalEnds,
  auditTypes,
  longestOpinion,
  type ApprovalApplication,
  type ApprovalLogEntry,
  type ListButton,
  type AuditType,
  type ApprovalEnd,
} from '../../../contract/forms/descriptions'
import { messageKinds } from '../../../contract/messages'
import type { ApplicationRecord } from '../../../contract/forms/tables'
import type { RoleId } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse, refuseUnknown } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { life } from '../../core/life'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import type { TableRules } from '../../core/tableRules'
import { notifyUser, sentence } from '../messages/notifications'
import { pathOf } from '../messages/pagePaths'
import { finishCards, lookAnew, standingCard } from '../messages/processingCards'
import { accountsOfPerson, isAmong, isSamePerson } from '../people/samePerson'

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
  // Whoever holds the role decides, also when somebody else leaves.
  `DROP INDEX approvals_of_approver;
  ALTER TABLE approvals DROP COLUMN approver_id;
  CREATE INDEX approvals_by_state ON approvals (code, state)`,
])

/**
 * Being returned and being revoked both lead back to 'draft', so the log, not the state, tells
 * such a record from one that was never submitted.
 */
type State = 'draft' | 'waiting' | 'passed' | 'voided'
interface Approval {
  id: string
  create_time: string
  code: string
  apply_user_id: string
  /**
   * Starts as the applicant and becomes the caller at each transition, because all of them end in
   * step.
   */
  last_user_id: string
  /**
   * Counts from 0 into the nodes of the model. Only 'pass on' raises it; the other transitions put
   * it back to 0, so a record submitted again begins at the first node.
   */
  node: number
  state: State
}

/** Who decides at one node: whoever holds the role, and nobody about their own record. */
export interface ApprovalNode {
  name: string
  role: RoleId
}
interface Model {
  table: string
  /** What people call such a record. */
  name: string
  /**
   * Their order is the order of deciding, and there has to be at least one. Waiting rows keep just
   * the index, so inserting, removing or reordering nodes changes who decides about them.
   */
  nodes: readonly ApprovalNode[]
  /** Where applicants change theirs, and approvers open one by its `id`. */
  page: 'user'
}
/**
 * Filled by approvedBy. The code of a stored approval has to be registered here, since modelOf
 * asserts that the lookup finds something.
 */
const models = new Map<string, Model>()
const modelOf = ({ code }: Pick<Approval, 'code'>) => models.get(code)!
export const nodeOf = (approval: Approval) => modelOf(approval).nodes[approval.node]!

/**
 * Compares persons, not accounts: a second account of the applicant cannot decide either, even if
 * it holds the role.
 */
const isApprover = (approval: Approval, { id, roles }: Caller) =>
  approval.state === 'waiting' && !isSamePerson(approval.apply_user_id, id) && roles.includes(nodeOf(approval).role)

/**
 * The other direction of isApprover: from an approval to the people who can decide at its node.
 * The inner joins leave out holders of the role without a staff row. The order matters, because
 * the operator command and the photo in approvalFor take the first one.
 */
const approversOf = (approval: Approval) =>
  db.all<{ id: string; name: string; photo: string }>(
    `SELECT users.id, realname AS name, photo FROM user_roles JOIN users ON users.id = user_id JOIN staff ON staff.id = staff_id
     WHERE role_id = ? AND NOT ${isAmong('user_id')} ORDER BY user_id -- reads all: only staff hold roles`,
    nodeOf(approval).role,
    JSON.stringify(accountsOfPerson(approval.apply_user_id)),
  )

/**
 * Used twice: log stores these words as the node name of steps that are no decision, and the
 * history adds them to entries as it is read. A new wording therefore changes the second for old
 * entries, but not the first.
 */
const actions: Record<AuditType, string> = {
  [auditTypes.submitted]: '提交申请',
  [auditTypes.returned]: '退回',
  [auditTypes.passed]: '通过',
  [auditTypes.revoked]: '撤回',
  [auditTypes.ended]: '作废',
  [auditTypes.underWay]: '审批中',
}

function log({ id, node, code }: Approval, user: string, audit_type: AuditType, sent: Record<string, unknown>) {
  // Passing and returning happen at a node and are logged under its name. Submitting, revoking and
  // voiding belong to no node and are logged under the action, such as '撤回'.
  const ownStep = audit_type !== auditTypes.passed && audit_type !== auditTypes.returned
  const node_name = ownStep ? actions[audit_type] : modelOf({ code }).nodes[node]!.name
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
const mark = (approval: Approval, is_end: ApprovalEnd) => db.update(modelOf(approval).table, approval.id, { is_end })

/**
 * Builds what a transition does; the columns to change are handed back to life. The log entry is
 * made from the approval as it was, so passing on from node 0 to node 1 is logged under the name
 * of node 0. The caller is asserted, so these transitions have to be asked for with one.
 */
const step =
  (auditType: AuditType, is_end: ApprovalEnd, goesTo: (approval: Approval) => number = () => 0) =>
  (approval: Approval, sent: Record<string, unknown>, caller?: Caller) => {
    log(approval, caller!.id, auditType, sent)
    mark(approval, is_end)
    return { last_user_id: caller!.id, node: goesTo(approval) }
  }

/**
 * giveBack opens the card with this kind and the approval's id, and submit finishes it by the same
 * pair.
 */
const returnedCard = 'returnedForm'

/** A record that nobody can decide about would wait for ever. */
function submit(approval: Approval, sent: Record<string, unknown>, caller?: Caller) {
  // Asks about the first node, because that is where step puts the record.
  const approvers = approversOf({ ...approval, node: 0 })
  // Refusing comes before the cards, the log and the mark are touched, so a refused submission has
  // none of these effects.
  if (!approvers.length) refuse('目前没有其他人员可以审批您的资料，已为您保存。请联系平台安排审批人员后再提交。')
  approvers.forEach(({ id }) => lookAnew(id))
  finishCards(approval.apply_user_id, returnedCard, approval.id)
  return step(auditTypes.submitted, underWay)(approval, sent, caller)
}

/** Whoever has applied has something to do again. */
function giveBack(approval: Approval, sent: Record<string, unknown>, caller?: Caller) {
  // An opinion of blanks counts as none, and the message then holds just the request to change the
  // record.
  const opinion = text(sent.auditOpinion).trim()
  notifyUser(approval.apply_user_id, {
    kind: messageKinds.user,
    title: '您提交的资料被退回',
    content: `${opinion ? `原因：${sentence(opinion)}` : ''}请修改后重新提交审批。`,
    door: ['去修改', modelOf(approval).page, {}],
    card: { kind: returnedCard, about: approval.id },
  })
  return step(auditTypes.returned, underWay)(approval, sent, caller)
}

/**
 * Serves the last node alone; passing an earlier one is 'pass on', which sends the applicant no
 * notification from here.
 */
function passAll(approval: Approval, sent: Record<string, unknown>, caller?: Caller) {
  notifyUser(approval.apply_user_id, {
    kind: messageKinds.user,
    title: `您的${modelOf(approval).name}已通过审批`,
    content: '资料已生效。',
  })
  return step(auditTypes.passed, passed)(approval, sent, caller)
}

/**
 * Has to stand above the table, whose step calls read these values while the module loads. The
 * functions further up read them only when they run.
 */
const { underWay, passed, voided } = approvalEnds
export const approvals = life(
  {
    table: 'approvals',
    column: 'state',
    who: {
      // Here the account itself counts, unlike for approvers: another account of the same person
      // can neither submit, revoke nor void.
      applicant: ({ apply_user_id }: Approval, me) => apply_user_id === me.id,
      approver: isApprover,
    },
  },
  [
    { from: ['draft', 'voided'], request: 'submit', who: 'applicant', to: 'waiting', does: submit },
    {
      from: 'waiting',
      request: 'pass on',
      who: 'approver',
      to: 'waiting',
      does: step(auditTypes.passed, underWay, ({ node }) => node + 1),
    },
    { from: 'waiting', request: 'pass', who: 'approver', to: 'passed', does: passAll },
    { from: 'waiting', request: 'return', who: 'approver', to: 'draft', does: giveBack },
    { from: 'waiting', request: 'revoke', who: 'applicant', to: 'draft', does: step(auditTypes.revoked, underWay) },
    { from: 'passed', request: 'void', who: 'applicant', to: 'voided', does: step(auditTypes.ended, voided) },
  ],
)

export const approvalOf = (id: unknown) => db.one<Approval>('SELECT * FROM approvals WHERE id = ?', text(id))

/** Whose record it is that waits for the caller. */
export function applicantFor(caller: Caller, id: string) {
  // Gives nothing once the record has moved on to a node at which the caller does not decide.
  const approval = approvalOf(id)
  return approval && isApprover(approval, caller) ? { id: approval.apply_user_id, staffId: '' } : undefined
}

const isVoidable = ({ code, id }: Approval) => {
  // The table name can stand in the SQL because it comes from the registered model, not from a
  // request.
  const record = db.one<{ create_time: string }>(`SELECT create_time FROM ${modelOf({ code }).table} WHERE id = ?`, id)
  // The first seven characters are year and month: '2024-05-31' against '2024-06-01' compares
  // '2024-05' with '2024-06' and fails after one day. A record that is gone fails too.
  return record?.create_time.slice(0, 7) === now().slice(0, 7)
}

/** What the applicant and the approvers ask for, by its number. Whose turn it is decides what passing means. */
export function requestOf(approval: Approval, status: number) {
  if (status === applyStatus.back) return 'return'
  if (status === applyStatus.revoke) return 'revoke'
  if (status === applyStatus.void) return isVoidable(approval) ? 'void' : refuse('只能作废当月提交的申请。')
  if (status !== applyStatus.pass) return refuseUnknown()
  // Submitting and agreeing arrive as the same number, and the state tells them apart. A passed
  // record also gets 'submit', for which the table has no way out of 'passed'.
  if (approval.state !== 'waiting') return 'submit'
  // With two nodes, node 0 gives 0 < 1 and so 'pass on', and node 1 gives 'pass'. A single node
  // gives 'pass' at once.
  return approval.node < modelOf(approval).nodes.length - 1 ? 'pass on' : 'pass'
}

/** Each step has buttons of its own: an old page decides nothing about the next one, nor writes its record back. */
function needOwnStep(approval: Approval, caller: Caller, sent: Record<string, unknown>) {
  const used = text(sent.spObjectNodeButtonConfigId)
  // If 'btn-agree-0' arrives when the record is at node 1, it matches neither 'btn-back-1' nor
  // 'btn-agree-1' and is refused. Applicants are left out, as their buttons carry no node.
  if (used && isApprover(approval, caller) && !decideButtons(approval).some(({ id }) => id === used))
    refuse('这一步已经处理过了，请返回查看最新进度。')
}

endpoint('GET /application/audit', { for: 'user', long: { auditOpinion: longestOpinion } }, (caller, sent) => {
  const approval = approvalOf(sent.id)
  if (!approval || approval.code !== sent.code) return refuse('没有找到需要审批的这条记录，请返回后重试。')
  // Has to come before the request is worked out, since requestOf reads the current node and would
  // take a late click as a decision about it.
  needOwnStep(approval, caller, sent)
  approvals.ask(caller, approval.id, requestOf(approval, whole(sent.dictApplyStatusId)), sent)
  return null
})

endpoint('GET /application/buActApplyAuditLog/findListByDataId', { for: 'user' }, (caller, sent) => {
  const approval = approvalOf(sent.dataId)
  // Others get an empty list instead of a refusal. That includes an approver whose node has been
  // passed, unless their role decides at the next one too.
  if (!approval || (approval.apply_user_id !== caller.id && !isApprover(approval, caller))) return []
  return db
    .all<Omit<ApprovalLogEntry, 'auditTypeStr'>>(
      `SELECT approval_log.id, node_name AS nodeName, realname AS userName, photo AS avatar, audit_type AS auditType,
         content, approval_log.create_time AS createTime
       FROM approval_log JOIN users ON users.id = user_id JOIN staff ON staff.id = staff_id
       WHERE approval_id = ? ORDER BY approval_log.id DESC`,
      approval.id,
    )
    .map((entry) => ({ ...entry, auditTypeStr: actions[entry.auditType] }))
})

const button = (buttonEvent: ListButton['buttonEvent'], showName: string): ListButton => ({
  id: `btn-${buttonEvent}`,
  buttonEvent,
  showName,
})
const writeButtons = [button('delete', '删除'), button('save', '保存草稿'), button('pass', '提交审批')]
const decideButtons = ({ node }: Approval) =>
  [button('back', '退回'), button('agree', '通过')].map((one) => ({ ...one, id: `${one.id}-${node}` }))

/** What a description says of the record's approval, and which buttons it offers to whom. */
export function approvalFor(
  caller: Caller,
  code: string,
  id: string,
): { listButtons?: ListButton[]; buActApply?: ApprovalApplication } {
  const approval = approvalOf(id)
  // A form that has not been stored yet has no approval, so whoever fills it in gets the buttons
  // for writing.
  if (!approval || approval.code !== code) return { listButtons: writeButtons }
  const decides = isApprover(approval, caller)
  if (approval.apply_user_id !== caller.id && !decides) return {}
  // Once passed, nobody is listed as deciding, and the photo falls back to an empty text.
  const approvers = approval.state === 'waiting' ? approversOf(approval) : []
  // Only the applicant gets this far with such a state, because isApprover demands 'waiting'.
  if (['draft', 'voided'].includes(approval.state)) return { listButtons: writeButtons }
  return {
    ...(decides && { listButtons: decideButtons(approval) }),
    buActApply: {
      applyUserId: approval.apply_user_id,
      lastOperationUserId: approval.last_user_id,
      currNodeUserIds: approvers.map(({ id }) => id).join(),
      currNodeUserName: approvers.map(({ name }) => name).join('、'),
      currNodeUserPhoto: approvers[0]?.photo ?? '',
      nodeName: nodeOf(approval).name,
    },
  }
}

/** The nodes of a record's way at which somebody decides. */
const nodesFor = ({ nodes }: Model, { roles }: Caller) =>
  nodes.flatMap(({ role }, node) => (roles.includes(role) ? [node] : []))

/**
 * Takes three parameters in this order: the code, the caller's accounts as JSON, and the node
 * indexes as JSON. Both queries that use it have to pass them so.
 */
const waitingFor = `code = ? AND state = 'waiting' AND NOT ${isAmong('apply_user_id')}
  AND node IN (SELECT value FROM json_each(?))`

/** Those that wait for somebody with the role, the oldest first. */
standingCard(
  'approvals',
  (caller) =>
    [...models].flatMap(([code, model]) => {
      const nodes = nodesFor(model, caller)
      if (!nodes.length) return []
      const waiting = db.all<{ id: string; node: number; name: string }>(
        `SELECT approvals.id, node, realname AS name FROM approvals JOIN users ON users.id = apply_user_id
       WHERE ${waitingFor} ORDER BY approvals.id`,
        code,
        JSON.stringify(accountsOfPerson(caller.id)),
        JSON.stringify(nodes),
      )
      // The node is part of what the card is about, so the same record gives a different card at
      // its next node.
      return waiting.map(({ id, node, name }) => ({
        about: `${id} ${node}`,
        title: `有${model.name}等您审批`,
        profile_picture: '/static/images/pages_mine/kf.png',
        task_content: `${name}提交的${model.name}等待${model.nodes[node]!.name}，请核对后通过，或写明原因退回。`,
        button_name: '去审批',
        button_path: pathOf([model.page, { id }]),
      }))
    }),
  () => 20,
)

/**
 * Sends the records of a table through an approval:
 *
 *     table('YGXX', { …, ...approvedBy('YGXX', { table: 'staff_forms', … }) })
 */
export function approvedBy(code: string, model: Model) {
  models.set(code, model)
  return {
    // Lets approvers read records that are not their own while these wait for them. Without a
    // fitting role the node list is '[]', which matches no row.
    alsoReads: (caller) => [
      `SELECT id FROM approvals WHERE ${waitingFor}`,
      code,
      JSON.stringify(accountsOfPerson(caller.id)),
      JSON.stringify(nodesFor(model, caller)),
    ],
    stored({ id }: ApplicationRecord, caller: Caller, sent: Record<string, unknown>) {
      const approval = approvalOf(id)
      if (approval) needOwnStep(approval, caller, sent)
      // An approver may correct the record while it waits at their node; anybody else needs it to
      // be a draft or voided.
      if (approval && !isApprover(approval, caller) && !['draft', 'voided'].includes(approval.state))
        refuse('这条记录正在审批或已经通过，不能修改。')
      if (approval) return
      const mine = { apply_user_id: caller.id, last_user_id: caller.id }
      // The node is left to its default of 0. Storing again never gets here, so a voided record
      // stays voided until it is submitted.
      db.insert('approvals', { id, create_time: now(), code, ...mine, state: 'draft' })
    },
    removed({ id }: ApplicationRecord) {
      // A record without an approval counts as an empty state and may go.
      if (['waiting', 'passed'].includes(approvalOf(id)?.state ?? '')) refuse('这条记录正在审批或已经通过，不能删除。')
      db.remove('approvals', id)
    },
  } satisfies Partial<TableRules>
}

operator(
  'POST approval/PHONE',
  'Decides on the staff form that a user has handed in: {"pass": true}, or {"pass": false, "opinion": "…"} to return it.',
  ({ PHONE, pass, opinion }) => {
    const approval = db.one<Approval>(
      `SELECT approvals.* FROM users JOIN approvals ON apply_user_id = users.id
       WHERE phone = ? AND approvals.state = 'waiting' ORDER BY approvals.id DESC LIMIT 1`,
      needed(PHONE, 'Whose application?'),
    )
    if (!approval) return refuse('No staff form of this user waits for approval.')
    // The decision is made in the name of the first person who could make it, and the log shows
    // that person.
    const [approver] = approversOf(approval)
    if (!approver) return refuse('Nobody else holds the role that decides.')
    const me: Caller = { id: approver.id, staffId: '', phone: '', roles: [nodeOf(approval).role] }
    // Only an explicit false returns the form; leaving out pass agrees to it. This decides one
    // node, so a form with two nodes needs two calls.
    const request = requestOf(approval, pass === false ? applyStatus.back : applyStatus.pass)
    const { state, node } = approvals.ask(me, approval.id, request, { auditOpinion: opinion })
    return { state, next: state === 'waiting' ? modelOf(approval).nodes[node]!.name : undefined }
  },
)
