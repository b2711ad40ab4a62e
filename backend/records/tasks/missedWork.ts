import { isFirstVersion } from '../../../contract/tasks/firstVersion'
import { daysClosed, missesAllowed, takeStates as states } from '../../../contract/tasks/takes'
import { taskTypes } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { after, today } from '../../core/clock'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { dayInWords } from '../messages/notifications'
import { standingCard } from '../messages/processingCards'
import { accountsInTurn, stillTheirs } from '../people/formerNumbers'
import { accountsAnswering } from '../people/samePerson'
import type { StoredTask } from './tasks'

/**
 * Talents who miss the time for their work too often take on no more of it for some days, as they are told when they
 * apply. Which misses count, and what is closed then.
 */
const kinds = {
  first: { counted: 'task_function_version = 0', closed: '任务' },
  announcement: { counted: `task_function_version = 1 AND task_type = ${taskTypes.announcement}`, closed: '工作' },
} as const
type Kind = keyof typeof kinds

/** Whom a merchant takes on only on the work's last day, though they had applied before, has had no time for it. */
const hadTime = 'accept_time < feedback_deadline OR takes.create_time >= feedback_deadline'

/** Why nothing can be taken on, while that is so. */
function closing({ id }: Caller, kind: Kind) {
  const own = accountsAnswering(id)
  // Work that its merchant has ended says why.
  const { misses, last } = db.one<{ misses: number; last: string }>(
    `SELECT count(*) AS misses, max(feedback_deadline) AS last FROM takes JOIN tasks ON tasks.id = task_id
     WHERE takes.user_id IN (SELECT value FROM json_each(?)) AND takes.status = ${states.failed}
       AND status_description = '' AND ${kinds[kind].counted} AND (${hadTime})`,
    JSON.stringify(accountsInTurn(id, stillTheirs()).filter((one) => own.includes(one))),
  )!
  if (misses <= missesAllowed[kind]) return undefined
  // The last day of the work was still open.
  const until = after(`${daysClosed + 1}d`, last).slice(0, 10)
  return until > today() ? `您多次没有按时提交${kinds[kind].closed}，${dayInWords(until)}起才能再次领取。` : undefined
}

export function needPunctual(caller: Caller, task: StoredTask) {
  const reason = closing(caller, isFirstVersion(task) ? 'first' : 'announcement')
  if (reason) refuse(reason)
}

standingCard('missedWork', (caller) =>
  (Object.keys(kinds) as Kind[]).flatMap((about) => {
    const task_content = closing(caller, about)
    const picture = { profile_picture: '/static/images/pages_mine/rw.png' }
    return task_content ? { ...picture, about, title: `暂时不能领取${kinds[about].closed}`, task_content } : []
  }),
)
