import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { advanceClock, people, signedRequest, startBackend } from '../testing'
import { db } from './database'
import { alone, asTimePasses, everybodySettled, settleInParts } from './passing'
import { takeTroubles } from './troubles'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const rename = (name: string) => db.update('staff', people.newcomer.staffId, { name })
const nameNow = () => db.one<{ name: string }>('SELECT name FROM staff WHERE id = ?', people.newcomer.staffId)!.name

const ask = () => backend.call(people.talent, 'GET /user/getStaff')

test('whatever can’t happen in time is undone, rests an hour, and is in nobody’s way', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  // More than are looked up at a time, and before all others.
  const broken = Array.from({ length: 150 }, (_, at) => `${at}`)
  const open = [...broken, '甲']
  let failures = 0
  settleInParts(
    (most, caller) => (caller ? [] : open.slice(0, most)),
    (name) => {
      rename(name)
      if (broken.includes(name)) throw new Error(`no ${++failures}`)
      open.splice(open.indexOf(name), 1)
    },
  )
  expect((await ask()).success).toBe(true)
  await everybodySettled()
  await ask()
  expect([failures, nameNow(), open]).toEqual([150, '甲', broken])
  expect(takeTroubles()).not.toHaveLength(0)

  broken.length = 0
  advanceClock(3_600_000)
  await ask()
  await everybodySettled()
  expect([failures, open]).toEqual([150, []])
  log.mockRestore()
})

test('a search for what is due that has trouble rests a minute, and the next one goes on', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  let [searches, later] = [0, 0]
  asTimePasses(() => {
    searches++
    throw new Error('no')
  })
  asTimePasses(() => void later++)
  expect([(await ask()).success, (await ask()).success]).toEqual([true, true])
  expect([searches, later, takeTroubles().length]).toEqual([1, 2, 1])
  log.mockRestore()
})

test('of all that falls due for many, the caller’s own is settled before the answer and the rest between requests', async () => {
  const kinds = Array.from({ length: 12 }, () => [...Array.from({ length: 30 }, (_, at) => `${at}`), people.talent.id])
  for (const open of kinds)
    settleInParts(
      (most, caller) => open.filter((who) => !caller || who === caller.id).slice(0, most),
      (who) => {
        const until = performance.now() + 2
        while (performance.now() < until);
        if (open.includes(who)) open.splice(open.indexOf(who), 1)
      },
    )
  /** As a phone does, which doesn't wait for the others. */
  const ask = (who: typeof people.talent) => {
    const { path, ...request } = signedRequest('GET /user/getStaff', {}, backend.tokenOf(who))
    return fetch(backend.url + path, request)
  }
  await ask(people.talent)
  expect(kinds.flat()).not.toContain(people.talent.id)
  const left = kinds.flat().length
  expect(left).toBeGreaterThan(200)
  await ask(people.newcomer)
  expect(kinds.flat().length).toBeGreaterThan(left - 50)
  await expect.poll(() => kinds.flat().length, { timeout: 10_000 }).toBe(0)
})

test('whoever gets over a failure that has ended the whole transaction writes nothing more', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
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
