import type { UserInfo } from '../../../contract/people/account'
import { roleNames, type RoleId } from '../../../contract/people/roles'
import { findCallersWith, type Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { newId } from '../../core/ids'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { bannedUntil } from './bans'
import { createStaff, officeOf } from './staff'

schema('users', [
  `CREATE TABLE users (
    id TEXT PRIMARY KEY,
    staff_id TEXT NOT NULL UNIQUE REFERENCES staff (id),
    phone TEXT NOT NULL UNIQUE,
    password TEXT,
    realname TEXT NOT NULL DEFAULT '',
    mobile_phone_code TEXT NOT NULL DEFAULT '',
    alternate_field_one TEXT NOT NULL DEFAULT '',
    third_party_code TEXT,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE TABLE user_roles (
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    role_id TEXT NOT NULL,
    PRIMARY KEY (user_id, role_id)
  ) STRICT`,
  'ALTER TABLE users ADD COLUMN password_time TEXT',
  `ALTER TABLE users ADD COLUMN apple_id TEXT;
  CREATE UNIQUE INDEX users_by_wechat ON users (third_party_code);
  CREATE UNIQUE INDEX users_by_apple ON users (apple_id)`,
  'ALTER TABLE users ADD COLUMN invited_time TEXT',
])

export interface User {
  id: string
  staff_id: string
  phone: string
  password: string | null
  realname: string
  mobile_phone_code: string
  alternate_field_one: string
  /** Who the user is at WeChat and at Apple. */
  third_party_code: string | null
  apple_id: string | null
  create_time: string
  /** When the user chose the password; nothing while it is the one that the account was created with. */
  password_time: string | null
}

interface NewUser {
  id?: string
  phone: string
  /** As `hashPassword` gives it. */
  password?: string
  realname?: string
  staff?: Record<string, Value>
}

type Registered = (user: { id: string; phone: string }) => void
const onRegistered: Registered[] = []
/** For whoever knows somebody by their number before they register. */
export const whenRegistered = (happens: Registered) => void onRegistered.push(happens)

const onMoved: Registered[] = []
/** For whoever finds somebody by their number: this is the new one. */
export const whenNumberChanges = (happens: Registered) => void onMoved.push(happens)

export function changeNumber(id: string, phone: string) {
  db.update('users', id, { phone })
  onMoved.forEach((happens) => happens({ id, phone }))
}

/** An account with its business profile. */
export function createUser({ id = newId(), phone, password, realname = '', staff = {} }: NewUser) {
  const staff_id = createStaff({ name: realname, ...staff })
  db.insert('users', {
    id,
    staff_id,
    phone,
    password: password ?? null,
    realname,
    create_time: staff.create_time ?? now(),
  })
  onRegistered.forEach((happens) => happens({ id, phone }))
  return id
}

export const userByPhone = (phone: string) => db.one<User>('SELECT * FROM users WHERE phone = ?', phone)

/** Stands in place of the number of a closed account, which is free again. */
const gone = '已注销'
export const phoneOfNobody = (userId: string) => `${gone}${userId}`
/** For statements: a number as people read it, and whether somebody still has the account. */
export const shownPhone = (column = 'phone') => `iif(${column} LIKE '${gone}%', '', ${column})`
export const isStillThere = (column = 'phone') => `${column} NOT LIKE '${gone}%'`
export const hasLeft = (userId: string) => !!userByPhone(phoneOfNobody(userId))

/** The name by which others know a user stands in both records. */
export function rename({ id, staffId }: { id: string; staffId: string }, name: string) {
  db.update('users', id, { realname: name })
  db.update('staff', staffId, { name })
}

/** Asked before a number is bound to an account. */
export function needFreePhone(phone: string) {
  if (userByPhone(phone)) refuse('该手机号已注册账号，请换一个手机号。')
}

export const grantRole = (userId: string, role: RoleId) =>
  db.run('INSERT OR IGNORE INTO user_roles VALUES (?, ?)', userId, role)

export const revokeRole = (userId: string, role: RoleId) =>
  db.run('DELETE FROM user_roles WHERE user_id = ? AND role_id = ?', userId, role)

export const rolesOf = (userId: string) =>
  db
    .all<{ role_id: RoleId }>('SELECT role_id FROM user_roles WHERE user_id = ? ORDER BY role_id', userId)
    .map(({ role_id }) => role_id)

/** Somebody as they ask for things, by the id of their account. */
export function callerById(id: string): Caller | undefined {
  const user = db.one<Omit<Caller, 'roles'>>('SELECT id, staff_id AS staffId, phone FROM users WHERE id = ?', id)
  return user && { ...user, roles: rolesOf(id) }
}

/** For commands about somebody. */
export const needUser = (phone: unknown) =>
  callerById((userByPhone(text(phone)) ?? refuse('Nobody has this number.')).id)!

findCallersWith((id) => {
  const caller = callerById(id)
  return caller && { ...caller, bannedUntil: bannedUntil(id, 'signing in') }
})

/** The account as the app keeps it after a sign-in. */
export function userInfo(user: User): UserInfo {
  const photo = db.one<{ photo: string }>('SELECT photo FROM staff WHERE id = ?', user.staff_id)?.photo ?? ''
  const held = rolesOf(user.id)
  return {
    id: user.id,
    staffId: user.staff_id,
    username: user.phone,
    realname: user.realname,
    avatar: photo,
    photo,
    phone: user.phone,
    roleId: held.join(','),
    roleName: held.map((role) => roleNames[role]).join(','),
    haveThirdLogin: !!user.third_party_code,
    mobilePhoneCode: user.mobile_phone_code,
    alternateFieldOne: user.alternate_field_one,
    ...officeOf(user.id),
  }
}
