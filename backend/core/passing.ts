import { setTimeout } from 'node:timers/promises'
import type { Caller } from './caller'
import { now } from './clock'
import { changesMade, db, isConnected, name, type Value } from './database'
import { kept } from './kept'
import { withTheData } from './memory'
import { Refusal } from './refuse'
import { tellTrouble } from './troubles'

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

/** In which second and after which change nothing more was due, and to whom. */
let calm = { since: '', callers: new Set<string>() }
withTheData(() => (calm.since = ''))

/**
 * Looks once a second for each caller, and whenever something was written. Where even the search for what is due has
 * trouble, it is tried again a minute later, not at each request.
 */
export function letTimeAct(caller?: Caller) {
  const [since, who] = [`${now()} ${changesMade()}`, caller?.id ?? '']
  if (calm.since !== since) calm = { since, callers: new Set() }
  if (calm.callers.has(who)) return
  calm.callers.add(who)
  for (const passing of passings) {
    if (passing.restsUntil > Date.now()) continue
    if (!alone(() => passing.act(caller))) passing.restsUntil = Date.now() + rest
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

/** What can't be settled rests until the hour is over, so that it stands in nobody's way. */
const failed = kept('1h', () => new Set<string>())

/** Does what is due for one record, which is named by `what`. */
export function settle(what: string, act: () => void) {
  if (!failed().has(what) && !alone(() => undisturbed(act))) failed().add(what)
}

/** How much is looked up at a time. */
const atOnce = 100
/** What of others one request settles itself. */
const few = 5
/** How long others are then settled at a time, in ms, and how long requests have the machine for themselves. */
const slice = 10
const pause = (ms = 10) => setTimeout(ms, undefined, { ref: false })

/** Finds the first hundred of a kind that are due, the caller's or anybody's: each of them as what settles it. */
type Find = (caller?: Caller) => (() => void)[]

/** The kinds of which more is due than one request settles, with the callers who had a hundred of their own. */
const behind = new Map<Find, Set<string>>()
withTheData(() => behind.clear())

function settleSome(find: Find) {
  const end = performance.now() + slice
  const all = find()
  if (!all.length) behind.delete(find)
  for (const settleOne of all) if (performance.now() < end) settleOne()
}

let catchingUp: Promise<void> | undefined
/** Tests look at money when everybody has been paid. */
export const everybodySettled = () => catchingUp

/** All kinds share the pauses: with a slice for each between two of them, requests would wait. */
async function catchUp() {
  try {
    while (behind.size) {
      for (const find of behind.keys()) {
        await pause()
        if (!isConnected()) return
        if (!alone(() => settleSome(find))) await pause(rest)
      }
    }
  } finally {
    catchingUp = undefined
  }
}

function settleFound(find: Find, caller?: Caller) {
  const served = behind.get(find)
  // The rest of theirs is settled in the background, or each of their requests would wait for it.
  if (caller && served?.has(caller.id)) return
  const all = find(caller)
  all.forEach((settleOne) => settleOne())
  if (caller && all.length >= atOnce) served?.add(caller.id)
}

function letKindPass(find: Find, caller?: Caller) {
  if (!behind.has(find)) {
    const all = find()
    // Where little happens, everything is as it has to be at once.
    if (all.length <= few) return all.forEach((settleOne) => settleOne())
    behind.set(find, new Set())
    catchingUp ??= catchUp()
  }
  if (caller) settleFound(find, caller)
}

/** Lets a day pass for everybody at once, for whoever plays a longer time: nobody else asks meanwhile. */
export function letDayPass() {
  letTimeAct()
  for (const find of behind.keys()) while (find().length) settleFound(find)
}

const passers = new Map<string, ((id: string) => void)[]>()

/** Whoever opens one record finds it as time has left it, also while thousands wait for their turn. */
export const letPass = (table: string, id: string) => depth || passers.get(table)?.forEach((pass) => pass(id))

interface Waiting<Column extends string> {
  /** The condition on rows that are the caller's, whose id it wants. Of several, one is enough. */
  own: string | string[]
  /** The condition on rows for which time has come, with its values: their `due_time`, unless something else is said. */
  due?: () => [condition: string, ...values: Value[]]
  /** Rows that have these columns in common are settled together: each by itself, unless something else is said. */
  by?: Column[]
}

/**
 * For records on which time acts, as pay on a payday:
 *
 *     whenDue('experts', { own: 'user_id = ?', due: () => ['release_date < ?', today()] }, ({ id }) => release(id))
 *
 * The first hundred of the caller's own are settled before they are answered, all others a few at a time between the
 * requests, so that nobody waits for it. Whatever is found is looked at again before `pass` gets it, which happens until
 * it isn't due any more. Answers what settles the caller's or anybody's first hundred right away.
 */
export function whenDue<Column extends string = 'id'>(
  table: string,
  { own, due = () => ['due_time <= ?', now()], by = ['id' as Column] }: Waiting<Column>,
  pass: (found: Record<Column, string>) => unknown,
) {
  type Found = Record<Column, string>
  const nameOf = (found: Found) => `${table} ${JSON.stringify(found)}`

  function search(condition: string, ...values: Value[]) {
    const [isDue, ...moments] = due()
    const sql = `SELECT DISTINCT ${by.join(', ')} FROM ${name(table)} WHERE ${isDue} AND ${condition} LIMIT ?`
    const found = db.all<Found>(sql, ...moments, ...values, atOnce + failed().size)
    return found.filter((one) => !failed().has(nameOf(one))).slice(0, atOnce)
  }

  const same = by.map((column) => `${column} = ?`).join(' AND ')
  const isDue = (found: Found) => search(same, ...by.map((column) => found[column])).length > 0

  function passWhileDue(found: Found) {
    for (let left = 1000; isDue(found); left--) {
      if (!left) throw new Error(`Time has come for ${nameOf(found)}, and nothing changes.`)
      pass(found)
    }
  }
  const settleOne = (found: Found) => settle(nameOf(found), () => passWhileDue(found))

  const find: Find = (caller) => {
    const all = caller ? [own].flat().flatMap((condition) => search(condition, caller.id)) : search('true')
    return all.map((found) => () => settleOne(found))
  }
  asTimePasses((caller) => letKindPass(find, caller))
  const passOne = (id: string) => isDue({ id } as Found) && settleOne({ id } as Found)
  if (by.includes('id' as Column)) passers.set(table, [...(passers.get(table) ?? []), passOne])
  return (caller?: Caller) => settleFound(find, caller)
}
