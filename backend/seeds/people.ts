/*
 * Defines the fixed cast that other seeds refer to, and creates their accounts with roles and
 * partner accounts. Who they are is constant, while their standing is worked out when the story
 * runs, since it holds times relative to then. Passwords depend on a setting and on whether others
 * can reach the app. They are hashed once on loading and used again when the accounts are renewed.
 */
import { partnerLevels } from '../../contract/partners/accounts'
import { roles, type RoleId } from '../../contract/people/roles'
import { endSessionsOf } from '../core/caller'
import { after, before, type Duration } from '../core/clock'
import { db, type Value } from '../core/database'
import { isServedToOthers } from '../core/operator'
import { hashPassword, isPassword } from '../core/passwords'
import { setting } from '../core/setting'
import { openPartnerAccount } from '../records/partners/accounts'
import { createUser, grantRole, type User } from '../records/people/users'
import { story } from './story'

/**
 * The id belongs to the user and staffId to the staff row; both are fixed, so seeds can name them
 * before the rows exist.
 */
interface Person {
  id: string
  staffId: string
  phone: string
  realname: string
  who: string
}

const two = (at: number) => `${at}`.padStart(2, '0')

/**
 * Number 4 gives the id 1780000000000000004, the staffId 1780000000000010004 and the phone
 * 13800000004. Two digits are all there is room for, so numbers stay below 100.
 */
const person = (at: number, realname: string, who: string): Person => ({
  id: `17800000000000000${two(at)}`,
  staffId: `17800000000000100${two(at)}`,
  phone: `138000000${two(at)}`,
  realname,
  who,
})

/** The people of every story. Other seeds and the tests name them by what they are: `people.merchant.id`. */
export const people = {
  talent: person(1, '林晓', 'talent with a default resume, some takes and a balance'),
  merchant: person(2, '周成', 'approved merchant with funds and tasks in every state'),
  agent: person(3, '许宁', 'customer-service agent with all four roles, and the operations role'),
  partner: person(4, '陈一帆', 'activated partner with customers'),
  newcomer: person(5, '赵小满', 'ordinary user, nothing done yet'),
  nameless: person(
    6,
    '',
    isServedToOthers()
      ? 'has no name yet'
      : 'has no name yet, and a password to change: the last six digits of the number',
  ),
  almost: person(7, '钱多多', 'has invited 29 people, one too few to become a partner'),
  invited: person(8, '罗曼', 'has invited 30 people and can become a partner'),
  supervisor: person(9, '高远', 'partner who leads a division'),
  senior: person(10, '沈岚', 'senior customer service: decides what the agent has proposed, and appeals against it'),
}

/**
 * What sets people apart at the start. Without partnerUntil no partner account is opened, and
 * partnerLevel then has no effect.
 */
interface Standing {
  joined: Duration
  roles?: RoleId[]
  staff?: Record<string, Value>
  /** Until when the partner account lasts. */
  partnerUntil?: string
  partnerLevel?: number
}

const settled = { is_it_a_new_user: 0, is_information_complete: 1 }
export const face = (name: string) => `/static/images/people/${name}.png`

/**
 * A function, so that before and after count from the moment the story runs. The record type asks
 * for an entry for everybody in people.
 */
const standings = (): Record<keyof typeof people, Standing> => ({
  talent: { joined: '200d', staff: { ...settled, photo: face('linxiao') } },
  merchant: { joined: '320d', staff: { ...settled, photo: face('zhoucheng') }, roles: [roles.merchant] },
  agent: {
    joined: '500d',
    staff: { ...settled, photo: face('xuning') },
    roles: [roles.entryAudit, roles.taskAudit, roles.complaints, roles.reports, roles.operations],
  },
  partner: {
    joined: '260d',
    partnerUntil: after('265d'),
    staff: {
      ...settled,
      photo: face('chenyifan'),
      have_address_book_permissions: 1,
      is_boss_membership_open: 1,
      boss_membership_start_date: before('100d'),
      boss_membership_expiration_date: after('265d'),
    },
  },
  newcomer: { joined: '1h' },
  nameless: { joined: '3d' },
  almost: { joined: '70d', staff: { ...settled } },
  invited: { joined: '90d', staff: { ...settled } },
  supervisor: {
    joined: '300d',
    staff: { ...settled, photo: face('gaoyuan') },
    partnerUntil: after('200d'),
    partnerLevel: partnerLevels.supervisor,
  },
  senior: { joined: '700d', staff: { ...settled }, roles: [roles.operations] },
})

const inReadme = 'Tarvo2026'
const chosen = setting('SEED_PASSWORD', inReadme)
/**
 * True only if others can reach the app and the password is still the one from the README; the
 * accounts then get no password at all.
 */
const isShut = isServedToOthers() && chosen === inReadme
/**
 * Hashing is awaited here because the story below is a plain function and can't wait for it.
 */
const password = isShut ? undefined : await hashPassword(chosen)
const weakOne = people.nameless.phone.slice(-6)
/**
 * The last digits of a phone number are easy to guess, so where others can reach the app the
 * nameless one gets the same password as everybody.
 */
const weakPassword = isServedToOthers() ? password : await hashPassword(weakOne)
const passwordOf = ({ realname }: Person) => (realname ? password : weakPassword)

/**
 * SEED_PASSWORD counts at each start, for whoever has chosen no other one; and what the README names opens nothing
 * where others can try it. Answers how to get into the sample accounts.
 */
export async function renewSamplePasswords() {
  // Asks whether the stored password is one that anybody could know. On a private machine the
  // answer is false without checking a hash.
  const opensTo = async (stored: string | null) =>
    isServedToOthers() && ((await isPassword(inReadme, stored)) || (await isPassword(weakOne, stored)))
  for (const person of Object.values(people)) {
    const user = db.one<Pick<User, 'password' | 'password_time'>>(
      'SELECT password, password_time FROM users WHERE id = ?',
      person.id,
    )
    // Sample people who are not in the database are passed over, not created.
    if (!user) continue
    const wasOpen = await opensTo(user.password)
    // Whoever has come in by it may be anybody.
    if (wasOpen) endSessionsOf(person.id)
    else if (user.password_time) continue
    // Reached in two cases: the old password was open to anybody, or password_time is empty. A
    // password with a time that is not open stays as it is. Where accounts are shut this writes
    // null, which removes the old one.
    db.update('users', person.id, { password: passwordOf(person) ?? null })
  }
  // The shut case is told first, since the other answer would offer a password that opens nothing.
  if (isShut) return 'Sample accounts, shut since the README has their password. SEED_PASSWORD opens them with another:'
  return `Sample accounts (${chosen === inReadme ? 'the README has their password' : 'with SEED_PASSWORD'}):`
}

story(() => {
  for (const [name, standing] of Object.entries(standings())) {
    const { id, staffId, phone, realname } = people[name as keyof typeof people]
    // The staff row gets the name only when the information is complete: the newcomer has a name
    // as a user and an empty one as staff.
    const real_name = standing.staff?.is_information_complete ? realname : ''
    const staff = { ...standing.staff, id: staffId, real_name, create_time: before(standing.joined) }
    // Comes before roles and partner account, which are granted to the ids created here.
    createUser({ id, phone, realname, password: passwordOf(people[name as keyof typeof people]), staff })
    standing.roles?.forEach((role) => grantRole(id, role))
    if (standing.partnerUntil) openPartnerAccount({ staffId }, standing.partnerUntil, standing.partnerLevel)
  }
})
