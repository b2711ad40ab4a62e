/*
 * Stores three comma-separated screenshot addresses in one sample work, runs the
 * `formerScreenshots` upgrade and expects the surplus `.jpg` to be gone.
 */
import { expect, test } from 'vitest'
import { db } from '../../core/database'
import { startBackend, upgrade } from '../../testing'

test('screenshots that an earlier version has kept under half an address are found again', async () => {
  const place = '/files/upFiles/upload/service/1'
  const before = await startBackend()
  const { id } = db.one<{ id: string }>('SELECT id FROM sample_works ORDER BY id LIMIT 1')!
  // The middle address has a single extension and must stay as it is; the third has a host in
  // front of the same path.
  db.update('sample_works', id, {
    chat_screenshot: `${place}/a1.png.jpg,${place}/b2.jpg,https://old.example${place}/c3.jpg.jpg`,
  })

  const after = await upgrade(before, 'formerScreenshots')
  expect(db.one('SELECT chat_screenshot FROM sample_works WHERE id = ?', id)).toEqual({
    chat_screenshot: `${place}/a1.png,${place}/b2.jpg,https://old.example${place}/c3.jpg`,
  })
  await after.stop()
})
