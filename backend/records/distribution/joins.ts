import { noJoinsLeft } from '../../../contract/distribution/profiles'
import type { Caller } from '../../core/caller'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { joinsADay } from './agents'
import { withEntry, type ProfileRow } from './profiles'

/** Agents share the influencers of the square: each may take so many a day, whichever way they come into the book. */

export const joinsToday = ({ id }: Caller) =>
  db.one<{ count: number }>(
    `SELECT count(*) AS count FROM experts WHERE user_id = ? AND create_time >= ? AND profile_id IS NOT NULL`,
    id,
    today(),
  )!.count

export function needJoin(caller: Caller, { agent_id }: ProfileRow) {
  if (agent_id) refuse('该达人已被其他商务添加。')
  if (joinsToday(caller) >= joinsADay(caller)) refuse(noJoinsLeft(joinsADay(caller)))
}

/** For an account that somebody types. Else anybody could keep all influencers from those who may work with them. */
export function profileToJoin(caller: Caller, platform: number, account: string) {
  const profile = db.one<ProfileRow>(`${withEntry} WHERE p.platform = ? AND p.daren_account = ?`, platform, account)
  if (profile && profile.agent_id !== caller.id) needJoin(caller, profile)
  return profile?.id ?? null
}
