import { expertSources } from '../../../contract/distribution/experts'
import { noJoinsLeft } from '../../../contract/distribution/profiles'
import type { Caller } from '../../core/caller'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { isAgent, joinsADay } from './agents'
import { withEntry, type ProfileRow } from './profiles'

/** Agents share the influencers of the square: each may take so many a day, whichever way they come into the book. */
schema('expertJoins', [
  `CREATE TABLE expert_joins (
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    day TEXT NOT NULL,
    profile_id TEXT NOT NULL,
    PRIMARY KEY (user_id, day, profile_id)
  ) STRICT, WITHOUT ROWID`,
])

const joinsOfToday = ({ id }: Caller) =>
  db
    .all<{ profile_id: string }>('SELECT profile_id FROM expert_joins WHERE user_id = ? AND day = ?', id, today())
    .map(({ profile_id }) => profile_id)

export const joinsToday = (caller: Caller) => joinsOfToday(caller).length

/** Whoever was taken today already has told their contacts, and costs nothing more. */
export function useJoin(caller: Caller, { id: profile_id, agent_id }: ProfileRow) {
  if (agent_id) refuse('该达人已被其他商务添加。', 400)
  const taken = joinsOfToday(caller)
  if (taken.includes(profile_id)) return
  const most = joinsADay(caller)
  if (taken.length >= most) refuse(noJoinsLeft(most), most ? 503 : 400)
  db.insert('expert_joins', { user_id: caller.id, day: today(), profile_id })
}

/** For an account that somebody types. Else anybody could keep all influencers from those who may work with them. */
export function profileToJoin(caller: Caller, platform: number, account: string) {
  const profile = db.one<ProfileRow>(`${withEntry} WHERE p.platform = ? AND p.daren_account = ?`, platform, account)
  if (profile && profile.agent_id !== caller.id) useJoin(caller, profile)
  return profile?.id ?? null
}

const byHandADay = 20

/**
 * Why somebody can't type another influencer; nothing when they can. UIDs are public: whoever typed many of them would
 * keep their commissions from the agents who have earned them.
 */
export function lackByHand(caller: Caller) {
  if (!isAgent(caller)) return noJoinsLeft(0)
  const { count } = db.one<{ count: number }>(
    `SELECT count(*) AS count FROM experts WHERE user_id = ? AND create_time >= ? AND source = ${expertSources.byHand}`,
    caller.id,
    today(),
  )!
  return count < byHandADay ? '' : `每天最多手动添加${byHandADay}位达人，请明天再试。`
}
