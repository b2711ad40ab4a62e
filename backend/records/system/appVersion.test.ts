/*
 * Offers version 1.10.0 on a running backend and checks that an app gets the offered type only if
 * both its version and its resources are older.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

// Compared as plain text, 1.10.0 would come before 1.9.9.
test.each([
  ['1.9.9', '1.9.9', 2],
  ['1.10.0', '1.9.9', 0],
  ['1.9.9', '1.10.0', 0],
  ['1.10.1', '1.0.0', 0],
])('version 1.10.0 is offered to %s with resources of %s: %i', async (version, wgtVersion, type) => {
  await backend.operate('POST version', { version: '1.10.0', type: 2, description: '**新**' })
  const installed = { app: 'qel', appId: 0, version, wgtVersion }
  const { result } = await backend.call(undefined, 'GET /system/sysAppVersion/updateVersion', installed)
  expect(result).toMatchObject({ type, version: '1.10.0', description: '**新**' })
})
