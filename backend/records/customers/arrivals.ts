import { customerSources as sources } from '../../../contract/customers/customers'
import { maskPhone } from '../../../contract/numbers'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { fingerprint } from '../../core/secrets'
import { isPartner, partnerAccount } from '../partners/accounts'
import { addSteps } from '../partners/steps'
import { userByPhone } from '../people/users'
import { sortInto } from './categories'
import { addCustomer, isThemselves, type CustomerRecord } from './customers'
import { customerDid, nameAgain } from './doings'
import { comeBy } from './pool'

interface Visitor extends Way {
  id?: string
  phone: string
  name?: string
  avatar?: string
}

interface Way {
  /** The partner, or another user, by whom they have come. */
  by?: string
  /** The customer who has brought them. */
  invited_by?: string
}

const withPhone = (phone: string) =>
  db.one<CustomerRecord>('SELECT * FROM customers WHERE phone_mark = ?', fingerprint(phone))

/**
 * Whose customer somebody is who comes: of the partner by whom they came, also one whose customers still wait for the
 * renewal, or of nobody, and then the pool has them.
 */
function partnerFor({ by, invited_by }: Way) {
  const inviter = invited_by && db.one<CustomerRecord>('SELECT * FROM customers WHERE id = ?', invited_by)
  const id = by ?? (inviter && inviter.standing === 'kept' ? inviter.partner_id : null)
  const user = id && db.one<{ staffId: string }>('SELECT staff_id AS staffId FROM users WHERE id = ?', id)
  // A clock that was moved back leaves accounts that run, though their customers had become free.
  return user && (isPartner(user) || partnerAccount(user)?.freed_time === null) ? id : undefined
}
const sourceOf = ({ invited_by }: Way) => (invited_by ? sources.invited : sources.scanned)

/** Whoever is known stays the customer that they are, and can find a partner. */
export function comesAgain(known: CustomerRecord, way: Way) {
  const partner = partnerFor(way)
  if (partner) comeBy(partner, known, sourceOf(way), way.invited_by)
  return known.id
}

/** Whoever is new begins alike, by whichever way they have come. */
export function welcome(customer: Parameters<typeof addCustomer>[0]) {
  const shop = { customer_type: '10', platformName: 'Tarvo商城', level: 'Lv1', credit_score: 100 }
  const { partner_id, platform_customer_id, phone = '' } = customer
  const isOwn = partner_id && isThemselves(`${partner_id}`, `${platform_customer_id}`, fingerprint(phone))
  const id = addCustomer({
    ...shop,
    ...customer,
    ...(isOwn && { partner_id: null, standing: 'pool', clue_sources_name: '' }),
  })
  addSteps(id)
  sortInto(id, '新客户')
  return id
}

/** Somebody has come to the mini program. */
export function customerComes(visitor: Visitor) {
  const { id: wanted = newId(), phone, name, avatar = '', invited_by } = visitor
  const known = withPhone(phone)
  if (known) {
    nameAgain(phone, name)
    return comesAgain(known, visitor)
  }
  const partner_id = partnerFor(visitor)
  const user = userByPhone(phone)
  const id = welcome({
    id: wanted,
    phone,
    avatar,
    name: name || maskPhone(phone),
    customer_network_name: name ?? '',
    // Their user in the mini program, until they have one here.
    platform_customer_id: user?.id ?? newId(),
    invited_by: invited_by ?? null,
    ...(partner_id ? { partner_id, standing: 'kept', clue_sources_name: sourceOf(visitor) } : { standing: 'pool' }),
  })
  if (user) customerDid(id, 'install')
  return id
}
