import { isIn } from '../../../contract/states'
import { later } from '../../../contract/tasks/checks'
import {
  atWork,
  handedIn,
  payHeld,
  takeStates as states,
  unpaid,
  withMerchant,
  type TakeState,
} from '../../../contract/tasks/takes'
import type { Caller } from '../../core/caller'
import { after, now, today, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { owned } from '../../core/owned'
import { letPass } from '../../core/passing'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { countTakesWith, promotesGoods } from './tasks'

/**
 * One talent's work on one task, from the application to the pay. `requirements` are the steps as the task had
 * them then, `work` the same steps with the answers; `due_time` is the next moment at which time alone moves it on.
 */
schema('takes', [
  `CREATE TABLE takes (
    id TEXT PRIMARY KEY,
    task_id TEXT NOT NULL REFERENCES tasks (id) ON DELETE CASCADE,
    merchant_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    status INTEGER NOT NULL,
    former_status INTEGER,
    status_description TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL,
    accept_time TEXT,
    pause_time TEXT,
    feedback_deadline TEXT,
    feedback_time TEXT,
    settle_time TEXT,
    freeze_end_time TEXT,
    extend_time INTEGER NOT NULL DEFAULT 0,
    due_time TEXT,
    recycle_bin INTEGER NOT NULL DEFAULT 0,
    recycle_bin_time TEXT,
    requirements TEXT NOT NULL DEFAULT '[]',
    work TEXT NOT NULL DEFAULT '',
    delivery_id TEXT NOT NULL,
    figures TEXT,
    third_party_platform_account TEXT NOT NULL DEFAULT '',
    invite_num INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX takes_of_task ON takes (task_id, status);
  CREATE INDEX takes_of_user ON takes (user_id, recycle_bin, status);
  CREATE INDEX takes_between ON takes (merchant_id, user_id, create_time);
  CREATE INDEX takes_due ON takes (due_time) WHERE due_time IS NOT NULL;
  CREATE INDEX takes_due_of_user ON takes (user_id, due_time) WHERE due_time IS NOT NULL;
  CREATE INDEX takes_due_of_merchant ON takes (merchant_id, due_time) WHERE due_time IS NOT NULL;
  CREATE UNIQUE INDEX one_live_take ON takes (task_id, user_id) WHERE status NOT IN (-1, 20) AND recycle_bin < 2`,

  // Applications used to outlive their tasks.
  `UPDATE takes SET due_time = create_time
   WHERE status = 0 AND task_id IN (SELECT id FROM tasks WHERE task_status IN (31, 50, 90))`,

  'CREATE INDEX takes_of_merchant ON takes (merchant_id, status)',
])

schema('2026-12-24 15:56 takes', ['ALTER TABLE takes ADD COLUMN version INTEGER NOT NULL DEFAULT 1'])

schema('2026-12-24 21:50 openWork', [
  // Open work used to end for its talents on its last day, or as many days later as they had waited for its merchant.
  // Another day was set by the merchant, who has sent the work back.
  `UPDATE takes SET feedback_deadline = NULL, due_time = NULL
   WHERE coalesce(former_status, status) IN (10, 30, 32, 40, 46) AND EXISTS (
     SELECT 1 FROM tasks WHERE tasks.id = task_id AND is_multiple_settlement = 1 AND task_status = 20
       AND (feedback_deadline = work_end_date OR NOT EXISTS (
         SELECT 1 FROM users JOIN notifications ON receiver = staff_id
         WHERE users.id = user_id AND title = '工作被退回' AND param ->> 'feedbackId' = takes.id)))`,
])

schema('2026-12-25 12:50 openSteps', [
  // Whoever vanished after steps had come back to them kept the seat for ever.
  `UPDATE takes SET feedback_deadline = last, due_time = iif(status = 70, NULL, date(last, '+1 day') || ' 00:00:00')
   FROM (SELECT id AS open_task, max(date('now', '+8 hours', '+30 days'), work_end_date) AS last FROM tasks
     WHERE is_multiple_settlement = 1 AND task_status = 20)
   WHERE task_id = open_task AND coalesce(former_status, status) IN (10, 40)
     AND feedback_deadline IS NULL AND feedback_time IS NOT NULL`,
])

/** Besides the states of the contract: the talent has taken the application back, and nobody sees it any more. */
export const withdrawn = -1 as const

/** `recycle_bin`: a talent's failed work is gone for the talent only. */
export const bins = { none: 0, bin: 1, deleted: 2 } as const

export interface Take {
  id: string
  task_id: string
  merchant_id: string
  user_id: string
  status: TakeState | typeof withdrawn
  former_status: TakeState | null
  status_description: string
  create_time: string
  accept_time: string | null
  /** Since when it waits for the merchant or for customer service, which never counts against the talent. */
  pause_time: string | null
  feedback_deadline: string | null
  feedback_time: string | null
  settle_time: string | null
  freeze_end_time: string | null
  extend_time: number
  due_time: string | null
  recycle_bin: number
  recycle_bin_time: string | null
  requirements: string
  work: string
  delivery_id: string
  figures: string | null
  third_party_platform_account: string
  invite_num: number
  version: number
}

/** What its talent and its merchant can still see. */
export type SeenTake = Take & { status: TakeState }

export const findTake = (id: unknown) => db.one<Take>('SELECT * FROM takes WHERE id = ?', text(id))

const isLive = `status NOT IN (${withdrawn}, ${states.rejected}) AND recycle_bin < ${bins.deleted}`

/** The last take of a task, unless the talent may start afresh. */
export const liveTake = (userId: string, taskId: string) =>
  db.one<Take>(`SELECT * FROM takes WHERE task_id = ? AND user_id = ? AND ${isLive}`, taskId, userId)

/** Its id, for a user, among tasks. */
export const liveTakeId = `(SELECT id FROM takes WHERE task_id = tasks.id AND user_id = ? AND ${isLive})`

/** The two sides of a take. */
export const taken = owned<Take>('takes', 'user_id')
export const received = owned<Take>('takes', 'merchant_id')

const isSeen = (take: Take): take is SeenTake => take.status !== withdrawn
const gone = '没有找到这条工作记录，请返回后重试。'

/** The end of its task ends an application. */
function takeNow(side: typeof taken, caller: Caller, id: unknown, refusalCode?: number) {
  const mine = side.of(caller)
  letPass('tasks', mine.get(id, gone, refusalCode).task_id)
  return mine.get(id, gone, refusalCode)
}

export function myTake(caller: Caller, id: unknown, refusalCode?: number) {
  const take = takeNow(taken, caller, id, refusalCode)
  return isSeen(take) && take.recycle_bin !== bins.deleted ? take : refuse(gone, refusalCode)
}

export function takeForMe(caller: Caller, id: unknown) {
  const take = takeNow(received, caller, id)
  return isSeen(take) ? take : refuse(gone)
}

/** Work can be handed in until its day has ended. */
export const until = (day: string | null) => ({ feedback_deadline: day, due_time: day && after('1d', day) })

const dayOf = (moment: string) => moment.slice(0, 10)
export const dayIn = (days: number) => dayOf(after(`${days}d`, today()))
/** None where the clock has been moved back. */
const daysBetween = (from: string, to: string) =>
  Math.max(Math.round((Date.parse(dayOf(to)) - Date.parse(dayOf(from))) / 86_400_000), 0)

/**
 * The time during which the talent could do nothing is given back to them. What goes on just before midnight has tomorrow,
 * too.
 */
export const resumed = ({ pause_time, feedback_deadline: day }: Take) => ({
  pause_time: null,
  ...until(day && pause_time ? later(dayOf(after(`${daysBetween(pause_time, now())}d`, day)), dayIn(1)) : day),
})

/** Nobody can be taken on any more. Whoever still waits for an answer gets one, as time passes. */
export const endApplications = (taskId: string) =>
  db.run(`UPDATE takes SET due_time = ? WHERE task_id = ? AND status = ${states.applied}`, now(), taskId)

const { applied, rejected, failed, underComplaint } = states
const inTask = (states: readonly TakeState[], more = '') =>
  `(SELECT count(*) FROM takes WHERE task_id = tasks.id AND takes.status IN (${states.join()}) ${more})`

/** A complaint about anything else must not hold the budget back. */
export const isUnpaid = `coalesce(takes.former_status, takes.status) IN (${unpaid.join()})`

export const canBePaid = ({ status }: Take) => isIn(handedIn, status)

/** How merchants read of a talent. */
export const talentName = (userId: string) =>
  db.one<{ realname: string }>('SELECT realname FROM users WHERE id = ?', userId)?.realname || '一位达人'

/** At least once: open work can be paid again and again. */
export const hasBeenPaid = 'EXISTS (SELECT 1 FROM settlements WHERE take_id = takes.id)'

/** Why work has failed through no fault of its merchant, who hasn't paid for it. */
export const abandonedWork = '商家终止工作后没有再提交。'
export const stolenWork = '投诉已查实，工作已结束，酬劳不再支付。'

/** The platform has made good what its talent lost by it, as it does once. */
export const wasCompensated = `EXISTS (
  SELECT 1 FROM complaints JOIN complaints AS decision ON decision.parent_id = complaints.id
    JOIN bills ON owner_id = takes.user_id AND movement = 'earn by compensation' AND key = 'compensation ' || decision.id
  WHERE complaints.take_id = takes.id)`

/** A merchant who lets handed-in work wait so long can be complained about, and again so long after a decision. */
export const patience: Duration = '7d'

const waiting = {
  applications: inTask([applied]),
  // Work that promotes goods waits for the platform, not for the merchant whose name it bears. Open work that has been
  // paid once waits for nobody.
  submissions: `iif(${promotesGoods}, 0, ${inTask(withMerchant, `AND NOT ${hasBeenPaid}`)})`,
  evaluations: inTask(payHeld),
}
const wasHired = `coalesce(former_status, takes.status) > ${applied} AND coalesce(former_status, takes.status) <> ${rejected}`
countTakesWith({
  ...waiting,
  hired: `(SELECT count(*) FROM takes WHERE task_id = tasks.id AND accept_time IS NOT NULL AND takes.status <> ${withdrawn})`,
  // Where nothing came of it, somebody else may do the work.
  seats: `(SELECT count(*) FROM takes WHERE task_id = tasks.id AND ${wasHired}
    AND (coalesce(former_status, takes.status) <> ${failed} OR EXISTS (SELECT 1 FROM settlements WHERE take_id = takes.id)))`,
  live: `(SELECT count(*) FROM takes WHERE task_id = tasks.id AND ${isUnpaid})`,
})

/** What waits for a task's merchant, how many talents are at work, and how many there is a complaint about or from. */
export const waitingIn = (taskId: string) =>
  db.one<Record<keyof typeof waiting | 'working' | 'disputed', number>>(
    `SELECT ${Object.entries({
      ...waiting,
      working: inTask(atWork),
      disputed: inTask([underComplaint]),
    })
      .map(([name, count]) => `${count} AS ${name}`)
      .join()} FROM tasks WHERE id = ?`,
    taskId,
  )!
