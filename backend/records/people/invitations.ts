/*
 * Ties users to whoever invited them and answers questions about invitation codes. A code leads to
 * the account that bears it and from there to the one its owner has now. `acceptInvitation` stores
 * that tie in `director_id`, counts the newcomer for the inviter and sends a message; the
 * endpoints at the end test a code or accept it.
 */
import { messageKinds } from '../../../contract/messages'
import { deadCodes } from '../../../contract/people/signIn'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { isPaidAsNewcomer } from '../goods/promotionWork'
import { notifyUser } from '../messages/notifications'
import { takeInvitees } from '../partners/invitees'
import { countInvitee } from '../tasks/invitedPeople'
import { accountsNow, isSamePerson } from './samePerson'
import { staffOf } from './staff'

interface Inviter {
  id: string
  staffId: string
}
/**
 * Left without a condition, so that each query adds its own WHERE.
 */
const accounts = 'SELECT users.id, staff_id AS staffId FROM users JOIN staff ON staff.id = staff_id'

/** A code that was passed on outlives the account that it came with. */
const presentAccount = (inviter?: Inviter) =>
  inviter && db.one<Inviter>(`${accounts} WHERE users.id = ?`, accountsNow(inviter.id)[0] ?? '')

/**
 * Spaces and lower case don't matter: " ab12 " finds AB12. An unknown code and one whose owner has
 * no account any more are refused with different words.
 */
function inviterWith(code: string) {
  const inviter = db.one<Inviter>(`${accounts} WHERE invitation_code = ?`, code.trim().toUpperCase())
  if (!inviter) refuse(`${deadCodes.unknown}，请核对后再试。`)
  return presentAccount(inviter) ?? refuse(`${deadCodes.ended}，请向好友要新的邀请码。`)
}

/** Whoever has invited them and is still here: those of somebody who has left are free. */
function director(staffId: string) {
  // Without a `director_id` the comparison is with NULL and finds nobody, so the user counts as
  // not invited yet.
  const known = db.one<Inviter>(`${accounts} WHERE staff.id = (SELECT director_id FROM staff WHERE id = ?)`, staffId)
  return presentAccount(known)?.staffId
}

/** Notes once who has invited a user. Two people can't have invited each other. */
export function acceptInvitation({ id, staffId, phone }: Pick<Caller, 'id' | 'staffId' | 'phone'>, code: string) {
  // All refusals come before the first write, so a code that is turned down leaves no trace.
  const inviter = inviterWith(code)
  if (director(staffId)) refuse('您已绑定过邀请码。')
  // If A has invited B, B's director is A, and A can't use B's code. `isSamePerson` covers one's
  // own code.
  if (isSamePerson(inviter.id, id) || director(inviter.staffId) === staffId) refuse('不能使用这个邀请码。')
  // The inviter's present account is stored, which may be another than the one that bears the
  // code.
  db.update('staff', staffId, { director_id: inviter.staffId })
  db.update('users', id, { alternate_field_one: code.trim().toUpperCase(), invited_time: now() })
  countInvitee(inviter.staffId, phone)
  takeInvitees(inviter)
  tellInviter(inviter.id, id)
}

function tellInviter(inviterId: string, friendId: string) {
  const friend = db.one<{ realname: string }>('SELECT realname FROM users WHERE id = ?', friendId)
  notifyUser(inviterId, {
    kind: messageKinds.user,
    title: '您邀请的好友加入了',
    content: `${friend?.realname || '一位好友'}接受了您的邀请，已经出现在“我的好友”里。`,
    door: ['看看是谁', 'myfans', { pagesIndex: 1 }],
    card: { kind: 'friends', profile_picture: '/static/images/pages_circle/circle_card_02.png' },
  })
}

// A banned user reads here until when.
endpoint('GET /user/getStaff', { for: 'user', evenBanned: true }, (caller) => ({
  ...staffOf(caller),
  director_id: director(caller.staffId) ?? '',
  is_it_a_new_user: isPaidAsNewcomer(caller),
}))

// A blank code passes like a good one, since having none is allowed; a bad one is answered by the
// refusal in `inviterWith`.
endpoint('GET /user/public/isExistenceInvitationCode', { for: 'everybody' }, (_caller, sent) => {
  if (text(sent.invitationCode).trim()) inviterWith(text(sent.invitationCode))
  return null
})

endpoint('GET /user/createInvitationCode', { for: 'user' }, (caller, sent) => {
  if (text(sent.invitationCode).trim()) acceptInvitation(caller, text(sent.invitationCode))
  return staffOf(caller)
})

// Unlike `createInvitationCode`, this doesn't skip a blank code but looks it up like any other.
endpoint('GET /user/bindInvitationCode', { for: 'user' }, (caller, sent) => {
  acceptInvitation(caller, text(sent.invitationCode))
  return staffOf(caller)
})
