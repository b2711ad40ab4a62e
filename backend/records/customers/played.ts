/*
 * Lets an operator act out what happens outside this app: shop orders, things customers do and
 * risk scores. Each command turns loosely typed input into checked values and hands them to the
 * module that keeps the rules. They share customerNamed, which finds the customer or lets a new
 * one arrive, so even a command about something else can create a customer. An order is followed
 * by its number through all its events.
 */
import { isMobileNumber } from '../../../contract/numbers'
import { centsOf } from '../../core/cents'
import { msAt, now } from '../../core/clock'
import { db } from '../../core/database'
import { operator } from '../../core/operator'
import { fields, list, needed, text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { fingerprint } from '../../core/secrets'
import { offeredGoods } from '../goods/library'
import { needUser } from '../people/users'
import { distributorWith } from '../stores/distributors'
import { comesAgain, customerComes } from './arrivals'
import type { CustomerRecord } from './customers'
import { customerDid, doingNames, nameAgain, personal, type Detail } from './doings'
import { judge } from './risk'
import { cancelled, ordered, paid, received, refunded, sent, withNumber } from './shopOrders'

/** Commands that play the mini program and its shop. */

type Sent = Record<string, unknown>

/**
 * Without a phone there is nobody to name, which is no error; with one, the user is needed.
 */
const userWith = (phone: unknown) => (text(phone) ? needUser(phone).id : undefined)

/** By number, id or name. Somebody with a new number has just come. */
function customerNamed({ customer, name, through, friend }: Sent, by = userWith(through)): string {
  const called = needed(customer, 'Give the "customer": a phone number or a name.')
  // A number is compared by its fingerprint, an id or name as it stands. Two rows are enough to
  // see that a name isn't unique.
  const found = db.all<CustomerRecord>(
    'SELECT * FROM customers WHERE phone_mark = ? OR id = ? OR name = ? LIMIT 2 -- reads all: for an operator',
    fingerprint(called),
    called,
    called,
  )
  if (found.length > 1) refuse(`Several customers are called ${called}: give the phone number.`)
  // The friend is looked up by this same function, without a name or a partner. A friend with an
  // unknown number therefore arrives as a new customer too, and before the one they invite.
  const way = { by, invited_by: text(friend) ? customerNamed({ customer: friend }) : undefined }
  if (found[0]) {
    nameAgain(called, text(name))
    return comesAgain(found[0], way)
  }
  // Only a mobile number can bring somebody new, so a mistyped name is refused instead of becoming
  // a customer.
  if (!isMobileNumber(called)) refuse(`No customer is called ${called}. Give a phone number, and somebody new comes.`)
  return customerComes({ phone: called, name: text(name), ...way })
}

const goodsNamed = (goods: unknown) =>
  offeredGoods(needed(goods, 'Give the "goods": their id or name.')) ?? refuse('The shop has no such goods.')
/**
 * Undefined means that no sum was given, which is not the same as a sum of zero.
 */
const amountOf = ({ amount }: Sent) => (text(amount) ? centsOf(amount) : undefined)

function place(order: Sent) {
  const distributor = text(order.distributor)
  // A partner named in "through" goes before the distributor's user. The result is passed to
  // customerNamed as well, so the order's seller and whoever brings the customer are the same.
  const seller = userWith(order.through) ?? (distributor ? distributorWith(distributor).user_id : undefined)
  return ordered({
    number: text(order.ORDER),
    customer: customerNamed(order, seller),
    goods: goodsNamed(order.goods),
    quantity: whole(order.count, 1),
    cents: amountOf(order),
    distributor,
    seller,
    take: text(order.take),
    memo: text(order.memo),
  })
}

/**
 * The keys are the words accepted as EVENT, and the help and the refusal list them from here.
 */
const events: Record<string, (order: Sent) => unknown> = {
  ordered: place,
  paid(order) {
    const [number, time] = [text(order.ORDER), text(order.time) || now()]
    // An unreadable time has no milliseconds and is refused. The second check compares texts,
    // which works because year, month and day come first; the present moment itself is still
    // allowed.
    if (!msAt(time) || time > now()) refuse('Give a "time" that has passed, as "2027-01-05 08:00:00".')
    // An order not yet known is placed first from the same fields, so one command can both order
    // and pay.
    if (!withNumber(number)) place(order)
    return paid(number, time)
  },
  sent: ({ ORDER, carrier, waybill }) => sent(text(ORDER), text(carrier, '顺丰'), text(waybill)),
  received: ({ ORDER }) => received(text(ORDER)),
  cancelled: ({ ORDER }) => cancelled(text(ORDER)),
  refunded: (order) => refunded(text(order.ORDER), amountOf(order), order.left ? whole(order.left) : undefined),
}

operator(
  'POST shop/ORDER/EVENT',
  `The shop tells of an order: ${Object.keys(events).join(', ')}. A new one needs {"customer": "13912345678", "goods": "赣南脐橙 5斤装"}; it can have a "name" for somebody new, "count", "amount", "through" (the phone of a partner or a store’s owner), "distributor" (an openid) or "take", and a "memo". What is paid can have a "time" that has passed, what is sent a "carrier" and "waybill". A refund in part has "amount", all that was given back so far, and "left", the pieces.`,
  (order) => {
    const play = events[text(order.EVENT)] ?? refuse(`An order can be ${Object.keys(events).join(', ')}.`)
    play(order)
    // Read after the event was played, so the answer has the new status.
    const { customer_id, order_status_name } = withNumber(text(order.ORDER))!
    return { customer: customer_id, status: order_status_name }
  },
)

const noteOf = (problem: unknown) => ({
  health_issues: text(problem),
  health_impact_degree: '',
  years_since: '',
  improve_results: '',
})

/**
 * Takes over only the fields listed in personal, and of these only the ones with a text: an empty
 * "work" beside "age": "36岁" is dropped. Gender is the one that is kept as a number.
 */
function aboutOf(told: Sent): Detail['about'] {
  const known = personal.filter((field) => text(told[field]))
  return Object.fromEntries(known.map((field) => [field, field === 'gender' ? whole(told.gender) : text(told[field])]))
}

operator(
  'POST customers/DID',
  `A customer does something outside this app: ${doingNames.join(', ')}. {"customer": "13912345678"}, with "goods", "amount" or "what" where it needs them. Somebody new has a "name" and comes "through" a partner’s phone, by a "friend" who is a customer, or by themselves. "introduce" has "about": {"age": "36岁", "work": "会计"}, "health" has "health": ["入睡困难"], "askFriends" has "friends", who have helped so far.`,
  (sent) => {
    // Going through the list also narrows the type from any input to one of the known names.
    const did = doingNames.find((one) => one === sent.DID) ?? refuse(`Customers do this: ${doingNames.join(', ')}.`)
    const customer = customerNamed(sent)
    const detail: Detail = {
      cents: amountOf(sent),
      goods: text(sent.goods) ? goodsNamed(sent.goods) : undefined,
      what: text(sent.what) || undefined,
      health: sent.health ? list(sent.health).map(noteOf) : undefined,
      about: sent.about ? aboutOf(fields(sent.about)) : undefined,
      friends: whole(sent.friends),
    }
    customerDid(customer, did, detail)
    return { customer }
  },
)

operator(
  'POST risk/judge',
  'The platform thinks anew of a customer: {"customer": "13912345678", "score": 35, "because": "用虚拟号码助力"}. Up to 64 of 100 they are on the gray list, up to 40 on the black one, each for a reason.',
  (sent) => {
    // A missing score becomes -1, which the next line refuses, so it can't pass for a 0. The check
    // comes before customerNamed, which could already bring somebody new.
    const [score, title] = [whole(sent.score, -1), text(sent.because)]
    if (score < 0 || score > 100) refuse('Give a "score" from 0 to 100.')
    judge(customerNamed(sent), score, title ? { title, code_label: '', desc: '' } : undefined)
  },
)
