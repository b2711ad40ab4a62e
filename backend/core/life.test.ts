/*
 * Takes one row through a small table of steps in an in-memory database, and checks which requests
 * move it and which are refused. The expectations form one sequence: the refused calls come first
 * and must leave the row as it was, then a publish and a timed close carry it from state 0 to 2.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Caller } from './caller'
import { connect, db, disconnect } from './database'
import { life } from './life'
import { refuse } from './refuse'

interface Job {
  id: string
  owner: string
  state: number
  pay: number
}

const caller = (id: string): Caller => ({ id, staffId: '', phone: '', roles: [] })
const [owner, stranger] = [caller('owner'), caller('stranger')]

const jobs = life({ table: 'jobs', column: 'state', who: { owner: (job: Job, me: Caller) => job.owner === me.id } }, [
  {
    from: 0,
    request: 'publish',
    who: 'owner',
    to: 1,
    // Zero, a missing pay and a text that is no number all end as falsy here, so each is refused.
    does: (_job, { pay }) => ({ pay: Number(pay) || refuse('没有酬劳。') }),
  },
  { from: [0, 1], request: 'withdraw', who: 'owner', to: 9 },
  { from: 1, request: 'close', who: 'time', to: 2 },
])

beforeAll(() => {
  connect(':memory:')
  db.layOut('CREATE TABLE jobs (id TEXT PRIMARY KEY, owner TEXT, state INTEGER, pay INTEGER) STRICT')
  db.insert('jobs', { id: '1', owner: 'owner', state: 0, pay: 0 })
})
afterAll(disconnect)

test('a record takes the listed steps and no others', () => {
  expect(() => jobs.ask(stranger, '1', 'publish', { pay: 5 })).toThrow('没有权限')
  expect(() => jobs.ask(owner, '1', 'publish', { pay: 0 })).toThrow('没有酬劳')
  expect(() => jobs.pass('1', 'close')).toThrow('状态已变化')
  // The publish with pay 0 had already written state 1 when it was refused, so this 0 shows the
  // rollback.
  expect(db.one('SELECT state, pay FROM jobs')).toEqual({ state: 0, pay: 0 })

  expect(jobs.ask(owner, '1', 'publish', { pay: 5 })).toMatchObject({ state: 1, pay: 5 })
  expect(() => jobs.ask(owner, '1', 'publish', { pay: 6 })).toThrow('状态已变化')
  // State 1 would fit, but a step of time is ruled out for a caller before the state is looked at.
  expect(() => jobs.ask(owner, '1', 'close')).toThrow('没有权限')
  expect(jobs.pass('1', 'close')).toMatchObject({ state: 2, pay: 5 })
  expect(() => jobs.ask(owner, '1', 'withdraw')).toThrow('状态已变化')
})
