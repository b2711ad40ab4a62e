/*
 * Checks the generic table endpoints against a small notes table that is registered under three
 * codes with different rules. The backend starts once, and one row each for talent and merchant is
 * stored before the tests. All tests share these rows and run in order: the last one renames and
 * finally deletes the row of talent, so tests that need it have to stand before that.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { roles } from '../../../contract/people/roles'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import type { TableRules } from '../../core/tableRules'
import { people, startBackend } from '../../testing'
import { short } from '../../testing/wholeReads'
import { table } from './tables'

const { talent, merchant, agent } = people

schema('notes', [
  `CREATE TABLE notes (
    id TEXT PRIMARY KEY, user_id TEXT NOT NULL, title TEXT NOT NULL UNIQUE, kind INTEGER, secret TEXT, create_time TEXT
  ) STRICT`,
])
short.add('notes')
/**
 * The secret column is set by defaults but named in no list, so it stands for what must neither be
 * shown, searched nor changed.
 */
const rules: TableRules = {
  table: 'notes',
  columns: ['title', 'kind', 'create_time'],
  owner: (caller) => ({ user_id: caller.id }),
  add: ['title', 'kind'],
  edit: ['title'],
  long: { title: 300 },
  unique: ['title'],
  delete: true,
  texts: { kind: 'dict_sqcc_departure_city' },
  defaults: () => ({ secret: 'hidden' }),
  check: ({ title }) => void (title === '违禁' && refuse('标题不合适。')),
}
table('BJ', rules)
table('GZ', { ...rules, edit: ['title'], keptBy: [roles.operations] })
// Spreading the rules would carry their rights along, so add, edit and delete are taken back one
// by one.
table('GK', { ...rules, open: true, add: undefined, edit: undefined, delete: undefined })

let backend: Awaited<ReturnType<typeof startBackend>>
let mine: string
// One row is sent with its values side by side and the other inside fields, so both shapes of a
// request have to work for the tests to find their rows.
beforeAll(async () => {
  backend = await startBackend()
  mine = (await backend.call(talent, 'POST /application/add', { code: 'BJ', title: '北京 100%', kind: 110000 })).result
    .id
  await backend.call(merchant, 'POST /application/add', { code: 'BJ', fields: { title: '上海', kind: 310000 } })
})
afterAll(() => backend.stop())

/**
 * Turns a refusal into a word, so that a refused search cannot be mistaken for one that finds
 * nothing.
 */
const titles = async (who: typeof talent | undefined, code: string, more = {}) => {
  const { success, result } = await backend.call(who, 'POST /application/pageList', { code, ...more })
  return success ? result.records.map(({ title }) => title) : 'refused'
}
/**
 * The cast lets a test send operators that the type does not allow.
 */
const like = (value: unknown, fieldName = 'title', compareSymbols = 'like') => ({
  searchFields: [{ fieldName, compareSymbols: compareSymbols as 'like', value }],
})

test('everybody sees their own rows, and all of an open table', async () => {
  const { result } = await backend.call(talent, 'GET /application/queryById', { code: 'BJ', id: mine })
  expect(result).toEqual({
    id: mine,
    title: '北京 100%',
    kind: 110000,
    kind_name: '北京市',
    create_time: expect.any(String),
  })
  expect(await titles(merchant, 'BJ')).toEqual(['上海'])
  // The same two rows are read through another code, without signing in.
  expect(await titles(undefined, 'GK')).toEqual(['上海', '北京 100%'])
  expect((await backend.call(undefined, 'GET /application/list', { code: 'BJ' })).code).toBe(401)
  // Somebody else's row looks like one that does not exist: the answer is null.
  expect((await backend.call(merchant, 'GET /application/queryById', { code: 'BJ', id: mine })).result).toBeNull()
})

// Talent owns a single row in this table, so a search gives that title, nothing, or a refusal. As
// a wildcard the underscore would match '北京 100%'; as a plain character it does not occur there.
test.each([
  ['a plain value', { kind: '110000' }, ['北京 100%']],
  ['a filter left open', { kind: '', ...like('') }, ['北京 100%']],
  ['a part of a text', like('京'), ['北京 100%']],
  ['a percent sign that is only a character', like('%'), ['北京 100%']],
  ['an underscore that is only a character', like('_'), []],
  ['a value that looks like SQL', like("' OR '1'='1"), []],
  ['a plain value that looks like SQL', { title: "x' OR 1=1 --" }, []],
  ['a hidden column', like('hidden', 'secret'), 'refused'],
  ['the owner column', { user_id: merchant.id }, 'refused'],
  ['a column that is SQL', like('1', 'title = title OR 1'), 'refused'],
  ['an unknown operator', like('1', 'title', '= 1 OR title ='), 'refused'],
  ['more filters than a list takes', { searchFields: Array(21).fill(like('京').searchFields[0]) }, 'refused'],
  ['a page far behind the last one', { pageNo: Number.MAX_SAFE_INTEGER }, []],
  ['hidden columns to list', { listFields: ['title', 'secret'] }, 'refused'],
  ['a table by its real name', { code: 'notes' }, 'refused'],
  ['a value that is no text', { title: { a: 1 } }, 'refused'],
])('a search by %s', async (_what, search, found) => {
  expect(await titles(talent, 'BJ', search)).toEqual(found)
})

test('what staff keep is read by its owner, and changed by staff only', async () => {
  // Sends the title that the row already has, so even the edit that succeeds leaves it as the
  // other tests expect, and a row does not clash with itself.
  const edit = async (who: typeof talent) =>
    (await backend.call(who, 'POST /application/edit', { code: 'GZ', id: mine, title: '北京 100%' })).success
  expect([await titles(talent, 'GZ'), await titles(merchant, 'GZ')]).toEqual([['北京 100%'], ['上海']])
  expect(await titles(agent, 'GZ')).toEqual(['上海', '北京 100%'])
  expect([await edit(talent), await edit(merchant), await edit(agent)]).toEqual([false, false, true])
})

test('rows change only within their rules', async () => {
  const edit = (who: typeof talent, changes: object) =>
    backend.call(who, 'POST /application/edit', { code: 'BJ', id: mine, ...changes })
  // Reads the database directly, because the endpoints would not show the owner or the secret.
  const stored = () => db.one('SELECT user_id, title, kind, secret FROM notes WHERE id = ?', mine)
  const before = stored()

  // In turn: a stranger's edit, a title that check refuses, a special text, a title already taken,
  // and columns that edit does not name.
  for (const [who, changes] of [
    [merchant, { title: '别人的' }],
    [talent, { title: '违禁' }],
    [talent, { title: 'setEmptyZor' }],
    [talent, { title: '上海' }],
    [talent, { user_id: merchant.id, kind: 1, secret: 'x' }],
  ] as const) {
    // The reply is not looked at; what counts is that the row stays the same.
    await edit(who, changes)
    expect(stored()).toEqual(before)
  }
  // The limit is inclusive: 301 characters are refused and 300 are stored.
  expect((await edit(talent, { title: '长'.repeat(301) })).success).toBe(false)
  expect((await edit(talent, { title: '长'.repeat(300) })).success).toBe(true)
  expect((await edit(talent, { title: '南京' })).result.title).toBe('南京')

  // Adding with an id that exists must not take over the row behind it.
  const again = await backend.call(merchant, 'POST /application/add', { code: 'BJ', id: mine, title: '抢占' })
  expect(again.success).toBe(false)
  // A clash is reported across owners, but with nothing except the id. A column that is not listed
  // as unique cannot be asked about, or its values could be guessed this way.
  const clash = await backend.call(merchant, 'POST /application/isOnly', { code: 'BJ', ...like('南京', 'title', '=') })
  expect(clash.result).toEqual([{ id: mine }])
  const guess = await backend.call(merchant, 'POST /application/isOnly', { code: 'BJ', ...like('110000', 'kind', '=') })
  expect(guess.success).toBe(false)
  expect((await backend.call(talent, 'POST /application/add', { code: 'GK', title: '新' })).success).toBe(false)

  // The stranger has to try first, while the row still exists.
  expect((await backend.call(merchant, 'DELETE /application/delete', { code: 'BJ', id: mine })).success).toBe(false)
  expect((await backend.call(talent, 'DELETE /application/delete', { code: 'BJ', id: mine })).success).toBe(true)
  expect(await titles(undefined, 'GK')).toEqual(['上海'])
})
