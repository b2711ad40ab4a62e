import { setTimeout } from 'node:timers/promises'
import type { Caller } from './caller'
import { db, isConnected } from './database'
import { withTheData } from './memory'
import { Refusal } from './refuse'

type Act = (caller?: Caller) => void
const passings: { act: Act; restsUntil: number }[] = []
withTheData(() => passings.forEach((passing) => (passing.restsUntil = 0)))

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

/** What no rule allows just doesn't happen. Answers whether it has. */
export function attempt(act: () => void) {
  try {
    db.transaction(act)
    return true
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return false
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

/** What is settled at a time, a few milliseconds of work, and how long requests then have the machine for themselves. */
const few = 5
const pause = (ms = 10) => setTimeout(ms, undefined, { ref: false })

const settlings: (() => void)[] = []
const underWay = new Set<Promise<void>>()
/** Tests look at money when everybody has been paid. */
export const everybodySettled = () => Promise.all(underWay)

/** Lets a day pass for everybody at once, for whoever plays a longer time: nobody else asks meanwhile. */
export function letDayPass() {
  letTimeAct()
  settlings.forEach((settleAll) => settleAll())
}

/**
 * For what falls due for many at once, as pay on a payday: the caller's own is settled before they are answered, all
 * other a few at a time between the requests, so that nobody waits for it. `find` tells what is due, the caller's or
 * up to a hundred of anybody's; `settle` must look whether it still is. Answers what settles what is found right away.
 */
export function settleInParts<Due>(find: (caller?: Caller) => Due[], settle: (due: Due) => void) {
  const settleAll = (found: Due[]) => found.forEach((due) => alone(() => settle(due)))
  let isWorking = false

  async function work() {
    await pause()
    while (isConnected()) {
      const found = find()
      if (!found.length) return
      const before = count
      while (found.length && isConnected()) {
        alone(() => settleAll(found.splice(0, few)))
        await pause()
      }
      if (count > before) await pause(rest)
    }
  }
  asTimePasses((caller) => {
    if (caller) settleAll(find(caller))
    if (isWorking || !find().length) return
    isWorking = true
    const working = work()
      .catch((error: unknown) => console.error('What is due for many can’t go on:', error))
      .finally(() => {
        isWorking = false
        underWay.delete(working)
      })
    underWay.add(working)
  })
  const settleFound = () => settleAll(find())
  settlings.push(settleFound)
  return settleFound
}

export const takeTroubles = () => troubles.splice(0)
