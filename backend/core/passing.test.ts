/*
 * Drives what time does to records through real requests to one started backend, and counts what
 * was done and for whom. Tests register work with `asTimePasses` or `whenDue`, move the clock or
 * write something, ask, and look at the rows left, the newcomer's name or the troubles told.
 * Registered work and tables outlive their test, as nothing takes them away again, so each kind
 * needs a name of its own.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { advanceClock, people, signedRequest, startBackend } from '../testing'
import { db } from './database'
import { alone, asTimePasses, everybodySettled, whenDue } from './passing'
import { refuse } from './refuse'
import { takeTroubles } from './troubles'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const rename = (name: string) => db.update('staff', people.newcomer.staffId, { name })
const nameNow = () => db.one<{ name: string }>('SELECT name FROM staff WHERE id = ?', people.newcomer.staffId)!.name

const ask = () => backend.call(people.talent, 'GET /user/getStaff')

/** Records of a kind of their own, all of them due, and who still has some. */
function chores(kind: string, owners: string[], pass: (owner: string) => void) {
  db.layOut(`CREATE TABLE ${kind} (id TEXT PRIMARY KEY, owner TEXT NOT NULL, due_time TEXT NOT NULL) STRICT;
    CREATE INDEX ${kind}_due ON ${kind} (due_time); CREATE INDEX ${kind}_of ON ${kind} (owner, due_time)`)
  db.transaction(() => owners.forEach((owner, at) => db.insert(kind, { id: `${at}`, owner, due_time: '2026-01-01' })))
  const open = () => db.all<{ owner: string }>(`SELECT owner FROM ${kind} ORDER BY rowid`).map(({ owner }) => owner)
  whenDue(kind, { own: 'owner = ?' }, ({ id }) => {
    pass(db.one<{ owner: string }>(`SELECT owner FROM ${kind} WHERE id = ?`, id)!.owner)
    // A row that stayed would still be due: after a thousand passes `whenDue` would throw, and all
    // of it would be undone.
    db.remove(kind, id)
  })
  return open
}

test('whatever can’t happen in time is undone, rests an hour, and is in nobody’s way', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  // More than are looked up at a time, and before all others.
  const broken = Array.from({ length: 150 }, (_, at) => `${at}`)
  let failures = 0
  // '甲' stands behind 150 that fail. Once the first hundred have failed, the next search may read
  // 200 rows, and so gets past them to the other 50 and '甲'.
  const open = chores('broken_chores', [...broken, '甲'], (name) => {
    rename(name)
    if (broken.includes(name)) throw new Error(`no ${++failures}`)
  })
  expect((await ask()).success).toBe(true)
  await everybodySettled()
  await ask()
  // More than 150 failures would mean that one was tried again too early. The broken renames were
  // rolled back, so the name is '甲'.
  expect([failures, nameNow(), open()]).toEqual([150, '甲', broken])
  expect(takeTroubles()).not.toHaveLength(0)

  // From here on `pass` succeeds, but the failed ones are left out of each search until the hour
  // is over.
  broken.length = 0
  advanceClock(3_600_000)
  await ask()
  await everybodySettled()
  expect([failures, open()]).toEqual([150, []])
  log.mockRestore()
})

test('a search for what is due that has trouble rests a minute, and the next one goes on', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  let [searches, later] = [0, 0]
  asTimePasses(() => {
    searches++
    throw new Error('no')
  })
  // Registered behind the one that throws, so it also shows that a trouble doesn't end the round.
  asTimePasses(() => void later++)
  for (const _second of [1, 2]) {
    advanceClock(1000)
    expect((await ask()).success).toBe(true)
  }
  expect([searches, later, takeTroubles().length]).toEqual([1, 2, 1])
  log.mockRestore()
})

test('nobody looks twice in one second, unless something was written or undone', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  let looks: (string | undefined)[] = []
  asTimePasses((caller) => void looks.push(caller?.id))
  const looksOf = async (act: () => unknown) => {
    looks = []
    await act()
    await ask()
    return looks.length
  }
  await ask()
  expect(await looksOf(() => {})).toBe(0)
  expect(await looksOf(() => rename('丁'))).toBe(1)
  const undone = () => db.transaction(() => (rename('戊'), refuse('no')))
  // The rename is rolled back, yet it has to count as a change, or the caller would pass for
  // already served.
  expect(await looksOf(() => expect(undone).toThrow('no'))).toBe(1)
  expect(await looksOf(() => advanceClock(1000))).toBe(1)
  // Seconds are compared for being equal, not for being later, so a clock set back makes everybody
  // look again too.
  expect(await looksOf(() => advanceClock(-1000))).toBe(1)
  await backend.call(people.merchant, 'GET /user/getStaff')
  expect(looks.at(-1)).toBe(people.merchant.id)
  vi.useRealTimers()
})

test('of all that falls due for many, the caller’s own is settled before the answer and the rest between requests', async () => {
  // Twelve kinds of 31 rows make 372, at 2 ms each about 744 ms of work. The talent's rows go in
  // last, so it is the search by owner that brings them forward.
  const owners = [...Array.from({ length: 30 }, (_, at) => `${at}`), people.talent.id]
  const kinds = Array.from({ length: 12 }, (_, at) =>
    chores(`chores_${at}`, owners, () => {
      const until = performance.now() + 2
      while (performance.now() < until);
    }),
  )
  const open = () => kinds.flatMap((all) => all())
  /** As a phone does, which doesn't wait for the others. */
  const ask = (who: typeof people.talent) => {
    const { path, ...request } = signedRequest('GET /user/getStaff', {}, backend.tokenOf(who))
    return fetch(backend.url + path, request)
  }
  await ask(people.talent)
  expect(open()).not.toContain(people.talent.id)
  const left = open().length
  expect(left).toBeGreaterThan(200)
  await ask(people.newcomer)
  // The newcomer owns none of these rows. What has gone meanwhile went in background slices of 10
  // ms, about five rows each.
  expect(open().length).toBeGreaterThan(left - 50)
  await expect.poll(() => open().length, { timeout: 10_000 }).toBe(0)
})

test('whoever gets over a failure that has ended the whole transaction writes nothing more', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  // `alone` swallows the error, so `work` goes on after its transaction has ended. A rename let
  // through now would stay, with nothing left to undo it.
  const work = () => {
    // As a full disk does.
    alone(() => db.layOut('ROLLBACK'))
    rename('丙')
  }
  expect(() => db.transaction(work)).toThrow('ended before its time')
  expect(nameNow()).not.toBe('丙')
  expect(takeTroubles()).toHaveLength(1)
  log.mockRestore()
})
