import type { Caller } from './caller'
import { db } from './database'

type Act = (caller?: Caller) => void
const passings: { act: Act; restsUntil: number }[] = []

/**
 * What time alone does to records is worked out before each request, so that nobody who reads them has to think of
 * it. Almost always nothing is due: find that out by an index.
 */
export const asTimePasses = (act: Act) => void passings.push({ act, restsUntil: 0 })

/** The first ones are kept for tests, which nothing of the kind may escape. */
const troubles: unknown[] = []
const mostKept = 10
let count = 0

/**
 * Does something to one record of many when time has come for it. Its trouble is undone and told in the log, and
 * stops neither the other records nor whoever happens to ask.
 */
export function alone(act: () => void) {
  try {
    db.transaction(act)
  } catch (error) {
    console.error('Something that was due can’t happen:', error)
    count++
    if (troubles.length < mostKept) troubles.push(error)
  }
}

const rest = 60_000

/** What has had trouble is tried again a minute later, not at each request. */
export function letTimeAct(caller?: Caller) {
  for (const passing of passings) {
    if (passing.restsUntil > Date.now()) continue
    const before = count
    alone(() => passing.act(caller))
    if (count > before) passing.restsUntil = Date.now() + rest
  }
}

export const takeTroubles = () => troubles.splice(0)
