/*
 * Shows a leader those who wait to join the division as cards, and turns a press of a card's
 * button into an admission. The cards are worked out from the rows in state `applied`, so an
 * applicant drops out once the state changes. The button posts the applicant's staff id to the
 * endpoint below, and an operator's command reaches the same `accept` without a leader. `accept`
 * checks everything again, because the application may have changed since the card was drawn.
 */
import { hoursToAdmit, joinStates } from '../../../contract/partners/divisions'
import type { Caller } from '../../core/caller'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { standingCard } from '../messages/processingCards'
import { needUser } from '../people/users'
import { isPartner, needOpenAccount } from './accounts'
import { admit, divisionOf, isInTeamOf, membershipOf, patience, tellAdmitted, type Division } from './divisions'

/** Who has asked to join a division, and how its leader lets them in. */

interface Applicant {
  staff_id: string
  name: string
  photo: string
  apply_time: string
}

/**
 * Shared by the card's button and the endpoint, so the two can't drift apart.
 */
const accepting = '/tarvoPartner/public/accept_team_group'

standingCard('applicant', (leader) => {
  const division = divisionOf(leader)
  if (!division || !isPartner(leader)) return
  // The unary plus leaves `apply_time` as it is, but keeps SQLite from choosing an index for the
  // sake of this order.
  const applicants = db.all<Applicant>(
    `SELECT staff_id, name, photo, apply_time FROM division_members JOIN staff ON staff.id = staff_id
     WHERE division_id = ? AND join_status = ? ORDER BY +apply_time`,
    division.id,
    joinStates.applied,
  )
  // `about` holds the time as well as the person, so whoever applies again later gets a card of
  // its own instead of being taken for the earlier one.
  return applicants.map(({ staff_id, name, photo, apply_time }) => ({
    about: `${staff_id} ${apply_time}`,
    title: `${name}申请加入您的部门`,
    task_content: `通过后，${name}就是“${division.team_name}”的成员。${hoursToAdmit}小时内没有通过，系统会为TA安排其他部门。`,
    ...(photo && { profile_picture: photo }),
    task_end_time: after(patience, apply_time),
    button_name: '通过',
    // The app reports the press of such cards only.
    result_verification_method: '1',
    trigger_interface_button: accepting,
    trigger_interface_parameters_button: JSON.stringify({ worker_user_id: staff_id }),
  }))
})

/** By the leader whom they have asked, or by an operator in their place. */
function accept(staffId: string, leader?: Caller) {
  const applicant = membershipOf({ staffId })
  const isAsked = applicant?.join_status === joinStates.applied
  // Without a leader, as for an operator, only the state counts. With one, the application must be
  // for that leader's own division; both failures give the same answer.
  if (!isAsked || (leader && divisionOf(leader)?.id !== applicant.division_id))
    return refuse('该用户没有待审核的加入申请。')
  const { leader_id } = db.one<Division>('SELECT * FROM divisions WHERE id = ?', applicant.division_id)!
  // Admitting someone whose team the leader belongs to would close a circle of divisions.
  if (isInTeamOf({ staffId }, leader_id)) refuse('您是该用户部门的成员，不能通过TA的申请。系统会为TA安排其他部门。')
  admit(applicant, now())
  tellAdmitted(applicant)
}

endpoint(`POST ${accepting}`, { for: 'user' }, (leader, sent) => {
  needOpenAccount(leader, undefined, '通过申请')
  accept(text(sent.worker_user_id), leader)
  return null
})

operator(
  'POST divisions/PHONE/accept',
  'The leader of the division accepts the partner who has asked to join.',
  ({ PHONE }) => accept(needUser(PHONE).staffId),
)
