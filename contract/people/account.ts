import type { Endpoint, Nothing, StatsEndpoint } from '../envelope'
import type { Intention } from '../intention'
import type { Yuan } from '../money'
import type { UserSkill } from './memberships'

/** The signed-in user as the sign-in answer gives it. */
export interface UserInfo {
  id: string
  staffId: string
  username: string
  realname: string
  avatar: string
  photo: string
  phone: string
  /** Comma-joined role ids. */
  roleId: string
  roleName: string
  officeId?: string
  officeName?: string
  /** The offices above, the nearest first, each followed by "》". */
  parentOfficeName?: string
  companyOfficeId?: string
  worker_id?: string
  haveThirdLogin?: boolean
  /** Push client id. */
  mobilePhoneCode?: string
  /** Empty until an invitation code has been recorded for the account. */
  alternateFieldOne?: string
  isMember?: number
  badges?: string
  haveAddressBookPermissions?: number
  createTime?: string
}

/** The user's business profile. */
export interface StaffInfo {
  id: string
  /** 1 = banned, until `end_time_sealing`. */
  state: number
  end_time_sealing: string | null
  environment: string
  is_it_a_new_user: number
  /** By which the account is signed in to now; renews the stored session's. */
  phone: string
  /** Comma-joined role ids as they are now; renews the stored session's. */
  roleId: string
  roleName: string
  work_level: number
  user_level: number
  is_member: number
  is_it_a_member: number
  end_time: string | null
  common_badges: string
  have_address_book_permissions: number
  create_time: string
  invitation_code: string
  invite_qr_code: string
  director_id: string
  wx_distribution_flag: number
  is_talent_investment_flag: number
  is_boss_membership_open: number
  boss_membership_start_date: string | null
  boss_membership_expiration_date: string | null
  photo: string
  name: string
  gender: string | null
  staff_age: string | null
  occupation: string | null
  region: string | null
  hobby: string | null
  wechat_number: string | null
  /** The outside accounts: empty while nothing is bound. */
  wechat_account_name: string | null
  wechat_openid: string | null
  alipay_account: string | null
  alipay_openid: string | null
  /** 1 once the real name is on record. */
  is_information_complete: number
  /** 1: the tax office has refused the name that was proven, and doing it again costs a fee. */
  proves_again?: number
  real_name: string
  is_pushed_zor: number
  certifiedSkills: UserSkill[]
  uncertifiedSkills: UserSkill[]
  /** Where they work for the platform, once their staff form is approved; renews the stored session's. */
  officeName?: string
  parentOfficeName?: string
  number_free_certification_skills: number
  free_work_sample_sending_frequency: number
}

export interface RoleInfo {
  id: string
  name: string
}

export interface Grant {
  action: string
}

export interface MenuEntry {
  id: string
  name: string
  path: string
}

/** The fields of a sign-in; which of them are sent tells the seven kinds apart. */
export interface LoginFields {
  loginType: number
  username?: string
  password?: string
  captcha?: string
  realname?: string
  [other: string]: unknown
}

export interface ProfileChange {
  id: string
  photo?: string
  name?: string
  gender?: string | number
  staff_age?: string | number
  occupation?: string
  region?: string
  hobby?: string
  wechat_number?: string
  real_name?: string
  identity_number?: string
  /** When another account has proven the number: its phone, and the code that this one has received. */
  holder_phone?: string
  smscode?: string
}

/** The code of a refusal to prove a number that another account has proven, as long as no phone is named. */
export const numberTaken = 409

/** What somebody would have to wait for, and gives up with their account. */
export interface ClosingLosses {
  losses: { name: string; amount: Yuan }[]
  total: Yuan
  /** What the closing doesn't end. */
  debt: Yuan
}

export interface AccountApi {
  /** Sends a code. `smsmode`: 1 to a new number, 2 to a registered one, 3 to register or to prove a contact, 4 to the user's other account. */
  'GET /sys/sms': Endpoint<{ mobile: string; smsmode: number | string }, null>
  'POST /sys/login': Endpoint<LoginFields, { userInfo: UserInfo; role: RoleInfo; token: string }>
  /** The session to end; the app has already forgotten it. */
  'POST /sys/logout': Endpoint<{ token?: string }, string>
  /** Always the caller's own record, whatever is sent. */
  'GET /user/getStaff': Endpoint<{ code?: 'STAFF'; id?: string; type?: number }, StaffInfo>
  /** Changes what it names: fields of the profile, or the real name with its identity number. */
  'POST /user/edit/info': Endpoint<ProfileChange, boolean>
  'GET /sys/user/saveMobilePhoneCode': Endpoint<{ mobilePhoneCode: string }, null>
  'GET /sys/permission/getUserPermissionByToken': Endpoint<{ scope: string }, { menu: MenuEntry[]; auth: Grant[] }>
  'GET /daily/tasks/setMyTasks': Endpoint<{ id: string; type: string }, null>

  /** Proves the caller's phone number by the code sent there, for the one change that follows. */
  'GET /sys/user/validationCode': Endpoint<{ smscode: string }, null>
  /** The password is enciphered. Code 400: the phone number has to be proven first. */
  'POST /user/setPassword': Endpoint<{ password: string } & Partial<Intention>, null>
  /** A new password for whoever holds the phone. It is enciphered, and no part of the address. */
  'POST /sys/user/public/passwordChange': Endpoint<{ phone: string; password: string; smscode: string }, null>
  /** The last look at the number before it is bound, then the note that it was. */
  'POST /qelapi/user/modifyMobile': StatsEndpoint<
    { mobile: string; qel_service_customer_id: string; is_confirm_cancel_mobile: '0' | '1' },
    null
  >
  /** Moves the caller's account to a new number. Code 400: the code sent there is wrong. */
  'GET /sys/user/bindPhone': Endpoint<{ phone: string; smscode: string }, null>
  'POST /user/public/phone': Endpoint<{ phone: string; id: string }, null>
  /**
   * Notes that the caller is about to close the account, and answers what they would give up by it. Refuses with the
   * reason when it can't be closed anyway.
   */
  'GET /user/logout/record': Endpoint<Nothing, ClosingLosses>
  /** `given_up` is the total that its owner has confirmed. Without it the account waits for what is still to come. */
  'DELETE /sys/user/cancellation': Endpoint<{ given_up?: Yuan }, null>
}

declare module '../envelope' {
  interface Api extends AccountApi {}
}
