/*
 * Holds the business profile that belongs to each account: its table, its creation, the view sent
 * to the app and the fields that users may change. `staffOf` builds that view from the stored row
 * and from what is kept elsewhere, such as bans, roles, partner level, skills and office. Changes
 * go through `profileIn`, which lets only the fields of `profile` pass. Conditions such as that of
 * `isMemberNow` are pieces of SQL that `staffHas` tests on the caller's row.
 */
import { randomInt } from 'node:crypto'
import { approvalEnds } from '../../../contract/forms/descriptions'
import { operator } from '../../../contract/operator'
import type { StaffInfo } from '../../../contract/people/account'
import { roleNames } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { now, today } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { newId } from '../../core/ids'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import { setting } from '../../core/setting'
import { addressesOf } from '../files/addresses'
import { table } from '../forms/tables'
import { partnerLevel } from '../partners/accounts'
import { dictText } from '../system/dictionaries'
import { skillsOf } from './skills'

/** The business profile that every account has. */
schema('staff', [
  `CREATE TABLE staff (
    id TEXT PRIMARY KEY,
    create_time TEXT NOT NULL,
    name TEXT NOT NULL DEFAULT '',
    photo TEXT NOT NULL DEFAULT '',
    gender TEXT,
    staff_age TEXT,
    occupation TEXT,
    region TEXT,
    hobby TEXT,
    wechat_number TEXT,
    wechat_account_name TEXT,
    wechat_openid TEXT,
    alipay_account TEXT,
    alipay_openid TEXT,
    state INTEGER NOT NULL DEFAULT 0,
    end_time_sealing TEXT,
    environment TEXT NOT NULL DEFAULT 'prod',
    is_it_a_new_user INTEGER NOT NULL DEFAULT 1,
    is_information_complete INTEGER NOT NULL DEFAULT 0,
    is_pushed_zor INTEGER NOT NULL DEFAULT 0,
    work_level INTEGER NOT NULL DEFAULT 0,
    user_level INTEGER NOT NULL DEFAULT 0,
    is_member INTEGER NOT NULL DEFAULT 0,
    is_it_a_member INTEGER NOT NULL DEFAULT 0,
    end_time TEXT,
    common_badges TEXT NOT NULL DEFAULT '',
    have_address_book_permissions INTEGER NOT NULL DEFAULT 0,
    invitation_code TEXT NOT NULL UNIQUE,
    invite_qr_code TEXT NOT NULL DEFAULT '',
    director_id TEXT NOT NULL DEFAULT '',
    wx_distribution_flag INTEGER NOT NULL DEFAULT 0,
    is_talent_investment_flag INTEGER NOT NULL DEFAULT 0,
    is_boss_membership_open INTEGER NOT NULL DEFAULT 0,
    boss_membership_start_date TEXT,
    boss_membership_expiration_date TEXT,
    number_free_certification_skills INTEGER NOT NULL DEFAULT 1,
    free_work_sample_sending_frequency INTEGER NOT NULL DEFAULT 3
  ) STRICT`,
  `ALTER TABLE staff ADD COLUMN real_name TEXT NOT NULL DEFAULT ''`,
  "CREATE INDEX staff_by_director ON staff (director_id) WHERE director_id <> ''",
  // Bans have a record of their own.
  'ALTER TABLE staff DROP COLUMN state; ALTER TABLE staff DROP COLUMN end_time_sealing',
  // So have partners. Those of before go on for a year.
  `INSERT OR IGNORE INTO partners (id, level, start_time, end_time, open_month)
     SELECT id, min(user_level, 3), create_time, datetime('now', '+8 hours', '+1 year'), strftime('%Y-%m', 'now', '+8 hours')
     FROM staff WHERE user_level > 0;
  ALTER TABLE staff DROP COLUMN user_level`,
  // Samples are for those whom the platform lets send some.
  'UPDATE staff SET free_work_sample_sending_frequency = 0',
  // Whoever has bought a membership is a member until it ends.
  'ALTER TABLE staff DROP COLUMN is_member',
])

/**
 * The fields left out are not read from the table: `staffOf` works them out for each answer. A new
 * field of `StaffInfo` without a column belongs in this list too, or the type would promise
 * something that the row lacks.
 */
type StaffRow = Omit<
  StaffInfo,
  | 'state'
  | 'end_time_sealing'
  | 'phone'
  | 'roleId'
  | 'roleName'
  | 'certifiedSkills'
  | 'uncertifiedSkills'
  | 'user_level'
  | 'is_member'
  | 'proves_again'
>

/**
 * Eight digits in base 36, which gives about 2.8 trillion codes and stays below the 2^48 that
 * `randomInt` can span. Small numbers are filled up with zeros: 35 becomes "Z" and then
 * "0000000Z". Nothing here looks for duplicates; the UNIQUE column refuses one, and the insert
 * fails.
 */
const newInvitationCode = () =>
  randomInt(36 ** 8)
    .toString(36)
    .toUpperCase()
    .padStart(8, '0')

/**
 * `given` is spread last, so it can replace any default, even the id, and the id returned is the
 * one stored. The two zeros have to be written out because the table's own defaults are 1 and 3.
 * Columns named in neither place get the default of the table.
 */
export function createStaff(given: Record<string, Value>) {
  const row = {
    id: newId(),
    create_time: now(),
    invitation_code: newInvitationCode(),
    // Certificates are free for members only.
    number_free_certification_skills: 0,
    free_work_sample_sending_frequency: 0,
    ...given,
  }
  db.insert('staff', row)
  return row.id
}

/** Holds for whom the membership runs; its last day counts as a whole. */
export const isMemberNow = (table: 'staff' | 'merchants') =>
  `coalesce(${table}.is_it_a_member = 1 AND substr(${table}.end_time, 1, 10) >= '${today()}', 0)`

/** Where somebody works for the platform, once their staff form is approved. */
export function officeOf(userId: string) {
  // Only a form that has passed counts. Without one there is no row, and spreading the empty
  // result in `staffOf` adds no fields.
  const sql = 'SELECT department FROM staff_forms WHERE user_id = ? AND is_end = ?'
  const form = db.one<{ department: string }>(sql, userId, approvalEnds.passed)
  return (
    form && {
      officeName: dictText('dict_staff_department', form.department),
      parentOfficeName: `${setting('OPERATOR_NAME', operator.name)}》`,
    }
  )
}

/**
 * The row comes first, so that whatever follows wins over a column of the same name. Ban, roles
 * and phone come from the caller; membership is worked out against today's date, so it ends
 * without anybody updating the row. `proves_again` is 1 when the information is not complete and
 * an identity has been refused before. The caller must have a staff row, as a missing one is not
 * caught here.
 */
export const staffOf = (caller: Caller): StaffInfo => ({
  ...db.one<StaffRow>('SELECT * FROM staff WHERE id = ?', caller.staffId)!,
  state: caller.bannedUntil ? 1 : 0,
  end_time_sealing: caller.bannedUntil ?? null,
  phone: caller.phone,
  roleId: caller.roles.join(','),
  roleName: caller.roles.map((role) => roleNames[role]).join(','),
  user_level: partnerLevel(caller),
  is_member: Number(staffHas(caller, isMemberNow('staff'))),
  proves_again: Number(
    staffHas(
      caller,
      'is_information_complete <> 1 AND EXISTS (SELECT 1 FROM identities WHERE staff_id = staff.id AND refusals > 0)',
    ),
  ),
  ...skillsOf(caller.id),
  ...officeOf(caller.id),
})

/** Whether a condition on the columns of the caller's profile holds. */
export const staffHas = ({ staffId }: Caller, what: string) =>
  !!db.one(`SELECT 1 FROM staff WHERE id = ? AND ${what}`, staffId)

/** What users say about themselves. */
export const profile = [
  'name',
  'photo',
  'gender',
  'staff_age',
  'occupation',
  'region',
  'hobby',
  'wechat_number',
  'wechat_account_name',
]
/**
 * Columns that the table shows beside `profile` but leaves out of `edit`, since users do not set
 * them there.
 */
const standing = ['create_time', 'wechat_openid', 'alipay_openid', 'alipay_account', 'invitation_code', 'director_id']

/** What is sent of it, as it may be shown to others. */
export function profileIn({ staffId }: Pick<Caller, 'staffId'>, sent: Record<string, unknown>) {
  // Only fields that were sent get in, so a change of the name alone carries no empty hobby with
  // it, and names outside `profile` are dropped. A field sent empty does count as sent.
  const given = Object.fromEntries(
    profile.filter((field) => field in sent).map((field) => [field, text(sent[field])] as const),
  )
  // The stored photo is handed to `addressesOf` beside the new one. Its result is not used: the
  // call is there for what it may refuse, so it has to come before the return.
  const known = db.one<{ photo: string }>('SELECT photo FROM staff WHERE id = ?', staffId)
  addressesOf(given.photo, 1, known?.photo)
  return given
}

table('STAFF', {
  table: 'staff',
  columns: [...profile, ...standing],
  // Rows belong to the caller by staff id, which is not the user id that skills and forms go by.
  owner: (caller) => ({ id: caller.staffId }),
  edit: profile,
  // Only the photo needs a look here, and it takes the same path as in `profileIn`, so both ways
  // of changing a profile keep one rule.
  check: ({ photo }, caller) => profileIn(caller, { photo }),
})
