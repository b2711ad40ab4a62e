import { messageKinds } from '../../../contract/messages'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { notifyUser } from '../messages/notifications'
import { takeInvitees } from '../partners/invitees'
import { countInvitee } from '../tasks/invitedPeople'
import { staffOf } from './staff'

const inviterWith = (code: string) =>
  db.one<{ id: string }>('SELECT id FROM staff WHERE invitation_code = ?', code.trim().toUpperCase()) ??
  refuse('邀请码不存在，请核对后再试。')

/** Notes once who has invited a user. Two people can't have invited each other. */
export function acceptInvitation({ id, staffId, phone }: Pick<Caller, 'id' | 'staffId' | 'phone'>, code: string) {
  const inviter = inviterWith(code)
  const director = (staff: string) =>
    db.one<{ director_id: string }>('SELECT director_id FROM staff WHERE id = ?', staff)?.director_id
  if (director(staffId)) refuse('您已绑定过邀请码。')
  if (inviter.id === staffId || director(inviter.id) === staffId) refuse('不能使用这个邀请码。')
  db.update('staff', staffId, { director_id: inviter.id })
  db.update('users', id, { alternate_field_one: code.trim().toUpperCase(), invited_time: now() })
  countInvitee(inviter.id, phone)
  takeInvitees({ staffId: inviter.id })
  tellInviter(inviter.id, id)
}

function tellInviter(staffId: string, friendId: string) {
  const inviter = db.one<{ id: string }>('SELECT id FROM users WHERE staff_id = ?', staffId)
  const friend = db.one<{ realname: string }>('SELECT realname FROM users WHERE id = ?', friendId)
  if (!inviter) return
  notifyUser(inviter.id, {
    kind: messageKinds.user,
    title: '您邀请的好友加入了',
    content: `${friend?.realname || '一位好友'}接受了您的邀请，已经出现在“我的好友”里。`,
    door: ['看看是谁', 'myfans', { pagesIndex: 1 }],
    card: { kind: 'friends', profile_picture: '/static/images/pages_circle/circle_card_02.png' },
  })
}

endpoint('GET /user/public/isExistenceInvitationCode', { for: 'everybody' }, (_caller, sent) => {
  if (text(sent.invitationCode).trim()) inviterWith(text(sent.invitationCode))
  return null
})

endpoint('GET /user/createInvitationCode', { for: 'user' }, (caller, sent) => {
  if (text(sent.invitationCode).trim()) acceptInvitation(caller, text(sent.invitationCode))
  return staffOf(caller)
})

endpoint('GET /user/bindInvitationCode', { for: 'user' }, (caller, sent) => {
  acceptInvitation(caller, text(sent.invitationCode))
  return staffOf(caller)
})
