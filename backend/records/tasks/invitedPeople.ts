import { takeStates as states } from '../../../contract/tasks/takes'
import { db } from '../../core/database'

const running = [states.accepted, states.underReview, states.returned, states.instalments].join()

/** Merchants pay for people whom a talent invites while working for them: each counts for the work that ends first. */
export const countInvitee = (inviterStaffId: string) =>
  db.run(
    `UPDATE takes SET invite_num = invite_num + 1 WHERE id = (
       SELECT takes.id FROM takes JOIN tasks ON tasks.id = task_id JOIN users ON users.id = user_id
       WHERE staff_id = ? AND takes.recycle_bin = 0 AND status IN (${running}) AND do_you_want_to_invite_tasks = 1
       ORDER BY feedback_deadline IS NULL, feedback_deadline, takes.id LIMIT 1)`,
    inviterStaffId,
  )
