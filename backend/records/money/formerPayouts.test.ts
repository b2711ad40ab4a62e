/*
 * Puts partners and an order into an earlier state, runs two named schema steps over that data by
 * an upgrade, and compares what comes out.
 */
import { expect, test } from 'vitest'
import { db } from '../../core/database'
import { people, startBackend, upgrade } from '../../testing'

test('whoever began under earlier rules has two whole months, and the price of their only sample', async () => {
  const before = await startBackend()
  const terms = () =>
    db.all<{ id: string; end_time: string }>('SELECT id, end_time FROM partners WHERE id IN (?, ?) ORDER BY id', ...who)
  // Sorted like the query's rows, so that position 0 is the same partner in both.
  const who = [people.partner.staffId, people.supervisor.staffId].sort() as [string, string]
  for (const [at, id] of who.entries())
    db.update('partners', id, {
      start_time: '2096-12-01 10:00:00',
      end_time: at ? '2097-01-30 10:00:00' : '2097-03-02 10:00:00',
    })
  const orders = () => db.all('SELECT id, order_status, promised_cents FROM mall_orders ORDER BY id')
  // Read before the order is spoilt below: the upgrade has to bring back both its state 21 and its
  // promised cents.
  const had = orders()
  const [only] = db.all<{ id: string; piece_cents: number }>(
    'SELECT id, piece_cents FROM mall_orders WHERE order_status = 21',
  )
  db.update('mall_orders', only!.id, { order_status: 30, promised_cents: 0 })

  const after = await upgrade(before, '2026-12-24 16:24 partnerTerms', '2026-12-24 16:49 promisedSamples')
  expect(terms().map(({ end_time }) => end_time)).toEqual(['2097-03-02 10:00:00', '2097-02-01 23:59:59'])
  expect(orders()).toEqual(had)
  await after.stop()
})
