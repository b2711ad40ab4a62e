import { atWork, takeStates as states } from '../../../contract/tasks/takes'
import { db } from '../../core/database'
import { schema } from '../../core/schema'
import { fingerprint } from '../../core/secrets'

const running = [...atWork, states.underReview, states.instalments].join()

/** Numbers that have counted. Whoever closes their account and comes back is nobody new to a merchant. */
schema('invitedPeople', ['CREATE TABLE counted_invitees (phone_mark TEXT PRIMARY KEY) STRICT, WITHOUT ROWID'])

/** Merchants pay for people whom a talent invites while working for them: each counts once, for the work that ends first. */
export function countInvitee(inviterStaffId: string, phone: string) {
  const work = db.one<{ id: string }>(
    `SELECT takes.id FROM takes JOIN tasks ON tasks.id = task_id JOIN users ON users.id = user_id
     WHERE staff_id = ? AND takes.recycle_bin = 0 AND status IN (${running}) AND do_you_want_to_invite_tasks = 1
     ORDER BY feedback_deadline IS NULL, feedback_deadline, takes.id LIMIT 1`,
    inviterStaffId,
  )
  if (work && db.run('INSERT OR IGNORE INTO counted_invitees VALUES (?)', fingerprint(phone)))
    db.run('UPDATE takes SET invite_num = invite_num + 1 WHERE id = ?', work.id)
}
