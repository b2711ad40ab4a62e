/*
 * Finds out whether the app may use a feature of the phone and gives the answers of both platforms
 * as one status. On Android the key becomes a group of full names that are requested together, and
 * the three lists of the answer are reduced to one number. On iOS a single boolean or null is
 * mapped directly. A failed Android request rejects with code 2, while a refusal resolves with
 * code 1.
 */
import { systemInfo } from '@/platform/device'
import { readIosAuthorization, requestAndroidPermissions, type AndroidAnswer } from '@/platform/permissions'

/** What Android calls them, without the beginning that all names share. */
const androidNames = {
  camera: ['CAMERA'],
  location: ['ACCESS_FINE_LOCATION'],
  calendar: ['READ_CALENDAR', 'WRITE_CALENDAR'],
  storage: ['READ_EXTERNAL_STORAGE', 'WRITE_EXTERNAL_STORAGE'],
  record: ['RECORD_AUDIO'],
  contact: ['READ_CONTACTS', 'WRITE_CONTACTS'],
  sms: ['READ_SMS', 'SEND_SMS', 'RECEIVE_SMS'],
  state: ['READ_PHONE_STATE'],
  phone: ['CALL_PHONE'],
  log: ['READ_CALL_LOG'],
}

type PermissionKey = keyof typeof androidNames | 'memo' | 'push'

/** 1 allowed, 0 not now, -1 denied for good; null where nobody can say. */
type PermissionStatus = 1 | 0 | -1 | null

/**
 * The worst answer decides for the whole group: read granted and write denied for now gives 0.
 */
const statusOf = ({ granted, deniedPresent, deniedAlways }: AndroidAnswer): PermissionStatus =>
  deniedAlways.length ? -1 : deniedPresent.length || !granted.length ? 0 : 1

async function askAndroid(key: PermissionKey) {
  // "memo" and "push" have no entry and give an empty list. The cast only satisfies the type.
  const names = (key in androidNames ? androidNames[key as 'camera'] : []).map((name) => `android.permission.${name}`)
  try {
    return statusOf(await requestAndroidPermissions(names))
  } catch (error) {
    const { code, message } = error as { code?: number; message?: string }
    return Promise.reject({ code: 2, data: `code:${code},msg:${message}!` })
  }
}

async function askIos(key: PermissionKey) {
  const allowed = await readIosAuthorization(key)
  // Null is checked first, since it is falsy and would otherwise become 0.
  return allowed === null ? null : allowed ? 1 : 0
}

/** Android asks the user; iOS only tells what is allowed already. */
export async function checkAppPermission(key: PermissionKey): Promise<{ code: 1; data: PermissionStatus }> {
  return { code: 1, data: await (systemInfo().platform === 'ios' ? askIos(key) : askAndroid(key)) }
}
