import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'

test('whoever began under earlier rules has two whole months, and the price of their only sample', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tarvo-payouts-'))
  const before = await startBackend(folder)
  const terms = () =>
    db.all<{ id: string; end_time: string }>('SELECT id, end_time FROM partners WHERE id IN (?, ?) ORDER BY id', ...who)
  const who = [people.partner.staffId, people.supervisor.staffId].sort() as [string, string]
  for (const [at, id] of who.entries())
    db.update('partners', id, {
      start_time: '2096-12-01 10:00:00',
      end_time: at ? '2097-01-30 10:00:00' : '2097-03-02 10:00:00',
    })
  const orders = () => db.all('SELECT id, order_status, promised_cents FROM mall_orders ORDER BY id')
  const had = orders()
  const [only] = db.all<{ id: string; piece_cents: number }>(
    'SELECT id, piece_cents FROM mall_orders WHERE order_status = 21',
  )
  db.update('mall_orders', only!.id, { order_status: 30, promised_cents: 0 })
  db.run("DELETE FROM layout WHERE record LIKE '% partnerTerms' OR record LIKE '% promisedSamples'")
  await before.stop()

  const after = await startBackend(folder)
  expect(terms().map(({ end_time }) => end_time)).toEqual(['2097-03-02 10:00:00', '2097-02-01 23:59:59'])
  expect(orders()).toEqual(had)
  await after.stop()
  rmSync(folder, { recursive: true })
})
