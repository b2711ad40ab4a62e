/*
 * Compares the marks kept in marks.txt with those of the lists that the modules hand to schema()
 * as they load, which is why the server is imported for its effect alone. The other tests give
 * layoutProblems small maps from a list's name to its marks, so that each rule about changing a
 * list is tried without touching the real ones.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import '../server'
import { layoutProblems, readMarks } from '../testing/layoutProblems'
import { marks } from './schema'

test('every file of an earlier version opens in this one, laid out as a new one', () => {
  const known = readMarks(readFileSync(join(import.meta.dirname, 'marks.txt'), 'utf8'))
  expect(layoutProblems(known, marks())).toEqual([])
})

const landed = { users: ['a1', 'b2'], '2027-01-05 10:00 users': ['c3'] }

test.each([
  ['nothing is new', landed, []],
  ['a step has changed', { ...landed, users: ['a1', 'xx'] }, ['Step 2 of "users" has changed']],
  ['a step is gone', { ...landed, users: ['a1'] }, ['Step 2 of "users" has changed']],
  ['a list is gone', { users: landed.users }, ['Step 1 of "2027-01-05 10:00 users" has changed']],
  ['an undated list has grown', { ...landed, users: ['a1', 'b2', 'd4'] }, ['"users" is in use and can\'t grow']],
  ['a dated one has', { ...landed, '2027-01-05 10:00 users': ['c3', 'd4'] }, ["is in use and can't grow"]],
  ['a new one has no date', { ...landed, pets: ['d4'] }, ['"pets" is new: let its name begin with']],
  ['it is dated before the last', { ...landed, '2027-01-05 09:59 pets': ['d4'] }, ['later than the last list']],
  ['it is dated after it', { ...landed, '2027-01-05 10:01 pets': ['d4'] }, ['\n2027-01-05 10:01 pets: d4']],
])('whoever changes tables is told what to do where %s', (_case, found, told) => {
  const problems = layoutProblems(new Map(Object.entries(landed)), new Map(Object.entries(found)))
  // Arrays are compared whole: a case must bring exactly as many problems as it names, though each
  // text need only contain its piece.
  expect(problems).toEqual(told.map((line) => expect.stringContaining(line)))
})

test('marks that two people have added stand in the order of their dates', () => {
  const both = new Map([
    ['2027-01-05 10:00 users', ['a1']],
    ['2027-01-05 09:00 pets', ['b2']],
  ])
  // With the same map on both sides nothing is new or changed, so only the order is left to
  // complain about.
  expect(layoutProblems(both, both)).toEqual([expect.stringContaining('"2027-01-05 09:00 pets" has to be later')])
})
