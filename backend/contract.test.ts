/*
 * Holds the names in the contract against what the back end knows, so that neither side drifts
 * from the other unnoticed. Names come from the schema's properties, endpoints from the registry
 * and tables from their codes. The second test breaks an answer on purpose, to prove that the
 * check behind the test back end works.
 */
import { expect, test } from 'vitest'
import { contractSchema, rowsOf } from './testing/contractSchema'
import { db } from './core/database'
import { endpointNames } from './core/endpoint'
import { tableCodes } from './records/forms/tables'
import { people, startBackend } from './testing'

test('each endpoint and each table of the contract is answered, or said to be not built yet', async () => {
  const named = Object.keys((await contractSchema()).properties ?? {})
  const { answered, unbuilt } = endpointNames()
  const known = new Set([...answered, ...unbuilt])
  const tables = new Set(tableCodes().map(rowsOf))
  expect(
    named.filter((name) => !known.has(name) && !tables.has(name)),
    'build them, or name them in notYet()',
  ).toEqual([])
  expect(
    unbuilt.filter((name) => answered.includes(name)),
    'built by now: take them out of notYet()',
  ).toEqual([])
  expect(
    [...known].filter((name) => !named.includes(name)),
    'the contract has lost them',
  ).toEqual([])
})

test('an answer that lacks a field, or tells too much, fails the test that asks for it', async () => {
  const backend = await startBackend()
  const ask = () => backend.call(people.talent, 'GET /user/getStaff')
  // This call has to pass, so that the rejection below can only come from the renamed column.
  await ask()
  db.layOut('ALTER TABLE staff RENAME hobby TO secret')
  await expect(ask()).rejects.toThrow(
    "GET /user/getStaff: result.hobby is missing, result.secret isn't in the contract",
  )
  await backend.stop()
})
