/*
 * Registers table layouts in a jumbled order, opens a new database file with them and reads a row
 * back, which works only if the steps were sorted first.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { db } from './database'
import { closeDatabase, openDatabase, schema } from './schema'

const folder = mkdtempSync(join(tmpdir(), 'tarvo-'))
afterEach(() => {
  closeDatabase()
  rmSync(folder, { recursive: true })
})

test('a column is renamed that the old steps of a record loaded later still name', () => {
  // Runs last although registered first: the undated lists create `name` and rename it to
  // `called`, January inserts Mimi there, then February renames it.
  schema('2027-02-01 10:00 cats', ['ALTER TABLE cats RENAME COLUMN called TO nickname'])
  schema('2027-01-01 10:00 cats', ["INSERT INTO cats (called) VALUES ('Mimi')"])
  schema('cats', ['CREATE TABLE cats (name TEXT)'])
  schema('catNames', ['ALTER TABLE cats RENAME COLUMN name TO called'])
  openDatabase(join(folder, 'tarvo.db'), () => {})
  expect(db.all('SELECT nickname FROM cats')).toEqual([{ nickname: 'Mimi' }])
})
