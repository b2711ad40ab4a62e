/*
 * Publishes one small task, copies it 5000 times straight into the database, moves the clock on
 * twelve days so that the copies fall due, and keeps asking as other people until none is open.
 * The helper ask times each request over HTTP, so a wait includes the time in which the server was
 * busy with something else. Order matters: the money is topped up before budgets are frozen, and
 * the clock moves only once the copies are stored.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { taskStates } from '../../../contract/tasks/tasks'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { topUp } from '../../core/movements'
import { advanceClock, msOf, people, signedRequest, startBackend } from '../../testing'
import { playedWork } from '../../testing/playedWork'
import { freezeBudget } from './taskFunds'
import { taskById } from './tasks'

const { merchant, talent, newcomer } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())
const { publish } = playedWork(() => backend)

const many = 5000

/** As a phone does, which doesn't wait until everybody else is served. */
async function ask(who: { id: string }, name: string, sent = {}) {
  const { path, ...request } = signedRequest(name, sent, backend.tokenOf(who))
  const asked = performance.now()
  const answer = await fetch(backend.url + path, request)
  const { result } = (await answer.json()) as { result: Record<string, unknown> }
  return { wait: performance.now() - asked, result }
}

test('thousands of tasks of one merchant end together, and nobody waits for it', async () => {
  const task = taskById(await publish({ employed_num: 1, minimum_wage: '0.1' }))
  topUp({ key: newId(), cents: task.total * many, merchant: merchant.id, title: '充值' })
  // A copy needs an id, a number and a frozen budget of its own; the queries below find the copies
  // by the M.
  const add = (number: number) => {
    const copy = { ...task, id: newId(), task_number: `M${number}` }
    db.insert('tasks', copy)
    freezeBudget(copy)
  }
  for (let at = 0; at < many; at += 100) {
    db.transaction(() => Array.from({ length: 100 }, (_, further) => add(at + further)))
    // The lines to the back end end when nothing moves for long.
    await new Promise(setImmediate)
  }
  const copies = "FROM tasks WHERE task_number LIKE 'M%' -- reads all: a test\n"
  const [last, other] = db.all<{ id: string }>(`SELECT id ${copies} ORDER BY id DESC LIMIT 2`)
  const open = () => db.one<{ count: number }>(`SELECT count(*) AS count ${copies} AND due_time IS NOT NULL`)!.count
  advanceClock(msOf('12d'))

  const begun = performance.now()
  const waits = [(await ask(merchant, 'GET /user/getStaff')).wait]
  // At least 2501 must still be open after the first answer, else the work was done in one go and
  // the waits would prove little.
  expect(open()).toBeGreaterThan(many / 2)
  // Whoever opens one whose turn hasn't come sees it as it has to be.
  expect((await ask(merchant, 'POST /task/info/query', last)).result.task_status).toBe(taskStates.finished)
  const opened = await ask(talent, 'GET /user/tasks/findTaskInfo', { taskId: other!.id })
  expect(opened.result.task_status).toBe(taskStates.finished)
  while (open()) {
    for (const who of [newcomer, merchant]) waits.push((await ask(who, 'GET /user/getStaff')).wait)
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
  // If everything took 8 seconds, the longest single wait would have to stay under 2.
  expect(Math.max(...waits)).toBeLessThan((performance.now() - begun) / 4)
  const unspent = 'SELECT sum(frozen) AS cents FROM task_balances WHERE task_id IN'
  // SQL sums no rows to null, so 0 also shows that the copies have balance rows.
  expect(db.one(`${unspent} (SELECT id ${copies})`)).toEqual({ cents: 0 })
}, 120_000)
