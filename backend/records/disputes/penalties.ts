import {
  decisions,
  penaltiesFor,
  penaltyKinds as kinds,
  results,
  targets,
  violationsFor,
  type PenaltyCatalogue,
  type PenaltyKind,
  type PenaltyRecord,
  type PenaltyCode,
  type ResultOf,
  type Target,
} from '../../../contract/disputes/results'
import { isOneOf } from '../../../contract/states'
import { disputeKinds, type DisputeKind } from '../../../contract/disputes/complaints'
import { roles } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { after, now, type Duration } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { holdings } from '../../core/ledger'
import { penalise, penaliseTalent, takeDebtAlong } from '../../core/movements'
import { fields, list, needed, text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { ban, type BarredFrom } from '../people/bans'
import { whenClosing } from '../people/closing'
import { whenBack } from '../people/formerNumbers'
import { accountsNow, accountsOfPerson, accountsToBar, isAmong } from '../people/samePerson'
import { hasLeft, rolesOf } from '../people/users'
import { violations } from './reasons'
import { followUpOf, sidesOf, type StoredOrder } from './workOrders'

/** What staff have decided about a work order, once for each; its penalties are carried out when it holds. */
schema('dispute results', [
  `CREATE TABLE dispute_results (
    order_id TEXT PRIMARY KEY REFERENCES complaints (id) ON DELETE CASCADE,
    decided_by TEXT NOT NULL,
    result INTEGER NOT NULL,
    describes TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE TABLE penalties (
    order_id TEXT NOT NULL REFERENCES dispute_results (order_id) ON DELETE CASCADE,
    punishment_type INTEGER NOT NULL,
    target_punishment INTEGER NOT NULL,
    value INTEGER NOT NULL,
    violation_type TEXT NOT NULL,
    PRIMARY KEY (order_id, punishment_type)
  ) STRICT, WITHOUT ROWID`,
  // Of people who have closed their account and aren't back yet.
  `CREATE TABLE waiting_fines (
    order_id TEXT NOT NULL REFERENCES complaints (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL,
    target INTEGER NOT NULL,
    cents INTEGER NOT NULL,
    remark TEXT NOT NULL,
    PRIMARY KEY (user_id, order_id)
  ) STRICT, WITHOUT ROWID`,
  'ALTER TABLE dispute_results ADD COLUMN compensation INTEGER NOT NULL DEFAULT 0',
])

interface Penalty {
  punishment_type: PenaltyCode
  target_punishment: Target
  value: number
  violation_type: string
}

const fines = [20, 50, 100, 200, 500]
/** In cents. */
export const highestFine = Math.max(...fines) * 100

const amounts = (...values: number[]) => values.map((value) => ({ value: `${value}`, text: `${value}` }))

/** What the forms offer. */
const catalogue: PenaltyKind[] = [
  {
    id: '1694998873076305922',
    value: `${kinds.noSignIn}`,
    text: '禁止登录',
    unit: '天',
    sub_list: amounts(1, 3, 7, 30, 180),
  },
  {
    id: '1694998951065194497',
    value: `${kinds.noPublishing}`,
    text: '禁止发布任务',
    unit: '天',
    sub_list: amounts(3, 7, 15, 30, 180),
  },
  {
    id: '1694999017251311618',
    value: `${kinds.fine}`,
    text: '罚款',
    unit: '元',
    sub_list: amounts(...fines),
  },
  {
    id: '1694999193240113154',
    value: `${kinds.noWithdrawal}`,
    text: '暂停提现',
    unit: '天',
    sub_list: amounts(3, 7, 15, 30),
  },
]
const kindOf = (code: PenaltyCode) => catalogue.find(({ value }) => value === `${code}`)

const offered: PenaltyCatalogue = {
  one_list: catalogue,
  user_complaint_list: violations.ofMerchants,
  merchant_complaint_list: violations.ofTalents,
  report_list: violations.report,
}
endpoint('POST /customer/service/dist/list', { for: 'user' }, () => offered)

function penaltyIn(order: StoredOrder, sent: Record<string, unknown>, target: Target): Penalty {
  const code = whole(sent.punishment_type, -1)
  if (!isOneOf(penaltiesFor[target], code)) refuse('请选择具体处罚')
  const kind = kindOf(code)!
  const amount = kind.sub_list.find(({ value }) => value === text(sent.penalty_value)) ?? refuse('请选择具体处罚数据')
  const violation_type =
    violationsFor(order.delivery_type, target, offered).find(({ value }) => value === sent.violation_type)?.value ??
    refuse(`${target === targets.merchant ? '商家' : '用户'}违规类型不能为空`)
  return { punishment_type: code, target_punishment: target, value: Number(amount.value), violation_type }
}

function targetIn(sent: Record<string, unknown>, { delivery_type }: StoredOrder) {
  const known: readonly Target[] = decisions[delivery_type].targets
  if (known.length === 1) return known[0]!
  return known.find((target) => target === whole(sent.target_punishment, -1)) ?? refuse('请选择处罚对象')
}

/** All are for one side, and none stands there twice. */
function penaltiesIn(order: StoredOrder, sent: unknown) {
  const entries = list(sent).map(fields)
  const found = entries.map((entry) => penaltyIn(order, entry, targetIn(entries[0]!, order)))
  if (!found.length) refuse('请选择具体处罚')
  return [...new Map(found.map((penalty) => [penalty.punishment_type, penalty])).values()]
}

/** What a form has sent, if it can be decided about this kind of work order. */
export function resultIn<Kind extends DisputeKind>(kind: Kind, sent: Record<string, unknown>) {
  const result = whole(sent.punishment_type, -1)
  return isOneOf<ResultOf<Kind>>(decisions[kind].results, result) ? result : refuse('请选择是否处罚')
}

/** Whether somebody has decided what a work order follows up: then another one must decide about it. */
export const hasDecidedBefore = ({ parent_id }: Pick<StoredOrder, 'parent_id'>, { id }: Pick<Caller, 'id'>) =>
  !!parent_id &&
  !!db.one(
    `SELECT 1 FROM dispute_results WHERE order_id = ? AND ${isAmong('decided_by')}`,
    parent_id,
    JSON.stringify(accountsOfPerson(id)),
  )

/** Notes the decision that a form has sent. It is refused when there is one already. */
export function decide(order: StoredOrder, sent: Record<string, unknown>, caller: Caller) {
  if (hasDecidedBefore(order, caller)) refuse('这是对您本人处理意见的复核，需由另一位高级客服决定。')
  const result = resultIn(order.delivery_type, sent)
  const describes = needed(sent.describes, '说明内容不能为空')
  const { longest } = decisions[order.delivery_type]
  if (describes.length > longest) refuse(`说明内容最多${longest}个字。`)
  const found = result === results.penalty ? penaltiesIn(order, sent.punishment_list) : []
  db.insert('dispute_results', { order_id: order.id, decided_by: caller.id, result, describes, create_time: now() })
  for (const penalty of found)
    db.insert('penalties', { order_id: order.id, ...(penalty as unknown as Record<string, Value>) })
  return result
}

const penaltiesOf = (orderId: string) =>
  db.all<Penalty>('SELECT * FROM penalties WHERE order_id = ? ORDER BY punishment_type', orderId)

export const decisionTime = ({ id }: StoredOrder) =>
  db.one<{ create_time: string }>('SELECT create_time FROM dispute_results WHERE order_id = ?', id)?.create_time

/** Whether this side is punished in the end. What agents propose about a complaint is for senior staff to decide. */
export function isPunished(order: StoredOrder, userId: string) {
  const own = order.delivery_type === disputeKinds.report ? order : undefined
  const [decided, { merchant, user }] = [followUpOf(order) ?? own, sidesOf(order)]
  const punished = decided ? penaltiesOf(decided.id) : []
  return punished.some(({ target_punishment: target }) => userId === (target === targets.merchant ? merchant : user))
}

const bans: Partial<Record<PenaltyCode, BarredFrom>> = {
  [kinds.noSignIn]: 'signing in',
  [kinds.noPublishing]: 'publishing',
  [kinds.noWithdrawal]: 'withdrawing',
}

interface Fine {
  order_id: string
  user_id: string
  target: Target
  cents: number
  remark: string
}

function collect({ order_id, user_id: user, target, cents, remark }: Fine, key = `fine ${order_id}`) {
  const fine = { key, cents, remark }
  if (target === targets.merchant) penalise({ ...fine, merchant: user })
  else penaliseTalent({ ...fine, user })
}

/** Who comes back only to work pays a merchant's fine once they are a merchant again. */
function collectWaiting(userId: string, former: string) {
  for (const fine of db.all<Fine>('SELECT * FROM waiting_fines WHERE user_id = ?', former)) {
    if (!accountsNow(former).includes(userId)) continue
    if (fine.target === targets.merchant && !rolesOf(userId).includes(roles.merchant)) continue
    db.run('DELETE FROM waiting_fines WHERE user_id = ? AND order_id = ?', former, fine.order_id)
    // What is left of a fine has been booked under its order before.
    collect({ ...fine, user_id: userId }, `fine ${fine.order_id} ${userId}`)
  }
}
whenBack(collectWaiting)

/** Talents can't pay money in: what they owe waits for their next account. */
whenClosing(({ id }) => {
  const { debt } = holdings('wallet', id)
  if (!debt) return
  takeDebtAlong({ key: `debt of ${id}`, cents: debt, user: id })
  const { key } = db.one<{ key: string }>(
    "SELECT key FROM bills WHERE owner_id = ? AND movement = 'penalty' AND account = 'wallet' ORDER BY id DESC",
    id,
  )!
  db.insert('waiting_fines', {
    order_id: key.split(' ')[1]!,
    user_id: id,
    target: targets.user,
    cents: debt,
    remark: '此前账号注销时的欠款',
  })
})

/** What was decided about a work order holds from a moment on, which may have passed while nobody looked. */
export function carryOut(order: StoredOrder, from = now()) {
  const sides = sidesOf(order)
  const decision = db.one<{ name: string }>(
    'SELECT realname AS name FROM dispute_results JOIN users ON users.id = decided_by WHERE order_id = ?',
    order.id,
  )
  for (const { punishment_type, target_punishment, value, violation_type } of penaltiesOf(order.id)) {
    const side = target_punishment === targets.merchant ? sides.merchant : sides.user
    const remark = `${violation_type}（工单${order.work_order}）`
    const barredFrom = bans[punishment_type]
    if (barredFrom) {
      for (const account of accountsToBar(side))
        ban(account, barredFrom, {
          start_time_sealing: from,
          end_time_sealing: after(`${value}d` as Duration, from),
          reason_for_suspension: remark,
          sealing_operation_name: decision?.name || '客服',
        })
      continue
    }
    const fine = { order_id: order.id, user_id: side, target: target_punishment, cents: value * 100, remark }
    if (!hasLeft(side)) collect(fine)
    else {
      db.insert('waiting_fines', { ...fine })
      for (const account of accountsNow(side)) collectWaiting(account, side)
    }
  }
}

export const noteCompensation = ({ id }: StoredOrder, cents: number) =>
  db.run('UPDATE dispute_results SET compensation = ? WHERE order_id = ?', cents, id)

/** A decision as it is read, by the work order that it was made about. */
export function decisionOf(order: StoredOrder): PenaltyRecord[] {
  const decision = db.one<{ describes: string; cents: number }>(
    'SELECT describes, compensation AS cents FROM dispute_results WHERE order_id = ?',
    order.id,
  )
  if (!decision) return []
  const { describes, cents } = decision
  const common = { describes, complaintType: order.type, compensation: cents ? yuan(cents) : ('' as const) }
  const none = { target_punishment: targets.merchant, punishment_type: '', value: '', punishType: '' }
  const found = penaltiesOf(order.id).map(({ punishment_type, target_punishment, value, violation_type }) => ({
    ...common,
    target_punishment,
    punishment_type: `${punishment_type}`,
    value: `${value}`,
    punishType: violation_type,
    name: kindOf(punishment_type)!.text,
    penalty_value: `${value}`,
    unit: kindOf(punishment_type)!.unit,
  }))
  return found.length ? found : [{ ...common, ...none, name: '', penalty_value: '', unit: '' }]
}

/**
 * What holds in the end. Senior staff who let a decision stand only agree; why it was made, its agent has explained.
 * What the filing side has got is no business of the other one.
 */
export function outcomeOf(order: StoredOrder, { id: reader }: Pick<Caller, 'id'>) {
  const last = followUpOf(order)
  const isChanged = !!last?.end_time && inWordsFor(last, '') !== inWordsFor(order, '')
  const compensation = (last && reader !== order.complaint_id && decisionOf(last)[0]?.compensation) || ''
  return decisionOf(isChanged ? last : order).map((record) => ({ ...record, compensation }))
}

/** Whom the penalties meet, too, for a reader who may be the one. */
export function inWordsFor(order: StoredOrder, userId: string) {
  const [penalty] = penaltiesOf(order.id)
  if (!penalty) return inWords(order)
  const isMerchant = penalty.target_punishment === targets.merchant
  const { merchant, user } = sidesOf(order)
  const whom = userId === (isMerchant ? merchant : user) ? '您' : isMerchant ? '商家' : '用户'
  return `对${whom}${inWords(order)}`
}

/** The penalties in a few words. */
export const inWords = (order: StoredOrder) =>
  decisionOf(order)
    .map(({ name, penalty_value, unit }) => name + penalty_value + unit)
    .join('、') || '不处罚'
