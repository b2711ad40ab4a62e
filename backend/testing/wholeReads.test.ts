/*
 * Checks the verdicts of wholeReads on small layouts in memory. Importing it replaces the driver's
 * prepare, which notes statements from then on. They have to come by way of rows or openPage,
 * since what a test asks directly isn't noted.
 */
import { expect, it } from 'vitest'
import { connect, db, disconnect } from '../core/database'
import { openPage } from '../core/read'
import { rows } from '../core/tableRules'
import { wholeReads } from './wholeReads'

/**
 * The view calls the table `v`, and so may the plan: the name has to be traced back to visits
 * through the view's own text.
 */
const layout =
  'CREATE TABLE visits (id TEXT PRIMARY KEY, who TEXT); CREATE VIEW calls AS SELECT id, v.who FROM visits v;'

it.each([
  ['visits', '', /reads all of visits[^]*Give the table an index/],
  ['calls', '', /reads all of visits/],
  ['calls', 'CREATE INDEX visits_of ON visits (who)', /^nothing$/],
])('a search in %s that can use "%s" makes it say %s', (table, index, said) => {
  connect(':memory:')
  db.layOut(layout + index)
  rows({ table, columns: ['who'], owner: () => ({}) }, [['who IS ?', 'me']])
  // Has to come before disconnect, as it asks the open database for its plans.
  expect(wholeReads() ?? 'nothing').toMatch(said)
  disconnect()
})

const bills = `CREATE TABLE bills (id TEXT PRIMARY KEY, owner_id TEXT, kind TEXT, due_time TEXT);
  CREATE INDEX bills_of_kind ON bills (kind, owner_id);
  CREATE INDEX bills_due ON bills (due_time) WHERE due_time IS NOT NULL`

// Sorting or grouping by due_time needs all bills of the kind first, while owner_id follows the
// index. Reading by bills_due passes because of that index's name.
it.each([
  ["WHERE kind = 'pay' ORDER BY due_time", 'everybody’s'],
  ["WHERE kind = 'pay' GROUP BY due_time", 'everybody’s'],
  ["WHERE kind = 'pay' ORDER BY due_time /* reads all: once a day */", 'few'],
  ["WHERE kind = 'pay' ORDER BY owner_id", 'few'],
  ["WHERE kind = 'pay' AND owner_id = 'me' ORDER BY due_time", 'few'],
  ["WHERE due_time < '2027' ORDER BY +id", 'few'],
])('a page of bills %s reads %s', (which, read) => {
  connect(':memory:')
  db.layOut(bills)
  openPage({}, `SELECT id FROM bills ${which}`)
  expect(wholeReads() ? 'everybody’s' : 'few').toBe(read)
  disconnect()
})
