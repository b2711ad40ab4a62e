import { atWork, takeFilters, takeStates as states } from '../../../contract/tasks/takes'
import { taskStates } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { before, now, today, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { isAgent } from '../distribution/agents'
import { dayInWords } from '../messages/notifications'
import { pathOf, pathFor } from '../messages/pagePaths'
import { offeredEvery, standingCard, whenDone } from '../messages/processingCards'
import { isPartner } from '../partners/accounts'
import { isShutOut } from '../people/bans'
import { closeMerchants } from '../people/relations'
import { hasFreeSeat } from './applications'
import { liveTakeId } from './takes'
import { mostCounted, promotesGoods, takesCounted, taskById, tasksInWords, type StoredTask } from './tasks'

/** What talents are told besides the work that they have in hand. */

/** Whichever way somebody has found it. */
whenDone('firstWork', (_card, { id }) => !!db.one('SELECT 1 FROM takes WHERE user_id = ?', id))

const hasResume = ({ id }: Caller) => !!db.one('SELECT 1 FROM resumes WHERE user_id = ?', id)

/** Who has a resume, or after a week here has found nothing else to do, is looking for work. */
const isLooking = (caller: Caller) =>
  hasResume(caller) ||
  (!caller.roles.length &&
    !isPartner(caller) &&
    !isAgent(caller) &&
    !!db.one('SELECT 1 FROM users WHERE id = ? AND create_time < ?', caller.id, before('7d')))

const hasWork = ({ id }: Caller) =>
  !!db.one(
    `SELECT 1 FROM takes WHERE user_id = ? AND recycle_bin = 0
       AND status IN (${[states.applied, ...atWork].join()})`,
    id,
  )

type NewWork = Pick<StoredTask, 'id' | 'task_title' | 'task_function_version' | 'end_date'>

const isApproved = `task_status = ${taskStates.approved}`

/** The work of two weeks that somebody can apply for, the newest first. */
const newWorkFor = ({ id, staffId }: Caller, which: string, ...values: string[]) =>
  db
    .all<NewWork & { may_run_out: number }>(
      `SELECT id, task_title, task_function_version, end_date,
         is_multiple_settlement = 1 OR settlement_amount_json <> '[]' OR material_library_id <> '' AS may_run_out
       FROM tasks
       WHERE ${which} AND release_time >= ? AND ? BETWEEN start_date AND end_date
         AND merchant_id <> ? AND NOT ${promotesGoods}
         AND (SELECT work_level FROM staff WHERE id = ?) BETWEEN task_level AND coalesce(nullif(task_skill_level, 0), 99)
         AND ${takesCounted.seats} < employed_num AND ${liveTakeId} IS NULL AND NOT ${isShutOut('merchant_id')}
       ORDER BY release_time DESC LIMIT ${mostCounted + 1}`,
      ...values,
      before('14d'),
      today(),
      id,
      staffId,
      id,
      now(),
      now(),
    )
    // All other work has set aside enough for each of its seats.
    .filter((work) => !work.may_run_out || hasFreeSeat(taskById(work.id)))

/** Once a week, whoever has nothing to do hears what has come. */
standingCard('newWork', (caller) => {
  if (!isLooking(caller) || hasWork(caller)) return
  const found = newWorkFor(caller, `${isApproved} AND task_limited_audience = 0`)
  const newest = found[0]
  return (
    newest && {
      about: offeredEvery('7d', caller.id, 'newWork'),
      title: '有新的工作在招人',
      task_content: `${tasksInWords({ ...newest, tasks: found.length })}正在报名，看看有没有适合您的。`,
      profile_picture: '/static/images/pages_mine/rw.png',
      button_name: '去看看',
      button_path: '/pages_dodadev/dodadevSearch/index',
      result_verification_method: '1',
    }
  )
})

/** Merchants are promised that those who are close to them hear of it. */
standingCard(
  'workForFew',
  (caller) => {
    if (isAgent(caller) && !hasResume(caller)) return
    // With a plus, so that the work of these merchants is read, not everybody's.
    const theirs = `+${isApproved} AND task_limited_audience = 1 AND merchant_id IN (${closeMerchants})`
    return newWorkFor(caller, theirs, caller.id, caller.id).map((work) => ({
      about: work.id,
      title: '有商家邀请您报名',
      task_content: `“${work.task_title}”只面向关注用户招人，最晚${dayInWords(work.end_date)}报名。`,
      profile_picture: '/static/images/pages_mine/rw.png',
      button_name: '去看看',
      button_path: pathFor(work, 'bountyTaskIndexNew', { taskId: work.id }),
      result_verification_method: '1',
    }))
  },
  () => 3,
)

/** First comes the news that the pay is free. Whoever doesn't care is asked no longer, and nobody after each pay. */
const asked: Record<'after' | 'until', Duration> = { after: '1d', until: '14d' }

/** The last work that was paid stands for all that their talent can evaluate. */
standingCard('toEvaluate', ({ id }) => {
  const work = db.one<{ id: string; task_title: string; tasks: number }>(
    `SELECT takes.id, task_title, count(*) OVER () AS tasks FROM takes JOIN tasks ON tasks.id = task_id
     WHERE user_id = ? AND takes.recycle_bin = 0 AND status = ${states.merchantEvaluated}
       AND coalesce(freeze_end_time, settle_time) BETWEEN ? AND ?
     ORDER BY settle_time DESC LIMIT 1`,
    id,
    before(asked.until),
    before(asked.after),
  )
  return (
    work && {
      about: offeredEvery(asked.until, id, 'toEvaluate'),
      title: '评价一下合作过的商家',
      task_content: `${tasksInWords(work)}已经结算。您的评价会帮到其他达人。`,
      profile_picture: '/static/images/employees/visit_icon_10.png',
      button_name: '去评价',
      button_path: pathOf(['myTasks', { status: takeFilters.toEvaluate }]),
      result_verification_method: '1',
    }
  )
})
