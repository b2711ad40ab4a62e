/** Where the session lies in the phone's storage. */
export const ACCESS_TOKEN = 'Access-Token'
export const USER_INFO = 'login_user_info'
export const ROLE_INFO = 'role_info'
export const PERMISSION_MENU = 'menu'
export const ENCRYPTED_STRING = 'encrypted_string'
/** True while a banned user is being told so. */
export const BAN_NOTICE = 'modalisShow'
