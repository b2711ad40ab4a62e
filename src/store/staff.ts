import { $config } from '@/common/config'
import { authApi, loseSession } from '@/common/service/authApi'
import { onBanned } from '@/common/service/http'
import { $message } from '@/common/service/message'
import { getToken } from '@/common/service/session'
import { BAN_NOTICE } from '@/common/service/sessionKeys'
import { $cache } from '@/common/util/MinCache'
import { moment } from '@/common/util/moment'
import { systemInfo } from '@/platform/device'
import { hideToast, showModal } from '@/platform/overlay'
import { storage } from '@/platform/storage'
import { keepStaffInfo, staffInfo } from '@/store'
import type { StaffInfo } from '@contract/people/account'

declare module '@/platform/storage' {
  interface StoredValues {
    environment: string
    is_it_a_new_user: number
    /** Absent while a feature is hidden from phones of that brand. */
    isVivo: boolean
  }
}
declare module '@/common/util/MinCache' {
  interface CachedValues {
    /** The staff record has been read within the hour. */
    userInformation_cache: boolean
  }
}

const fresh = 'userInformation_cache'
const freshFor = 3600

export const isBanned = ({ state, end_time_sealing: end }: StaffInfo, now = moment()) =>
  Number(state) === 1 && !!end && moment(end).valueOf() > now.valueOf()

export const tellBan = (end: string) =>
  showModal(
    {
      title: '提示',
      content: `亲爱的用户，您被系统检测到存在违规行为，已封停账号。${end}解封。如有疑问请联系客服：${$config.hotline}`,
      showCancel: false,
    },
    { ofApp: true },
  )

async function endSession(end: string) {
  if (storage.get(BAN_NOTICE) === true) return
  storage.set(BAN_NOTICE, true)
  hideToast()
  await tellBan(end)
  storage.set(BAN_NOTICE, false)
  loseSession()
}

/** The notice may come again at the next show of the app. */
export const hideBanNotice = () => storage.set(BAN_NOTICE, false)

/** Phones of one brand hide a feature from accounts without the store, and from the market's reviewers. */
function markBrand() {
  const staff = (staffInfo() as Partial<StaffInfo> | null) ?? { wx_distribution_flag: 0 }
  const hides = Number(staff.wx_distribution_flag) === 0 || (!!staff.id && staff.id === $config.reviewStaffId)
  if (systemInfo().brand.toLowerCase() !== 'vivo' || !hides) storage.set('isVivo', false)
}

async function ask(token: string) {
  const { success, result } = await authApi.getStaff()
  if (!success || !result || getToken() !== token) return
  storage.set('environment', result.environment)
  storage.set('is_it_a_new_user', result.is_it_a_new_user)
  $cache.set(fresh, true, freshFor)
  keepStaffInfo(result)
  if (isBanned(result)) void endSession(result.end_time_sealing!)
}

const asked = new Map<string, Promise<void>>()

/** Fetches the signed-in user's staff record. Whoever asks in the same moment shares the answer. */
export function renewStaff() {
  const token = getToken()
  const work = asked.get(token) ?? ask(token).finally(() => setTimeout(() => asked.delete(token), 1000))
  asked.set(token, work)
  return work
}

// A ban may begin while the record is still new enough. Without the record nobody knows until when it lasts.
onBanned(async (message) => {
  await renewStaff().catch(() => {})
  const staff = staffInfo()
  if (!staff || !isBanned(staff)) $message.error(message)
})

/** The same at most once an hour, however often the app is shown. */
export async function refreshStaff() {
  markBrand()
  if (!$cache.get(fresh) && getToken()) await renewStaff()
}

/** Once the record has been changed: asks anew, even if somebody has just asked. */
export async function readStaff() {
  const answer = await authApi.getStaff()
  if (answer.success) keepStaffInfo(answer.result)
  return answer
}
