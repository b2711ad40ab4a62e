import { facility } from './facility'
import { showModal } from './overlay'

export type Permission = 'location' | 'camera'

export interface PermissionListener {
  /** The phone shows its question. The names are Android's. */
  asked(permissions: string[]): void
  answered(): void
}

/** What Android's own dialog has brought, by the names of its permissions. */
export interface AndroidAnswer {
  granted: string[]
  /** Denied this time: the next request asks again. */
  deniedPresent: string[]
  /** Denied for good: only the phone's settings can change it. */
  deniedAlways: string[]
}

export interface Permissions {
  permissionState(permission: Permission): Promise<'granted' | 'denied' | 'prompt'>
  /** Asks for all of them at once. A browser asks by itself where it has to. */
  requestAndroidPermissions(names: string[]): Promise<AndroidAnswer>
  /** Whether iOS has allowed it, without asking; null where nobody can say. */
  readIosAuthorization(what: string): Promise<boolean | null>
  /** Lets the app explain why the phone asks, for as long as it does. */
  onPermissionRequest(listener: PermissionListener): () => void
  openAppSettings(): void
  openLocationSettings(): void
}

const androidNames = {
  location: ['android.permission.ACCESS_FINE_LOCATION'],
  camera: ['android.permission.CAMERA'],
}
const listeners = new Set<PermissionListener>()

const explain = (content: string) =>
  void showModal({ title: '权限设置', content, showCancel: false, confirmText: '知道了' })

const browser: Permissions = {
  async permissionState(permission) {
    // Photos come through the browser's own picker, which takes them whatever the site itself may do with the camera.
    if (permission === 'camera') return 'granted'
    const status = await navigator.permissions?.query({ name: 'geolocation' }).catch(() => undefined)
    return status?.state ?? 'prompt'
  },
  requestAndroidPermissions: async (names) => ({ granted: names, deniedPresent: [], deniedAlways: [] }),
  readIosAuthorization: async () => null,
  onPermissionRequest(listener) {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },
  openAppSettings: () => explain('请点击浏览器地址栏旁的网站设置，允许使用所需的权限，然后再试一次。'),
  openLocationSettings: () => explain('请在手机的设置中打开定位服务，并允许浏览器使用定位，然后再试一次。'),
}

export const {
  permissionState,
  requestAndroidPermissions,
  readIosAuthorization,
  onPermissionRequest,
  openAppSettings,
  openLocationSettings,
  provide: providePermissions,
} = facility(browser)

/** Runs what makes a browser ask, and tells the listeners while the question stands. */
export async function whileAsking<Result>(permission: Permission, work: () => Promise<Result>) {
  const asks = (await permissionState(permission)) === 'prompt'
  if (asks) listeners.forEach((listener) => listener.asked(androidNames[permission]))
  try {
    return await work()
  } finally {
    if (asks) listeners.forEach((listener) => listener.answered())
  }
}
