/*
 * An operator's request plays thirty days in one go. Each round moves the shared clock on by a
 * day, settles what has fallen due (planned acts, parcels, staff work), and only then lets the
 * sellers of that moment get visits, orders and sales. What one round makes is found by the
 * queries of later rounds, which judge it by its timestamps. Draws, running numbers, counts and
 * planned acts belong to a single run and are gone when it ends.
 */
import { customerOrderStates } from '../../contract/customers/orders'
import { talentStates } from '../../contract/boss/teams'
import { linkStates } from '../../contract/distribution/links'
import { stepStates } from '../../contract/customers/customers'
import { advanceClock, before, msOf, now, setClock, today } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { isServedToOthers, operator } from '../core/operator'
import { attempt, letDayPass } from '../core/passing'
import { refuse } from '../core/refuse'
import { customerComes } from '../records/customers/arrivals'
import { customerDid, type DoingName } from '../records/customers/doings'
import { ordered, paid, received, refunded, sent } from '../records/customers/shopOrders'
import { sell } from '../records/distribution/sales'
import { offeredGoods } from '../records/goods/library'
import { progressOf } from '../records/partners/indicators'
import { monthSpan } from '../records/partners/months'
import { takeInvitees } from '../records/partners/invitees'
import { someName } from '../records/people/someName'
import { createUser } from '../records/people/users'
import { addDistributor } from '../records/stores/distributors'
import { visit } from '../records/stores/effects'
import { jobLasts, publishJob } from './livelyJobs'
import { rateAgents, workOfStaff } from './livelyStaff'
import { offerAnother } from './pointsTasks'
import { newNumber } from './purchases'
import { chances } from './samples'

/** Somebody who tries the app alone sees what it is like among others: a month of work and sales for everybody. */

const days = 30
/** So many of each kind take part, the newest first. */
const most = 24

/** How customers take the steps that partners lead them to; an order is another matter. */
const doingOf: Record<string, DoingName> = {
  wechat: 'contact',
  privacy: 'privacy',
  founder: 'founder',
  company: 'company',
  app: 'install',
  vote: 'vote',
  zero: 'free',
  health: 'health',
}

interface Seller {
  id: string
  staffId: string
  isPartner: number
}

const sellers = () => {
  const found = db.all<Seller>(
    `SELECT * FROM (SELECT users.id, staff_id AS staffId, 1 AS isPartner FROM partners JOIN users ON staff_id = partners.id
       WHERE end_time > ? ORDER BY start_time DESC, users.id LIMIT ${most})
     UNION ALL
     SELECT * FROM (SELECT users.id, staff_id, 0 FROM boss_talents JOIN users ON users.id = talent_id
       WHERE state = ${talentStates.joined} ORDER BY join_team_time DESC, users.id LIMIT ${most})
     UNION ALL
     SELECT * FROM (SELECT users.id, staff_id, 0 FROM stores JOIN users ON users.id = user_id JOIN staff ON staff.id = staff_id
       WHERE boss_membership_expiration_date > ? ORDER BY stores.id DESC LIMIT ${most}) -- reads all: for an operator`,
    now(),
    now(),
  )
  // Somebody can be in more than one group. The first row with an id wins, and partners are read
  // first, so a partner who also owns a store keeps isPartner at 1.
  return found.filter(({ id }, at) => found.findIndex((one) => one.id === id) === at)
}

function playMonth() {
  // The date is all that goes in: 2026-03-05 becomes 20260305.
  const chance = chances(Number(today().replaceAll('-', '')))
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(chance() * items.length)]!
  const goods = db.all<{ id: string }>('SELECT id FROM commission_goods ORDER BY id').map(({ id }) => offeredGoods(id)!)
  const later = new Map<number, (() => void)[]>()
  let day = 0
  // An act is filed under the day it falls due: asked for on day 6 with a wait of 3, it runs on
  // day 9. A wait of 0 would come too late, since that day's list has been taken up already, and
  // days after the last are not reached.
  const inDays = (wait: number, act: () => void) => void later.set(day + wait, [...(later.get(day + wait) ?? []), act])
  const counts = { customers: 0, orders: 0, users: 0 }

  // Phone numbers go on from the count of customers: with 41 in the table the next is 15900000042.
  // The friends in distributorOf read the same number without moving it on.
  let number = db.one<{ count: number }>('SELECT count(*) AS count FROM customers -- reads all: for an operator')!.count
  function newCustomer(by?: string) {
    counts.customers++
    return customerComes({
      by,
      phone: `159${`${++number}`.padStart(8, '0')}`,
      name: someName(number),
      avatar: chance() < 0.7 ? `/static/images/people/customer${1 + Math.floor(chance() * 8)}.png` : '',
    })
  }

  function buy(customer: string, more: { seller?: string; distributor?: string } = {}) {
    const order = newNumber()
    const quantity = chance() < 0.2 ? 2 : 1
    ordered({ ...more, number: order, customer, quantity, goods: pick(goods) })
    // Counted before payment, so the total includes orders left unpaid.
    counts.orders++
    // Some think better of it.
    if (chance() < 0.05) return
    paid(order)
  }

  /** Parcels leave a day after the payment, and arrive two days later. Some go back. */
  function deliver() {
    // AND binds before OR, so each state goes with its own time limit. An order paid on day 3
    // leaves on day 4 and is due on day 6. The list is read before anything changes, so no parcel
    // is sent and received in the same pass.
    const onTheWay = db.all<{ number: string; sent_time: string | null }>(
      `SELECT platform_order_sn AS number, sent_time FROM customer_orders
       WHERE order_status_name = '${customerOrderStates.paid}' AND paid_time <= ? OR order_status_name = '${customerOrderStates.sent}' AND sent_time <= ?
       ORDER BY id -- reads all: for an operator`,
      before('1d'),
      before('2d'),
    )
    for (const { number, sent_time } of onTheWay) {
      if (!sent_time) sent(number, '顺丰', `SF${number.slice(-13)}`)
      else if (chance() < 0.95) received(number)
      else attempt(() => refunded(number))
    }
  }

  /** The partner leads customers to what the month still asks for, a part of it each day. */
  function lookAfter({ id }: Seller, share: number) {
    const span = monthSpan()
    // Today counts as well, so on the last day of the month the divisor is 1 and not 0.
    const daysLeft = Number(span.to.slice(8, 10)) - Number(today().slice(8, 10)) + 1
    for (const { key, step, target, count } of progressOf(id, span)) {
      // Target 30, share 0.6 and 4 done leave 14; over 21 days that is 0.67, rounded up to 1 for
      // today. Once the share is reached it is 0, and the query below finds nobody.
      const wanted = Math.ceil(Math.max(0, target * share - count) / daysLeft)
      const open = db.all<{ id: string }>(
        `SELECT customers.id FROM customers JOIN customer_steps ON customer_id = customers.id
         WHERE partner_id = ? AND standing = 'kept' AND subsidy_dimension_id_name = ? AND completion_status <> ${stepStates.done}
         ORDER BY joined_time DESC, customers.id LIMIT ?`,
        id,
        step,
        wanted,
      )
      while (open.length < wanted) open.push({ id: newCustomer(id) })
      for (const customer of open) {
        // A key without an entry in doingOf is a step that takes an order.
        const did = doingOf[key]
        if (did) customerDid(customer.id, did, { goods: pick(goods) })
        else buy(customer.id)
      }
    }
  }

  /** What customers do by themselves. */
  function live({ id }: Seller) {
    const known = db.all<{ id: string }>(
      "SELECT id FROM customers WHERE partner_id = ? AND standing = 'kept' ORDER BY joined_time DESC, id LIMIT 30",
      id,
    )
    // Without a kept customer there is nobody to look or draw, so a newcomer buys from this seller
    // and the day ends here.
    if (!known.length) return buy(newCustomer(), { seller: id })
    const [one, other] = [pick(known).id, pick(known).id]
    customerDid(one, 'look', { goods: pick(goods) })
    if (chance() < 0.5) buy(one, { distributor: distributorOf(id) })
    if (chance() < 0.2) customerDid(other, 'draw', { what: `${1 + Math.floor(chance() * 9)}元红包` })
    if (chance() < 0.2) customerDid(other, 'redPacket', { cents: 88 + Math.floor(chance() * 400) })
    if (chance() < 0.1) customerDid(other, 'recharge', { cents: 10_000 })
    if (chance() < 0.1) attempt(() => customerDid(other, 'rise', { what: pick(['Lv2', 'Lv3']) }))
    for (let left = Math.floor(chance() * 6); left; left--) visit(id, `visitor ${Math.floor(chance() * 90)}`)
  }
  /** Some orders come by friends who sell for a store, and who have accepted the invitation by then. */
  function distributorOf(id: string) {
    // About seven in ten calls end here, and so do those for sellers without a store; the order
    // then has no distributor.
    if (chance() > 0.3 || !db.one('SELECT 1 FROM stores WHERE user_id = ?', id)) return
    const known = 'SELECT openid FROM store_distributors WHERE user_id = ? ORDER BY associated_date LIMIT 1'
    const friend = { nickname: someName(number + 3), mobile: `157${`${number}`.padStart(8, '0')}` }
    // The friend associated the longest is used again; only a store without one gets a new friend.
    return db.one<{ openid: string }>(known, id)?.openid ?? addDistributor(id, friend)
  }

  function sellByLinks() {
    const inForce = `SELECT expert_links.id AS link, cents FROM expert_links JOIN sample_goods ON sample_goods.id = product_id
      WHERE is_ratio_effective = ${linkStates.inForce} ORDER BY expert_links.id DESC LIMIT 24 -- reads all: for an operator`
    for (const { link, cents } of db.all<{ link: string; cents: number }>(inForce)) {
      const quantity = 1 + Math.floor(chance() * 2)
      if (chance() < 0.3) attempt(() => sell({ link, order: `L${newId()}`, quantity, cents: cents * quantity }))
    }
  }

  let registered = db.one<{ count: number }>('SELECT count(*) AS count FROM users -- reads all: for an operator')!.count
  function register(inviter: Seller) {
    const staff = { director_id: inviter.staffId }
    createUser({ staff, phone: `158${`${++registered}`.padStart(8, '0')}`, realname: someName(registered) })
    // The new user has to exist before the invitees are taken.
    takeInvitees(inviter)
    counts.users++
  }

  for (day = 1; day <= days; day++) {
    // The clock moves first, so that letDayPass and the queries below already see the new day.
    advanceClock(msOf('1d'))
    letDayPass()
    later.get(day)?.forEach(attempt)
    deliver()
    workOfStaff()
    const selling = sellers()
    // Partners at positions 2, 5, 8 and so on aim at 60 percent of their targets, the others at
    // the whole.
    selling.forEach((seller, at) => {
      // Not everybody comes to the end of it.
      if (seller.isPartner) lookAfter(seller, at % 3 === 2 ? 0.6 : 1)
      live(seller)
    })
    buy(newCustomer())
    sellByLinks()
    register(pick(selling))
    if (day % 10 === 0) offerAnother()
    // Tried on days 1, 6, 11, 16, 21 and 26, but only while the job can still end within the
    // month: were jobLasts 8, day 21 would be the last.
    if (day % 5 === 1 && day + jobLasts <= days) attempt(() => publishJob(inDays))
  }
  // Comes after the loop, so that agents who first served during this month are rated too.
  rateAgents(chance)
  return counts
}

operator(
  'POST month',
  'Plays a lively month for everybody at once, and moves the clock on by 30 days: people register, customers do things and order, merchants publish work and pay it, and staff see to what waits for them.',
  () => {
    if (isServedToOthers()) refuse('Real people use this app: nobody answers them by themselves here.')
    const started = now()
    try {
      return { ...playMonth(), now: now() }
    } catch (error) {
      // Nothing of it has happened.
      setClock(started)
      // Thrown on after the clock is back, so that the request still fails for whoever made it.
      throw error
    }
  },
)
