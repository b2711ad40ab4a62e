import { before, msOf, now, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { kept } from '../../core/kept'
import { isServedToOthers } from '../../core/operator'
import { asTimePasses, attempt } from '../../core/passing'

/** Since when everybody is on their own. What the samples began with stays. */
export const begun = () => db.one<{ since: string | null }>('SELECT min(since) AS since FROM sample_merchants')?.since

/**
 * What played people do by themselves. Where the app is served to others there are real ones: nothing may be let through
 * or paid for that nobody has looked at.
 */
export const letPlayedAct = (act: () => void, pause: Duration = '10m') =>
  asTimePasses(
    kept(pause, () => {
      if (!isServedToOthers()) act()
    }),
  )

/** Whether somebody has signed in to play the user whose id stands in a column; wants the moment since when. */
export const isPlayed = (column: string) =>
  `EXISTS (SELECT 1 FROM sessions WHERE sessions.user_id = ${column} AND coalesce(used_time, sessions.create_time) > ?)`

interface Waiting {
  table: string
  /** Which of its rows wait for somebody, and since when. */
  where: string
  since: string
}

const answers: ((from: string, until: string) => void)[] = []

/**
 * Staff and carriers without a screen in the app are played by operator commands. Where nobody plays them, what waits
 * for them goes on by itself after some days, as it would with people of good will:
 *
 *     unlessPlayed('2d', { table: 'parcels', where: `state = ${states.packed}`, since: 'pack_time' }, ship)
 */
export function unlessPlayed(patience: Duration, { table, where, since }: Waiting, act: (id: string) => void) {
  function answer(from: string, until: string) {
    const sql = `SELECT id FROM ${table} WHERE ${where} AND ${since} BETWEEN ? AND ? LIMIT 50`
    for (const { id } of db.all<{ id: string }>(sql, from, until)) attempt(() => act(id))
  }
  answers.push(answer)
  // Whoever was promised an answer in some minutes looks at the clock.
  const pause = msOf(patience) < msOf('1h') ? '10s' : '10m'
  letPlayedAct(() => answer(begun() ?? '9', before(patience)), pause)
}

/** For whoever plays a longer time: everything goes one step on at once, what the samples began with as well. */
export const letAllAnswer = () => answers.forEach((answer) => answer('', now()))
