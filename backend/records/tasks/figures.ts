/*
 * Keeps the likes, saves and comments of published work and writes dated snapshots of them onto
 * its take. The operator action fills `interactions`, `takeFigures` turns that row, or derived
 * counts where there is none, into JSON in `takes.figures`, and `figuresOf` reads it back. New
 * counts reach a take only when `takeFigures` runs again, and `create_time` tells `areCurrent` and
 * `refresh` how old the snapshot is.
 */
import type { WorkFigures } from '../../../contract/tasks/reviews'
import { taskTypes } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { before, now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { comeSince } from './spreading'
import { canBePaid, findTake, takeForMe, type Take } from './takes'
import { taskById } from './tasks'

/** How often published work is liked, saved and commented on, as its platform shows it at the moment. */
schema('interactions', [
  `CREATE TABLE interactions (
    take_id TEXT PRIMARY KEY REFERENCES takes (id) ON DELETE CASCADE,
    likes TEXT NOT NULL,
    saves TEXT NOT NULL,
    comments TEXT NOT NULL
  ) STRICT`,
])

interface Shown {
  likes: string
  saves: string
  comments: string
}

operator(
  'POST interactions',
  'What people do with published work: {"take": "its id", "like": "1.2w", "collect": "30", "comment": "999+"}.',
  (sent) => {
    const take = findTake(needed(sent.take, 'Give the id of the "take".')) ?? refuse('There is no such take.')
    // Counts stay text, since "1.2w" or "999+" has no exact number.
    const [likes, saves, comments] = [sent.like, sent.collect, sent.comment].map((count) => text(count, '0'))
    db.run('INSERT OR REPLACE INTO interactions VALUES (?, ?, ?, ?)', take.id, likes!, saves!, comments!)
    return { take: take.id, likes, saves, comments }
  },
)

export const figuresOf = ({ figures }: Take) => (figures ? (JSON.parse(figures) as WorkFigures) : null)

/**
 * Nothing derived here is stored in `interactions`, so a row sent later by the operator takes over
 * at the next count.
 */
function unplayed(take: Take): Shown {
  const found = (aDay: number) => `${comeSince(take.feedback_time, take, aDay)}`
  return { likes: found(5), saves: found(2), comments: found(1) }
}

/** Counts them anew and keeps what was found. */
export function takeFigures(take: Take): WorkFigures {
  const { id } = take
  const { likes, saves, comments } = db.one<Shown>('SELECT * FROM interactions WHERE take_id = ?', id) ?? unplayed(take)
  const remark = JSON.stringify({ like: likes, collect: saves, comment: comments })
  const figures = { create_time: now(), like: likes, collection: saves, comment: comments, remark }
  db.update('takes', id, { figures: JSON.stringify(figures) })
  return figures
}

/** Whoever pays by figures has seen those of now: what came later would be lost to the talent. */
export const areCurrent = (figures: WorkFigures | null) => !!figures && figures.create_time > before('1h')

function refresh(caller: Caller, sent: { id?: unknown; settles?: unknown }) {
  const take = takeForMe(caller, sent.id)
  if (taskById(take.task_id).task_type !== taskTypes.announcement) refuse('这类工作没有互动数据。')
  const last = figuresOf(take)?.create_time ?? take.feedback_time ?? take.create_time
  // With a snapshot of 08:00, a call at 11:00 compares it with 07:00 and is refused, one at 12:01
  // with 08:01 and passes. Settling a take that can be paid skips the wait, because `areCurrent`
  // accepts figures for one hour only.
  if (!(whole(sent.settles) && canBePaid(take)) && last >= before('4h')) refuse('需间隔4小时才能再获取数据')
  return takeFigures(take)
}
endpoint('GET /user/tasks/refresh/task/arrayData', { for: 'user' }, refresh)
endpoint('GET /user/tasks/refresh/task/data', { for: 'user' }, refresh)
