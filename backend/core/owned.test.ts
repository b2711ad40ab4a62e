/*
 * Checks against a running backend that rows stay with their owner, that an endpoint's slow
 * preparation runs before its handler, and that texts have a length limit. The tests share one
 * table and run in order: rows left by one are still there in the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { StaffInfo } from '../../contract/people/account'
import { people, startBackend } from '../testing'
import { db } from './database'
import { endpoint } from './endpoint'
import { owned } from './owned'
import { text } from './read'
import { schema } from './schema'

// This has to run as the module loads, before beforeAll starts the backend.
schema('diaries', [
  `CREATE TABLE diaries (id TEXT PRIMARY KEY, writer TEXT NOT NULL, line TEXT NOT NULL) STRICT;
  CREATE INDEX diaries_of_writer ON diaries (writer)`,
])
const diaries = owned<{ id: string; writer: string; line: string }>('diaries', 'writer')
const { talent, merchant } = people
const [talents, merchants] = [diaries.of(talent), diaries.of(merchant)]

const told: string[] = []
const wait = () => new Promise((resolve) => setTimeout(resolve, 5))

// The cast borrows a real endpoint's types, so name and hobby can be sent to a path that exists
// only here.
endpoint(
  'POST /test/diary' as 'POST /user/edit/info',
  {
    for: 'user',
    long: { hobby: 3000 },
    // What this answers reaches the handler as its fourth argument, line: name "a" with hobby "1"
    // is stored as "A1". The wait lets two requests overlap.
    async prepare(caller, sent) {
      await wait()
      told.push(caller.id)
      return text(sent.name).toUpperCase()
    },
  },
  (caller, sent, _phone, line) => {
    diaries.of(caller).add({ line: line + text(sent.hobby) })
    return true
  },
)

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const write = (who: typeof talent | undefined, sent: Partial<StaffInfo>) =>
  backend.call(who, 'POST /test/diary' as 'POST /user/edit/info', sent as { id: string })

test('rows are read, changed and removed by their owner alone', () => {
  const { id, writer } = talents.add({ line: 'first' })
  expect(writer).toBe(talent.id)
  talents.add({ line: 'second' })
  // The writer given here doesn't count: the row becomes the merchant's, which is why the talent's
  // get of it fails below.
  const { id: theirs } = merchants.add({ line: 'theirs', writer: talent.id })

  for (const attempt of [
    () => merchants.get(id),
    () => merchants.change(id, { line: 'mine now' }),
    () => merchants.remove(id),
    () => talents.get(theirs),
    () => talents.get({ id }),
  ]) {
    expect(attempt).toThrow('没有找到这条记录')
  }
  const lines = (rows: { line: string }[]) => rows.map(({ line }) => line)
  expect(lines(talents.all())).toEqual(['second', 'first'])
  // The OR would also match the merchant's row if the owner were just one more condition beside
  // it; "mine" holds the owner's rows alone.
  expect(lines(talents.all("SELECT * FROM mine WHERE line = ? OR line <> ''  ORDER BY id", 'x'))).toEqual([
    'first',
    'second',
  ])
  expect(talents.page({ pageSize: 1 })).toMatchObject({ total: 2, records: [{ line: 'second' }] })
  expect(talents.change(id, { line: 'changed' }).line).toBe('changed')
  talents.remove(id)
  expect(lines(talents.all())).toEqual(['second'])
  // One row of each owner is left, so removeAll below has a foreign row to spare.
  expect(db.all('SELECT * FROM diaries')).toHaveLength(2)
  merchants.removeAll()
  expect(lines(db.all('SELECT * FROM diaries'))).toEqual(['second'])
})

test('slow work comes before the transaction, and only for whoever is let in', async () => {
  expect(await write(undefined, { name: 'a' })).toMatchObject({ code: 401 })
  // Still empty, so the caller without a login was turned away before prepare ran.
  expect(told).toEqual([])
  const answers = await Promise.all([
    write(talent, { name: 'a', hobby: '1' }),
    write(merchant, { name: 'b', hobby: '2' }),
  ])
  expect(answers.map(({ success }) => success)).toEqual([true, true])
  // The newest row comes first, so index 0 passes over "second" from the test before.
  expect([talents.all()[0]!.line, merchants.all()[0]!.line]).toEqual(['A1', 'B2'])
})

test('a text is short unless its endpoint says otherwise', async () => {
  const accepted = async (sent: object) => (await write(talent, sent)).success
  // Both limits are inclusive and count characters: 200 by default, 3000 for hobby through "long".
  // One more fails, also inside a nested list.
  expect(await accepted({ name: '字'.repeat(200), hobby: '字'.repeat(3000) })).toBe(true)
  for (const long of [
    { name: '字'.repeat(201) },
    { hobby: '字'.repeat(3001) },
    { list: [{ name: '字'.repeat(201) }] },
  ]) {
    expect(await accepted(long)).toBe(false)
  }
  expect(await write(talent, { name: 'x'.repeat(80_000) })).toMatchObject({
    message: expect.stringContaining('内容太大'),
  })
})
