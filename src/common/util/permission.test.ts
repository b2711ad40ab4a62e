/*
 * Checks how checkAppPermission turns what a platform answers into a status, with the device and
 * the permission calls replaced by fakes. Tests start on Android, and the iOS cases switch the
 * platform before they ask.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { provideDevice, type SystemInfo } from '@/platform/device'
import { providePermissions } from '@/platform/permissions'
import { checkAppPermission } from './permission'

const on = (platform: SystemInfo['platform']) => provideDevice({ systemInfo: () => ({ platform }) as SystemInfo })
beforeEach(() => on('android'))

it.each([
  [{ granted: ['read', 'write'] }, 1],
  [{ granted: ['read'], deniedPresent: ['write'] }, 0],
  [{ deniedPresent: ['read'], deniedAlways: ['write'] }, -1],
  [{}, 0],
])('Android answers %o with %s', async (answer, data) => {
  // The answer is spread last, so a case names only the lists it fills. With `{}` all three stay
  // empty, which must give 0 and not 1.
  const request = vi.fn(async () => ({ granted: [], deniedPresent: [], deniedAlways: [], ...answer }))
  providePermissions({ requestAndroidPermissions: request })
  expect(await checkAppPermission('storage')).toEqual({ code: 1, data })
  const names = ['android.permission.READ_EXTERNAL_STORAGE', 'android.permission.WRITE_EXTERNAL_STORAGE']
  expect(request).toHaveBeenCalledExactlyOnceWith(names)
})

it('tells a failed request from a refusal', async () => {
  providePermissions({ requestAndroidPermissions: () => Promise.reject({ code: 7, message: 'busy' }) })
  await expect(checkAppPermission('storage')).rejects.toEqual({ code: 2, data: 'code:7,msg:busy!' })
})

it.each([
  [true, 1],
  [false, 0],
  [null, null],
])('iOS that says %s is never asked', async (allowed, data) => {
  // Null has to come through as null, not turn into 0 with the other falsy value.
  on('ios')
  providePermissions({ readIosAuthorization: async () => allowed })
  expect(await checkAppPermission('push')).toEqual({ code: 1, data })
})
