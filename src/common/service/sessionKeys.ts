import type { CarouselPicture } from '@contract/system'
import type { Grant, MenuEntry, RoleInfo, UserInfo } from '@contract/people/account'

/** Where the session lies in the phone's storage. */
export const ACCESS_TOKEN = 'Access-Token'
export const USER_INFO = 'login_user_info'
export const ROLE_INFO = 'role_info'
export const PERMISSION_MENU = 'menu'
export const ENCRYPTED_STRING = 'encrypted_string'
/** True while a banned user is being told so. */
export const BAN_NOTICE = 'modalisShow'

declare module '@/platform/storage' {
  interface StoredValues {
    [ACCESS_TOKEN]: string
    [USER_INFO]: Partial<UserInfo>
    [ROLE_INFO]: Partial<RoleInfo>
    [PERMISSION_MENU]: MenuEntry[]
    [ENCRYPTED_STRING]: string
    [BAN_NOTICE]: boolean
    /** What the signed-in user may do. */
    auth: Grant[]
    /** For push messages. */
    registration_id: string
    /** 1: the guide has been seen. */
    guide: number
    /** 1: somebody looks around without an account. */
    tourist_pattern: number
    homeIndexSwiperList: CarouselPicture[]
  }
}
declare module '@/common/util/MinCache' {
  interface CachedValues {
    /** The user still has the password that everybody begins with. */
    passwordIsDefault: boolean
    sysGlobalVariable: Record<string, string>
  }
}
