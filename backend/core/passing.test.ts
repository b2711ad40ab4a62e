import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { people, signedRequest, startBackend } from '../testing'
import { db } from './database'
import { alone, asTimePasses, settleInParts, takeTroubles } from './passing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const rename = (name: string) => db.update('staff', people.newcomer.staffId, { name })
const nameNow = () => db.one<{ name: string }>('SELECT name FROM staff WHERE id = ?', people.newcomer.staffId)!.name

test('one record’s trouble with time is undone, rests a minute, and spoils nobody’s request', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  let [failures, later] = [0, 0]
  let broken = true
  asTimePasses(() => {
    for (const name of ['甲', '乙']) {
      alone(() => {
        rename(name)
        if (name === '乙' && broken) throw new Error(`no ${++failures}`)
      })
    }
  })
  asTimePasses(() => void later++)
  const ask = () => backend.call(people.talent, 'GET /user/getStaff')
  expect([(await ask()).success, (await ask()).success]).toEqual([true, true])
  expect([failures, later, nameNow()]).toEqual([1, 2, '甲'])
  expect(takeTroubles()).toHaveLength(1)
  expect(log).toHaveBeenCalledOnce()

  broken = false
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 61_000)
  await ask()
  vi.restoreAllMocks()
  expect(nameNow()).toBe('乙')
})

test('of what falls due for many, the caller’s own is settled before the answer and all other between requests', async () => {
  const open = [...Array.from({ length: 300 }, (_, at) => `${at}`), people.talent.id]
  const settle = (who: string) => {
    const until = performance.now() + 2
    while (performance.now() < until);
    if (open.includes(who)) open.splice(open.indexOf(who), 1)
  }
  settleInParts((caller) => open.filter((who) => !caller || who === caller.id).slice(0, 100), settle)
  /** As a phone does, which doesn't wait for the others. */
  const ask = (who: typeof people.talent) => {
    const { path, ...request } = signedRequest('GET /user/getStaff', {}, backend.tokenOf(who))
    return fetch(backend.url + path, request)
  }
  await ask(people.talent)
  expect(open).not.toContain(people.talent.id)
  const left = open.length
  expect(left).toBeGreaterThan(200)
  await ask(people.newcomer)
  expect(open.length).toBeGreaterThan(left - 100)
  await expect.poll(() => open.length, { timeout: 10_000 }).toBe(0)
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
