import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { takeInvitees } from '../partners/invitees'
import { countInvitee } from '../tasks/invitedPeople'
import { staffOf } from './staff'

const inviterWith = (code: string) =>
  db.one<{ id: string }>('SELECT id FROM staff WHERE invitation_code = ?', code.trim().toUpperCase()) ??
  refuse('邀请码不存在，请核对后再试。')

/** Notes once who has invited a user. Two people can't have invited each other. */
function acceptInvitation({ id, staffId }: Caller, code: string) {
  const inviter = inviterWith(code)
  const director = (staff: string) =>
    db.one<{ director_id: string }>('SELECT director_id FROM staff WHERE id = ?', staff)?.director_id
  if (director(staffId)) refuse('您已绑定过邀请码。')
  if (inviter.id === staffId || director(inviter.id) === staffId) refuse('不能使用这个邀请码。')
  db.update('staff', staffId, { director_id: inviter.id })
  db.update('users', id, { alternate_field_one: code.trim().toUpperCase(), invited_time: now() })
  countInvitee(inviter.id)
  takeInvitees({ staffId: inviter.id })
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
