/*
 * Runs `$db` against real SQLite files through libsql, in place of the phone's database. `$db`
 * opens and closes the database around each statement, so the data has to live in a file: one in
 * memory would be empty at the next statement. Each test has its own folder, removed afterwards.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import Sqlite from 'libsql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openDatabase, provideDatabase, type Row } from '@/platform/database'
import { $db } from './db'

/**
 * Has to run while the module loads, before `beforeEach` provides a database. The error is caught
 * here and looked at in the last test.
 */
const inBrowser = openDatabase('uni', '_doc/uni.db').catch((error: Error) => error)

let folder = ''

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'messages-'))
  provideDatabase({
    async openDatabase(_name, path) {
      // `basename` cuts off `_doc/`, a folder that doesn't exist in the temporary one.
      const file = new Sqlite(join(folder, basename(path)))
      return {
        execute: async (statement, values = []) => file.prepare(statement).run(values),
        select: async (statement, values = []) => file.prepare(statement).all(values) as Row[],
        isOpen: () => file.open,
        close: async () => void file.close(),
      }
    },
  })
})
afterEach(() => rmSync(folder, { recursive: true }))

const ids = (rows: Row[] | Error) => (rows instanceof Error ? rows : rows.map((row) => row.id))

test('adds records, brings known ones up to date and deletes them', async () => {
  await $db.initTable()
  // A second call must do no harm, since the table and its index are created only if they don't
  // exist.
  await $db.initTable()
  await $db.insert('sms', [
    { id: 1, code: 'a', title: `O'Neil "x"; drop table sms`, strange: 'y' },
    { id: 2, code: 'b' },
  ])
  // The id is known, so the insert is ignored and the update does the work. It skips fields that
  // are undefined, which is why `code` stays "a".
  await $db.insert('sms', [{ id: 1, content: 'new', code: undefined }])
  // Every column is text: the id 1 comes back as "1", and `param`, which was never given, as an
  // empty text.
  expect(await $db.queryById('sms', 1)).toMatchObject([
    { id: '1', code: 'a', title: `O'Neil "x"; drop table sms`, content: 'new', param: '' },
  ])
  await $db.delete('sms', 1)
  expect(ids(await $db.select('sms'))).toEqual(['2'])
  expect($db.isOpen()).toBe(false)
})

test('selects by all conditions, in order and in pages', async () => {
  await $db.initTable()
  const two = (number: number) => `${number}`.padStart(2, '0')
  // Written from 45 down to 01, so the right order can only come from sorting. The padding makes
  // texts sort like numbers.
  await $db.insert(
    'sms',
    Array.from({ length: 45 }, (_, index) => ({ id: two(45 - index), code: index % 2, type: index % 3 })),
  )
  const wanted = (first: number, length: number) => Array.from({ length }, (_, index) => two(first + index))
  expect(ids(await $db.select('sms', {}, 'id'))).toEqual(wanted(1, 10))
  // Page 2 with 20 rows skips (2 - 1) * 20 = 20 and begins at 21.
  expect(ids(await $db.select('sms', {}, 'id', 2, 20))).toEqual(wanted(21, 20))
  // Odd indexes that 3 divides are 3, 9, 15, 21, 27, 33 and 39: seven rows, and fewer if a
  // condition were dropped from neither.
  expect(await $db.select('sms', { code: 1, type: 0 }, '', 1, 50)).toHaveLength(7)
})

test('names from outside never reach a statement', async () => {
  await $db.initTable()
  await $db.insert('sms', [{ id: 1 }])
  // The table isn't among the listed ones, so the call returns before a statement is built.
  await $db.insert('sqlite_master', [{ id: 2 }])
  await $db.delete('sms where 1 = 1 --', 1)
  await $db.update('sms', { id: 1, 'title = 1 --': 'x' })
  expect(await $db.select('sms', { '1 = 1 or id': 5 })).toEqual([])
  // An unknown order is left out, and the rows come unsorted.
  expect(ids(await $db.select('sms', {}, 'id; drop table sms'))).toEqual(['1'])
})

test('a failed statement answers with its error, and the next one works', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  // Both are started together: the second waits in the queue and must run although the first one
  // failed.
  const [failed, next] = await Promise.all([$db.selectSql('select * from nothing'), $db.selectSql('select 1 as one')])
  expect(failed).toBeInstanceOf(Error)
  expect(next).toEqual([{ one: 1 }])
  expect(log).toHaveBeenCalledWith('sqlFail', 'select * from nothing', failed)
  log.mockRestore()
})

test('a device without a database says so', async () => {
  expect(await inBrowser).toMatchObject({ message: 'This device has no SQL database' })
})
