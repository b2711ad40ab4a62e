/*
 * Turns the users whose staff row names this inviter as director into customers of that partner.
 * One query finds them; each is then either matched with a customer already known or entered as a
 * new one. An inviter who isn't a partner leaves everything as it was.
 */
import { customerSources } from '../../../contract/customers/customers'
import { maskPhone } from '../../../contract/numbers'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { welcome } from '../customers/arrivals'
import { customerOfUser } from '../customers/customers'
import { customerDid } from '../customers/doings'
import { comeBy } from '../customers/pool'
import { isPartner } from './accounts'
import { userOf } from './figures'

interface Invitee {
  id: string
  phone: string
  realname: string
  photo: string
  create_time: string
}

/**
 * Those whom a partner has invited are their customers, also from before the account was opened, and have the app
 * already. Whoever has another partner stays there.
 */
export function takeInvitees(inviter: { staffId: string }) {
  if (!isPartner(inviter)) return
  // Rows with a blank director_id are left out, even when staffId itself is blank.
  const invitees = db.all<Invitee>(
    `SELECT users.id, phone, realname, photo, staff.create_time FROM staff JOIN users ON staff_id = staff.id
     WHERE director_id = ? AND director_id <> ''`,
    inviter.staffId,
  )
  const partner_id = userOf(inviter.staffId)
  for (const { id, phone, realname, photo, create_time } of invitees) {
    const known = customerOfUser({ id, phone })
    if (known) {
      comeBy(partner_id, known, customerSources.invited)
      continue
    }
    const customer = welcome({
      partner_id,
      phone,
      create_time,
      avatar: photo,
      name: realname || maskPhone(phone),
      platform_customer_id: id,
      clue_sources_name: customerSources.invited,
      joined_time: now(),
      sign_time: now(),
    })
    // Recorded for new customers only, since the loop has already moved on from those who were
    // known.
    customerDid(customer, 'install')
  }
}
