/*
 * Works out what a partner's customers have done and what they and their division have earned in a
 * span of time. Customer figures come from one counting query, in which each SPAN of the condition
 * turns into a BETWEEN with its own pair of bounds. Money stays in cents until `yuan` formats it
 * for the answer.
 */
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { text } from '../../core/read'
import { salesOf } from './commissions'
import { teamOf } from './divisions'
import { monthSpan, type Span } from './months'

/** How many of a partner's customers fit in a span of time. */
const count = (partnerId: string, { from, to }: Span, where: string) =>
  db.one<{ count: number }>(
    `SELECT count(*) AS count FROM customers WHERE partner_id = ? AND standing = 'kept' AND ${where.replaceAll('SPAN', `BETWEEN ? AND ?`)}`,
    partnerId,
    ...(where.match(/SPAN/g) ?? []).flatMap(() => [from, to]),
  )!.count

/** Whoever a customer has done something with, by what was told of them. */
const did = (kinds = '') =>
  `EXISTS (SELECT 1 FROM customer_history AS told WHERE told.customer_id = customers.id AND kind = 'activity' ${kinds} AND told.create_time SPAN)`

endpoint('POST /qelapi/partner/userDataStatistics', { for: 'user' }, ({ id }, sent) => {
  const span = { from: text(sent.start_time), to: text(sent.end_time) }
  // Dates are compared as text, where '2026-12-25' sorts before '2026-12-25 00:00:00'. Cut to ten
  // characters, the bounds don't lose a visit noted by its bare date on the first day.
  const days = { from: span.from.slice(0, 10), to: span.to.slice(0, 10) }
  const sales = salesOf(id, span)
  return {
    active_customer_count: count(id, span, did()),
    pending_follow_count: count(id, days, 'next_visit_time SPAN'),
    activity_join_count: count(
      id,
      span,
      did("AND json_extract(data, '$.type') IN ('zero', 'turntable', 'doublerecharge')"),
    ),
    fission_count: count(id, span, 'invited_by IS NOT NULL AND joined_time SPAN'),
    order_user_count: sales.customers,
    sales_amount: yuan(sales.cents),
    estimate_income: yuan(sales.commission),
    add_wechat_count: count(id, span, 'wechat_pass_time SPAN'),
  }
})

/** Customers of this span who have risen to the second level. */
export const newLv2Customers = (partnerId: string, span: Span) =>
  count(partnerId, span, "level >= 'Lv2' AND joined_time SPAN")

/**
 * Divisions name people by staff id, sales and customers by user id. This throws if no user has
 * the staff id.
 */
export const userOf = (staffId: string) =>
  db.one<{ id: string }>('SELECT id FROM users WHERE staff_id = ?', staffId)!.id

endpoint('GET /tarvoPartner/public/getShopIncome', { for: 'user' }, (caller) => {
  const own = salesOf(caller.id, monthSpan())
  // Without a second argument teamOf gives those who belong to the division now, and an empty list
  // for a caller who leads none, which makes the sum below 0.
  const members = teamOf(caller).map((staffId) => salesOf(userOf(staffId), monthSpan()).commission)
  return {
    receivable_amount: yuan(own.cents),
    refund_amount: yuan(own.commission),
    department_amount: yuan(members.reduce((sum, cents) => sum + cents, 0)),
  }
})
