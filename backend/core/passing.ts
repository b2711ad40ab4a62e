import { setTimeout } from 'node:timers/promises'
import type { Caller } from './caller'
import { msOf, now, nowMs } from './clock'
import { db, isConnected, name } from './database'
import { withTheData } from './memory'
import { Refusal } from './refuse'
import { tellTrouble } from './troubles'
import { turns } from './turns'

type Act = (caller?: Caller) => void
const passings: { act: Act; restsUntil: number }[] = []
withTheData(() => passings.forEach((passing) => (passing.restsUntil = 0)))

/**
 * What time alone does to records is worked out before each request, so that nobody who reads them has to think of
 * it. Almost always nothing is due: find that out by an index.
 */
export const asTimePasses = (act: Act) => void passings.push({ act, restsUntil: 0 })

/**
 * Does something to one record of many when time has come for it. Its trouble is undone and told in the log, and
 * stops neither the other records nor whoever happens to ask. Answers whether it has worked.
 */
export function alone(act: () => void) {
  try {
    db.transaction(act)
    return true
  } catch (error) {
    tellTrouble('Something that was due can’t happen:', error)
    return false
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

/** Where even the search for what is due has trouble, it is tried again a minute later, not at each request. */
export function letTimeAct(caller?: Caller) {
  for (const passing of passings) {
    if (passing.restsUntil > Date.now()) continue
    if (!alone(() => passing.act(caller))) passing.restsUntil = Date.now() + rest
  }
}

/** How much is looked up at a time. */
const atOnce = 100
/** What of others one request settles itself. */
const few = 5
/** How long others are then settled at a time, in ms, and how long requests have the machine for themselves. */
const slice = 10
const pause = (ms = 10) => setTimeout(ms, undefined, { ref: false })

/** Whatever settles others shares these pauses: with a slice for each kind between two of them, requests would wait. */
const { inTurn } = turns(1, Infinity, '')

const settlings: (() => void)[] = []
const underWay = new Set<Promise<void>>()
/** Tests look at money when everybody has been paid. */
export const everybodySettled = () => Promise.all(underWay)

/** Lets a day pass for everybody at once, for whoever plays a longer time: nobody else asks meanwhile. */
export function letDayPass() {
  letTimeAct()
  settlings.forEach((settleAll) => settleAll())
}

/** What can't be settled rests for an hour, so that it stands in nobody's way. */
function putOffs<Due>() {
  const failures = new Map<string, number>()
  withTheData(() => failures.clear())
  const isOver = (failed: number) => Math.abs(nowMs() - failed) >= msOf('1h')
  return {
    count() {
      for (const [due, failed] of failures) if (isOver(failed)) failures.delete(due)
      return failures.size
    },
    add: (due: Due) => void failures.set(JSON.stringify(due), nowMs()),
    has: (due: Due) => failures.size > 0 && failures.has(JSON.stringify(due)),
  }
}

let depth = 0

/** Inside a step of a record's life time does nothing to others, and least of all to the same record. */
export function undisturbed<Result>(work: () => Result) {
  depth++
  try {
    return work()
  } finally {
    depth--
  }
}

type Find<Due> = (most: number, caller?: Caller) => Due[]

function settling<Due>(find: Find<Due>, settle: (due: Due) => unknown) {
  const putOff = putOffs<Due>()
  const found = (caller?: Caller) =>
    find(atOnce + putOff.count(), caller)
      .filter((due) => !putOff.has(due))
      .slice(0, atOnce)
  const settleAll = (all: Due[]) => all.forEach((due) => alone(() => undisturbed(() => settle(due))) || putOff.add(due))
  let isWorking = false
  /** Who has more due than one request settles: the rest comes by itself, or each request of theirs kept everybody waiting. */
  const waiting = new Set<string>()

  function settleFound(caller?: Caller) {
    if (caller && waiting.has(caller.id)) return
    const all = found(caller)
    settleAll(all)
    if (caller && all.length === atOnce) waiting.add(caller.id)
  }

  async function work() {
    await pause()
    while (isConnected()) {
      const all = found()
      if (!all.length) return
      while (all.length && isConnected()) {
        const settleSome = () => {
          const end = performance.now() + slice
          while (all.length && performance.now() < end) settleAll(all.splice(0, 1))
        }
        const hasWorked = await inTurn([], async () => {
          await pause()
          return !isConnected() || alone(settleSome)
        })
        if (!hasWorked) await pause(rest)
      }
    }
  }
  asTimePasses((caller) => {
    if (caller) settleFound(caller)
    if (isWorking) return
    const others = found()
    // Where little happens, everything is as it has to be at once.
    if (others.length <= few) {
      waiting.clear()
      return settleAll(others)
    }
    isWorking = true
    const working = work()
      .catch((error: unknown) => tellTrouble('What is due for many can’t go on:', error))
      .finally(() => {
        isWorking = false
        waiting.clear()
        underWay.delete(working)
      })
    underWay.add(working)
  })
  settlings.push(() => settleFound())
  return { settleFound, settleOne: (due: Due) => putOff.has(due) || settleAll([due]) }
}

/**
 * For what falls due for many at once, as pay on a payday: the first hundred of the caller's own are settled before
 * they are answered, all other a few at a time between the requests, so that nobody waits for it. `find` tells what is
 * due, the caller's or anybody's, in words that stay the same; `settle` must look whether it still is. Answers what
 * settles the caller's or anybody's first hundred right away.
 */
export const settleInParts = <Due>(find: Find<Due>, settle: (due: Due) => unknown) => settling(find, settle).settleFound

const passers = new Map<string, (id: string) => unknown>()

/** Whoever opens one record finds it as time has left it, also while thousands wait for their turn. */
export const letPass = (table: string, id: string) => depth || passers.get(table)?.(id)

/**
 * For records whose `due_time` tells when time acts on them: the caller's own, whom one of the columns names, and
 * everybody's.
 */
export function whenDue(table: string, owners: string[], pass: (id: string) => void) {
  const isDue = `FROM ${name(table)} WHERE due_time <= ?`
  const dueIds = (most: number, of = '', ...owner: string[]) =>
    db
      .all<{ id: string }>(`SELECT id ${isDue} ${of} ORDER BY due_time LIMIT ?`, now(), ...owner, most)
      .map(({ id }) => id)
  const isStillDue = (id: string) => !!db.one(`SELECT 1 ${isDue} AND id = ?`, now(), id)
  const { settleFound, settleOne } = settling(
    (most, caller) =>
      caller ? owners.flatMap((owner) => dueIds(most, `AND ${name(owner)} = ?`, caller.id)) : dueIds(most),
    (id) => {
      if (!isStillDue(id)) return
      pass(id)
      // It would be found again and again.
      if (isStillDue(id)) throw new Error(`Time has come for ${id} of ${table}, and nothing has changed.`)
    },
  )
  passers.set(table, (id) => isStillDue(id) && settleOne(id))
  return settleFound
}
