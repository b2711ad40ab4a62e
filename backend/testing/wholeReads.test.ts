import { expect, it } from 'vitest'
import { connect, db, disconnect } from '../core/database'
import { rows } from '../core/tableRules'
import { wholeReads } from './wholeReads'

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
  expect(wholeReads() ?? 'nothing').toMatch(said)
  disconnect()
})
