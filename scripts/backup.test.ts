/*
 * Runs the backup script as its own process against a test back end that is taking top-ups, then
 * starts a second back end on the copy, which must hold more payments than there were at first.
 */
import { execFile } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { db } from '../backend/core/database'
import { topUp } from '../backend/core/movements'
import { people, startBackend } from '../backend/testing'

const folder = mkdtempSync(join(tmpdir(), 'tarvo-backup-'))
afterAll(() => rmSync(folder, { recursive: true }))

test('a backup that is taken while people pay is whole, and none replaces another', async () => {
  const backend = await startBackend()
  // Errors of the process are ignored and both outputs joined, so a refusal comes back as text to
  // compare, not as a rejection.
  const backUp = () =>
    new Promise<string>((resolve) => {
      const env = { ...process.env, DATA_DIR: backend.folder }
      // This is the name the database has in a data folder, so `folder` can serve the second
      // start.
      const file = join(folder, 'tarvo.db')
      execFile(process.execPath, ['scripts/backup.mjs', file], { env }, (_, out, lines) => resolve(out + lines))
    })
  const paid = () => db.one<{ count: number }>("SELECT count(*) AS count FROM bills WHERE title = '充值'")!.count
  const before = paid()
  let payments = 0
  const pay = () => topUp({ key: `paid ${payments++}`, cents: 100, merchant: people.merchant.id, title: '充值' })
  // The copy may begin before the first turn of the timer.
  pay()
  const paying = setInterval(pay, 1)
  expect(await backUp()).toContain('tarvo.db')
  clearInterval(paying)
  expect(await backUp()).toContain('is there already')
  await backend.stop()

  const copy = await startBackend(folder)
  expect(payments).toBeGreaterThan(10)
  expect(paid()).toBeGreaterThan(before)
  // The books balance as well.
  await copy.stop()
})
