import { moneyStates } from '../../../contract/money'
import { levelName } from '../../../contract/partners/accounts'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { letTimePass } from '../../core/ledger'
import { takeBackEarning, waitingEarning } from '../../core/movements'
import { whenGivenBack, type ShopOrder } from '../customers/shopOrders'
import { firstUnsureMonth } from '../distribution/paydays'
import { hasLeft } from '../people/users'
import { partnerAccount } from './accounts'
import { buyersOf, saleOf } from './commissions'
import { dealsWanted, hasDeals } from './indicators'
import { monthBefore, monthName, monthSpan, thisMonth, type Span } from './months'
import { countAnew, hasSoldEnough, keepMonth, keptMonth } from './subsidy'
import { memberParts, openPart, tell, toMonth } from './subsidyPay'

/** What partners were given for a month goes back with the goods that it stood on, as long as these can be sent back. */

interface Who {
  staffId: string
  id: string
}

/** Whoever has done too little after all brings their leader nothing. */
function losePart(member: string, span: Span, { title, keyOf }: typeof memberParts.sales) {
  const part = { key: keyOf(member, span), by: 'subsidy' } as const
  const bill = waitingEarning(part)
  if (!bill) return
  takeBackEarning(part)
  const leader = db.one<Who>('SELECT id, staff_id AS staffId FROM users WHERE id = ?', bill.owner_id)!
  countAnew(leader, span, member)
  const month = span.from.slice(0, 7)
  const name = monthName(month)
  tell(
    leader.id,
    `${name}${title}有变动`,
    `一位成员${name}的订单退货后，业绩或指标不足，对应的${yuan(bill.money)}元补贴已扣除。`,
    toMonth(month),
  )
}

function loseSales(order: ShopOrder) {
  const sale = saleOf(order)
  if (!sale) return
  const span = monthSpan(sale.month)
  if (!hasSoldEnough(sale.partner, span)) losePart(sale.member, span, memberParts.sales)
}

/** All that waits was given for this month: the one before is certain. */
function takeBackAll({ id }: Who) {
  letTimePass(id)
  const waiting = db.all<{ key: string; money: number }>(
    `SELECT key, money FROM bills WHERE owner_id = ? AND movement = 'earn by subsidy' AND state = ${moneyStates.frozen}`,
    id,
  )
  waiting.forEach(({ key }) => takeBackEarning({ key, by: 'subsidy' }))
  return waiting.reduce((sum, { money }) => sum + money, 0)
}

const hasSubsidy = ({ id }: Who) =>
  !!db.one(
    `SELECT 1 FROM bills WHERE owner_id = ? AND movement = 'earn by subsidy' AND state <> ${moneyStates.returned}`,
    id,
  )

/** A partner whose customers have bought nothing after all hasn't met the month that was settled last. */
function loseMonth(who: Who, month: string) {
  const account = partnerAccount(who)
  if (account?.met_month !== month) return
  const span = openPart(account, monthSpan(month))
  if (hasDeals(who.id, span)) return
  const level = keptMonth(who, span)?.level
  if (level === undefined) return
  const falls = account.level === level + 1
  const cents = takeBackAll(who)
  db.update('partners', who.staffId, {
    met_month: monthBefore(month),
    ...(falls && { level }),
    // The first one that stays extends the account.
    ...(!hasSubsidy(who) && { paid_time: null }),
  })
  if (!cents && !falls) return
  keepMonth(who, span, level)
  const lost = [cents && `待到账的${yuan(cents)}元补贴已扣除`, falls && `级别恢复为${levelName(level)}级`]
  const name = monthName(month)
  const content = `${name}的订单退货后，您的客户服务指标不足100分，${lost.filter(Boolean).join('，')}。`
  tell(who.id, `${name}保底补贴有变动`, content, toMonth(month))
}

function loseDeal({ customer_id }: ShopOrder) {
  const month = firstUnsureMonth()
  const who = db.one<Who>(
    'SELECT users.id, staff_id AS staffId FROM customers JOIN users ON users.id = partner_id WHERE customers.id = ?',
    customer_id,
  )
  if (!who || month === thisMonth()) return
  loseMonth(who, month)
  if (!hasDeals(who.id, monthSpan(month))) losePart(who.staffId, monthSpan(month), memberParts.training)
}

/** A member who has left has no customers any more, but what these have bought through them still counts. */
function loseFormerDeal(order: ShopOrder) {
  const sale = saleOf(order)
  if (!sale || !hasLeft(sale.partner)) return
  const span = monthSpan(sale.month)
  if (buyersOf(sale.partner, span) < dealsWanted) losePart(sale.member, span, memberParts.training)
}

whenGivenBack(loseSales)
whenGivenBack(loseDeal)
whenGivenBack(loseFormerDeal)
