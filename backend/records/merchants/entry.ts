/*
 * Takes a merchant's papers from the first save through the audit to later changes. Both kinds of
 * form end in `save`, which checks the papers, then inserts a new row or asks `entries` for a
 * change of state; staff decisions go through `entries` too. The row holds the papers as last sent
 * beside a shown name and picture, which are what others see. A shown name of null means that the
 * merchant was never approved, and much of the code turns on that. The version rises with each
 * saved change, so a decision applies to the papers the auditor has read.
 */
import {
  entryFields,
  entryLimits,
  entryStates as states,
  feeOfRefused,
  statesToAudit,
  type MerchantEntry,
} from '../../../contract/merchants'
import { roles } from '../../../contract/people/roles'
import { messageKinds } from '../../../contract/messages'
import { longestReason, reasonLimits } from '../../../contract/reasons'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { life } from '../../core/life'
import { text, whole } from '../../core/read'
import { needVersion } from '../../core/sameVersion'
import { fingerprint, seal, unseal } from '../../core/secrets'
import { notifyUser, sentence, type Notice } from '../messages/notifications'
import { whenDone } from '../messages/processingCards'
import { addressesOf, needOwnFiles } from '../files/addresses'
import { mayAudit, needAuditor, served, wasServed } from '../people/service'
import { ownOf, recognise } from '../people/samePerson'
import { grantRole } from '../people/users'
import { table } from '../forms/tables'
import { entryProblem } from './entryProblem'
import { paperPictures, removeReplaced } from './papers'
import { isToAudit, merchantRecord, merchantRow, type MerchantRow } from './merchants'
import { checkIdNumber, needFreeIdNumber, needProvenContact } from './proofs'

type Sent = Record<string, unknown>

/** What of a request belongs to an entry. What isn't sent stays as it was, and everything else is not the applicant's. */
function entryIn(sent: Sent, known?: MerchantRow): MerchantEntry {
  // The stored number is sealed, so it is opened here to go through the same checks as a typed
  // one.
  const before: Partial<MerchantEntry> = known ? { ...known, id_number: unseal(known.id_number) } : {}
  // A field sent empty replaces the stored value; a field left out keeps it.
  const fields = entryFields.map((field) => [field, text(field in sent ? sent[field] : before[field]).trim()])
  const entry = Object.fromEntries(fields) as unknown as MerchantEntry
  entry.entry_type = whole(entry.entry_type) ? 1 : 0
  // The check character may be typed as x or X. One spelling gives one fingerprint, so the same
  // number is recognised either way.
  entry.id_number = entry.id_number.toUpperCase()
  // The name under which others see the merchant is never typed.
  entry.merchant_nickname = entry.entry_type ? entry.company_name : entry.name
  return entry
}

/**
 * The plain identity number doesn't reach the table. The sealed form can be read back, and the
 * fingerprint lets two entries be compared without opening either.
 */
const stored = ({ id_number, ...entry }: MerchantEntry) => ({
  ...entry,
  id_number: seal(id_number),
  id_number_print: fingerprint(id_number),
})

/**
 * Raising the version makes a decision on the earlier papers fail: an auditor who read version 4
 * is refused once the row stands at 5. The old remark goes, since it was about papers now
 * replaced.
 */
const change = (merchant: MerchantRow, sent: Sent) => ({
  ...stored(entryIn(sent, merchant)),
  version: merchant.version + 1,
  remark: '',
})

function approve(merchant: MerchantRow, _sent: Sent, caller?: Caller) {
  // Somebody else may have been approved with this number since the entry was saved. It is checked
  // before the role is granted or anything is recorded.
  needFreeIdNumber(merchant, unseal(merchant.id_number))
  // Records who decided, which is what later lets this auditor read the papers again.
  served(caller!, roles.entryAudit, merchant.id, merchant.id)
  grantRole(merchant.id, roles.merchant)
  // The approved fingerprint is kept apart from that of the papers, so a merchant who sends a
  // change holds on to the approved number until the change is approved as well.
  const { id_number_print: approved_number_print, entry_type: shown_entry_type } = merchant
  db.update('merchants', merchant.id, { approved_number_print, shown_entry_type })
  recognise(merchant.id)
  const profile_picture = '/static/images/pages_task/grRuzhu.png'
  // The row was read before the decision, so null here still tells a first approval from an
  // approved change.
  if (merchant.shown_name === null)
    tell(merchant, {
      title: '商家入驻审核已通过',
      content: '您的商家入驻申请已经通过，现在可以发布工作了。',
      door: ['去发布工作', 'missionCenterHome'],
      card: { kind: 'approvedEntry', profile_picture },
    })
  else
    tell(merchant, {
      title: '商家资料修改已通过',
      content: '您修改的商家资料已经通过审核，现已生效。',
      card: { kind: 'approvedChange', profile_picture },
    })
  // Approval is the moment when the name and picture of the papers become those that others see.
  const { merchant_nickname: shown_name, avatar_url: shown_avatar_url } = merchant
  return { tmp_state: '', remark: '', shown_name, shown_avatar_url }
}

/** Whichever way they have gone there. */
whenDone(
  'approvedEntry',
  ({ task_start_time }, { id }) =>
    !!db.one('SELECT 1 FROM tasks WHERE merchant_id = ? AND create_time >= ?', id, task_start_time),
)

/** Why an entry or a change was refused, and what comes next. Whoever has paid for an entry asks what becomes of it. */
export function refusalOf({ remark, payment_time, shown_name }: MerchantRow) {
  // A merchant who was approved before is only having a change refused, so nothing is said about
  // the fee.
  const fee = payment_time && shown_name === null ? feeOfRefused : ''
  // For the remark 头像面模糊 the text begins 原因：头像面模糊。 and goes on with the advice to send the papers
  // again.
  return `原因：${sentence(remark)}修改后可以重新提交。${fee}`
}

function reject(merchant: MerchantRow, sent: Sent, caller?: Caller) {
  const remark = text(sent.remark)
  if (!remark.trim()) refuse('您还未填写审核不通过的原因')
  if (remark.length > longestReason) refuse(`原因最多${longestReason}个字。`)
  served(caller!, roles.entryAudit, merchant.id, merchant.id)
  // The row still carries the earlier remark, so the new one is laid over it before the message is
  // written.
  tell(merchant, {
    title: '商家入驻审核未通过',
    content: refusalOf({ ...merchant, remark }),
    // It goes by the entry as it stands when the message is read.
    button: ['重新提交', 'settledMerchant', { status: 0, completeIndex: 1 }],
    card: false,
  })
  return { remark }
}

const tell = ({ id }: MerchantRow, notice: Omit<Notice, 'kind'>) =>
  notifyUser(id, { kind: messageKinds.user, ...notice })

/** Once approved, whoever is rejected is asked again whether their change may be shown, not whether they are a merchant. */
const sendAgain = (merchant: MerchantRow, sent: Sent) => ({
  ...change(merchant, sent),
  ...(merchant.shown_name !== null && { state: states.changed }),
})

/** An application, from the first save to the audit of every later change. */
export const entries = life(
  {
    table: 'merchants',
    column: 'state',
    who: {
      owner: (merchant: MerchantRow, { id }) => merchant.id === id,
      auditor({ id, id_number_print }, caller) {
        // Staff can't decide about themselves: neither the entry under their own id nor one whose
        // fingerprint is among their own, as when they apply from another account.
        const own = ownOf(caller.id)
        return caller.roles.includes(roles.entryAudit) && !own.includes(id) && !own.includes(id_number_print ?? '')
      },
    },
  },
  [
    { from: states.applied, request: 'save', who: 'owner', to: states.applied, does: change },
    { from: states.rejected, request: 'save', who: 'owner', to: states.applied, does: sendAgain },
    {
      from: states.approved,
      request: 'save',
      who: 'owner',
      to: states.changed,
      does: (merchant, sent) => ({ ...change(merchant, sent), tmp_state: '1' }),
    },
    { from: statesToAudit, request: 'approve', who: 'auditor', to: states.approved, does: approve },
    { from: statesToAudit, request: 'reject', who: 'auditor', to: states.rejected, does: reject },
  ],
)

interface Way {
  /** Whether a first entry costs a fee. */
  fee: boolean
  /** Of a refusal. */
  code?: number
}

/**
 * The row is read before anything is written, because its old pictures are needed twice: to judge
 * the ones sent and to remove those replaced.
 */
function save(caller: Caller, sent: Sent, { fee, code }: Way) {
  const known = merchantRow(caller.id)
  const entry = entryIn(sent, known)
  const problem = entryProblem(entry)
  if (problem) refuse(problem, code)
  for (const picture of [...paperPictures, 'avatar_url'] as const) needOwnFiles(entry[picture], known?.[picture], code)
  // Tries at identity numbers are limited by the day. Coming after the other checks, this spends
  // none on a form that is incomplete.
  checkIdNumber(caller, entry.id_number, code)
  // An existing row gets the raw request, which `change` filters again through `entryIn`. The fee
  // is set at the insert alone, so a later save neither adds nor cancels it.
  if (known) entries.ask(caller, caller.id, 'save', sent)
  else db.insert('merchants', { id: caller.id, create_time: now(), is_fee_due: fee, ...stored(entry) })
  // Old pictures go only after the new entry has been accepted; a refusal further up leaves them
  // in place.
  if (known) removeReplaced(caller.id, known, entry)
  return merchantRecord(caller.id)
}

endpoint('POST /task/merchant/info/saveOrUpdate', { for: 'user', long: entryLimits }, (caller, sent) => {
  const entry = entryIn(sent, merchantRow(caller.id))
  // A company is reached through its contact, so that phone must be proven instead. Since stored
  // values fill the gaps, a request that leaves the phone out is checked against the one on
  // record.
  needProvenContact(caller, entry.entry_type ? entry.linkman_phone : entry.contact_number, 400)
  return save(caller, sent, { fee: true, code: 400 })
})
/** The forms on one page cost nothing. */
export const applyAsMerchant = (caller: Caller, sent: Sent) => save(caller, sent, { fee: false })
// Adding and editing are the same act: whether a row exists decides between them, not the address
// that was called.
endpoint('POST /task/merchant/info/add', { for: 'user', long: entryLimits }, applyAsMerchant)
endpoint('POST /task/merchant/info/edit', { for: 'user', long: entryLimits }, applyAsMerchant)

const own = (caller: Caller) => merchantRow(caller.id) ?? refuse('您还没有申请入驻。')

/** Both show at once, whatever the audit of the papers is at. */
endpoint('POST /task/merchant/info/edit/avatar', { for: 'user' }, (caller, sent) => {
  const { id, shown_name, avatar_url: stored } = own(caller)
  // An empty list of addresses gives an empty string, which takes the picture away.
  const [avatar_url = ''] = addressesOf(sent.avatar_url, 1, stored, 400)
  // Written directly, without a new state or version, so an audit in progress isn't disturbed. The
  // shown picture follows only for somebody approved before; until then approval sets it.
  db.update('merchants', id, { avatar_url, ...(shown_name !== null && { shown_avatar_url: avatar_url }) })
  return null
})
endpoint('POST /task/merchant/edit/brief/introduction', { for: 'user', long: entryLimits }, (caller, sent) => {
  const brief_introduction = text(sent.brief_introduction)
  if (brief_introduction.length > entryLimits.brief_introduction)
    refuse(`简介最多${entryLimits.brief_introduction}个字。`)
  db.update('merchants', own(caller).id, { brief_introduction })
  return null
})

/** Staff read the papers of those who wait for them, and of those about whom they have decided themselves. */
const mayRead = (caller: Caller, id: string) =>
  caller.roles.includes(roles.entryAudit) &&
  !!db.one(
    `SELECT 1 FROM merchants WHERE id = ? AND (? AND ${isToAudit} OR ${wasServed('merchants.id', roles.entryAudit)})`,
    id,
    mayAudit(caller, roles.entryAudit, id, merchantRow(id)?.id_number_print),
    caller.id,
  )

endpoint('GET /customer/service/enter/queryById', { for: 'user' }, (caller, sent) => {
  const id = text(sent.id)
  // Applicants can read their own papers at any stage. An auditor who is turned away learns that
  // somebody else has handled the entry, and others learn only that they lack the right.
  if (id !== caller.id && !mayRead(caller, id))
    refuse(caller.roles.includes(roles.entryAudit) ? '这份入驻申请已由其他人员处理。' : '您没有权限查看此信息。')
  return merchantRecord(id)
})

endpoint('POST /task/merchant/info/audit/check', { for: roles.entryAudit, long: reasonLimits }, (caller, sent) => {
  const merchant = merchantRow(text(sent.id)) ?? refuse('没有找到这条入驻申请，请返回后重试。')
  needAuditor(caller, roles.entryAudit, merchant.id, merchant.id_number_print)
  if (merchant.is_fee_due) refuse('申请人还未支付入驻费用，暂不能审核。')
  // Comes before the decision is read, so a stale page is answered with the request to look again,
  // whatever was chosen on it.
  needVersion(merchant, sent, '申请资料已更新，请查看最新内容后再审核。')
  // 1 rejects and 2 approves; another number, such as 3, finds nothing here and is refused.
  const decision = ({ 1: 'reject', 2: 'approve' } as const)[whole(sent.state)] ?? refuse('请选择审核结果。')
  entries.ask(caller, merchant.id, decision, sent)
  return null
})

/** Forms read the record here when it is to be changed. */
table('RWSJRZB', {
  table: 'merchants',
  columns: [...entryFields, 'state', 'remark', 'payment_time', 'create_time'],
  // A merchant's row has the same id as its user, so the row names its own owner.
  owner: ({ id }) => ({ id }),
  read: (row) => ({ ...row, id_number: unseal(row.id_number) }),
})
