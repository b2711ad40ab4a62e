/*
 * Keeps what a partner notes after speaking with a customer, and lists it again. One request
 * records a visit with the type of customer, the other with the result of a follow-up. Both check
 * that field first and then call keep, which checks the customer, the date and the pictures and
 * writes the row. Only then do they change the customer, whose next_visit_time follows the latest
 * record.
 */
import {
  customerSigns as signs,
  followUpNames,
  followUpResults,
  longestVisit,
  type FollowUpResult,
  type Visit,
} from '../../../contract/customers/customers'
import { isOneOf } from '../../../contract/states'
import type { Caller } from '../../core/caller'
import { after, isDay, now, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { page, text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { addressesOf } from '../files/addresses'
import { staysSilent } from '../partners/steps'
import { customerOf, customers } from './customers'

/** Each time a partner has spoken with a customer. */
schema('customerVisits', [
  `CREATE TABLE customer_visits (
    id TEXT PRIMARY KEY,
    customer_id TEXT NOT NULL REFERENCES customers (id) ON DELETE CASCADE,
    partner_id TEXT REFERENCES users (id) ON DELETE SET NULL,
    name TEXT NOT NULL DEFAULT '',
    content TEXT NOT NULL DEFAULT '',
    visit_time TEXT NOT NULL,
    next_visit_time TEXT NOT NULL DEFAULT '',
    images TEXT NOT NULL DEFAULT '[]'
  ) STRICT;
  CREATE INDEX customer_visits_of ON customer_visits (customer_id, visit_time)`,
])

const furthest = '91d'
const mostPictures = 9

/** What both kinds of records have: the customer, the next date, the text and the pictures. */
function keep(caller: Caller, sent: Record<string, unknown>, next: string, name = '') {
  const customer = customerOf(caller, sent.customer_id)
  // Days are compared as text, which works only for dates of one form, so isDay has to come first.
  // Today itself is allowed.
  if (!isDay(next) || next < today() || next > after(furthest).slice(0, 10)) refuse('请选择90天内的日期。', 400)
  const images = addressesOf(sent.imageList, mostPictures, '', 400)
  db.insert('customer_visits', {
    id: newId(),
    customer_id: customer.id,
    partner_id: caller.id,
    name,
    content: text(sent.content).trim(),
    visit_time: now(),
    next_visit_time: next,
    images: JSON.stringify(images),
  })
  // This is the customer as read before any change, so the old sign can still be compared with the
  // new one.
  return customer
}

endpoint(
  'POST /tarvoPartner/public/addVisitRecord',
  { for: 'user', long: { content: longestVisit } },
  (caller, sent) => {
    const sign = whole(sent.customer_type)
    if (!isOneOf(Object.values(signs), sign)) refuse('请选择客户类型', 400)
    const next = text(sent.next_visit_time)
    const customer = keep(caller, sent, next)
    // sign_time tells when the sign last changed, so a visit that confirms the same sign leaves it
    // alone.
    customers
      .of(caller)
      .change(customer.id, { next_visit_time: next, ...(sign !== customer.sign && { sign, sign_time: now() }) })
    return null
  },
)

endpoint('POST /customer/service/addVisitRecord', { for: 'user', long: { content: longestVisit } }, (caller, sent) => {
  const outcome = whole(sent.interactive_results)
  const result = followUpNames[outcome as FollowUpResult] ?? refuse('请选择跟进结果', 400)
  const next = text(sent.next_interaction_time)
  const content = text(sent.content).trim()
  // The result goes in front of the note, or stands alone without one, as the table has no column
  // for it.
  const customer = keep(caller, { ...sent, content: content ? `${result}：${content}` : result }, next, '跟进')
  if (outcome === followUpResults.noAnswer) staysSilent(customer.id)
  customers.of(caller).change(customer.id, { next_visit_time: next })
  return null
})

// The last day counts up to its final second, since visit_time has a time of day. The id settles
// the order of visits at the same moment, so that pages stay consistent.
endpoint('GET /tarvoPartner/public/erpcustomer/returnVisit', { for: 'user' }, (caller, sent) =>
  page<Visit>(
    sent,
    `SELECT id, name, content, visit_time FROM customer_visits
     WHERE customer_id = ? AND visit_time BETWEEN ? AND ? ORDER BY visit_time DESC, id DESC`,
    customerOf(caller, sent.id).id,
    text(sent.startDate),
    `${text(sent.endDate, '9999-12-31')} 23:59:59`,
  ),
)
