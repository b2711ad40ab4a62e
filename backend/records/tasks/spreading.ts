/*
 * Keeps the counts on the links in a take's work, from two sources. An operator's request sets the
 * figures of one link outright, and the callback given to letPlayedAct raises those of unpaid
 * takes with the time since they were accepted. Both read the JSON in the work column, change it
 * and write the whole list back.
 */
import type { SharedLink } from '../../../contract/tasks/steps'
import { atWork, handedIn } from '../../../contract/tasks/takes'
import { taskStates } from '../../../contract/tasks/tasks'
import { before, msAt, msOf, nowMs } from '../../core/clock'
import { db } from '../../core/database'
import { isServedToOthers, operator } from '../../core/operator'
import { needed, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { letPlayedAct } from '../system/unplayed'
import { findTake, type Take } from './takes'

/** What people do with the links and works that talents spread. */

/**
 * Where nobody plays them they come by themselves: some more each day, and not the same for each talent. Where the app
 * is served to others there are real ones.
 */
export function comeSince(since: string | null, { id }: Take, aDay: number) {
  // Time stops counting after 10 days. Without a date, or where the app is served to others, the
  // result is 0.
  const days = since && !isServedToOthers() ? Math.min((nowMs() - msAt(since)) / msOf('1d'), 10) : 0
  // The last digit of the id sets the pace: with a 6 and 20 a day, 2.5 days give floor(2.5 * 23) =
  // 57.
  return Math.floor(days * (aDay + Number(id.slice(-1)) / 2))
}

const linksOf = ({ work }: Take) => JSON.parse(work || '[]') as SharedLink[]
const keep = ({ id }: Take, links: SharedLink[]) => db.update('takes', id, { work: JSON.stringify(links) })

operator(
  'POST shares',
  'What became of a link that a talent has shared: {"take": "its id", "link": 1, "browse": 120, "like": 8, "transmit": 3}.',
  (sent) => {
    const take = findTake(needed(sent.take, 'Give the id of the "take".')) ?? refuse('There is no such take.')
    const links = linksOf(take)
    const at = whole(sent.link, 1) - 1
    // Other steps of the work have no browse count, so they are refused like a position past the
    // end.
    if (!links[at] || !('browse' in links[at])) refuse('This take shares no such link.')
    links[at] = {
      ...links[at],
      browse: whole(sent.browse),
      like_count: whole(sent.like),
      transmit: whole(sent.transmit),
    }
    keep(take, links)
    return { take: take.id, links }
  },
)

const unpaid = [...atWork, ...handedIn].join()

letPlayedAct(() => {
  const spreading = db.all<Take>(
    `SELECT takes.* FROM tasks CROSS JOIN takes ON task_id = tasks.id
     WHERE task_status IN (${taskStates.approved}, ${taskStates.stopped}) AND (share_wexin = 1 OR novice_task_number = 5)
       AND takes.status IN (${unpaid}) AND accept_time <= ?`,
    before('1d'),
  )
  for (const take of spreading) {
    // The larger one counts, so a figure that the operator has set stays until time overtakes it.
    const atLeast = (count = 0, aDay: number) => Math.max(count, comeSince(take.accept_time, take, aDay))
    const links = linksOf(take).map((link) =>
      'browse' in link
        ? {
            ...link,
            browse: atLeast(link.browse, 20),
            like_count: atLeast(link.like_count, 3),
            transmit: atLeast(link.transmit, 1),
          }
        : link,
    )
    keep(take, links)
  }
})
