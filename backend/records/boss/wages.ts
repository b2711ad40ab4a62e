/*
 * Pays BOSS members a monthly wage for sharing both a poster and an article on enough days,
 * provided that orders and clicks reach their goals too. Each share is kept in `boss_work` and
 * also puts the month into `boss_wages`, which serves as the queue of months still to settle. Once
 * the month is over, its row is taken out, the wage is worked out from the stored work and paid or
 * explained in a message. Goods given back later can still cost a wage that hasn't arrived yet.
 */
import { bossWage, monthlyWork, type SharedWork } from '../../../contract/boss/wages'
import { messageKinds } from '../../../contract/messages'
import { yuan } from '../../core/cents'
import { now, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { earn, takeBackEarning, waitingEarning } from '../../core/movements'
import { whenDue } from '../../core/passing'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import { whenGivenBack, type ShopOrder } from '../customers/shopOrders'
import { arrivalInWords, certainFrom } from '../distribution/paydays'
import { notifyUser, type Notice } from '../messages/notifications'
import { monthBefore, monthInWords, monthName, monthSpan, thisMonth } from '../partners/months'
import { whenClosing } from '../people/closing'
import { ordersOfOthers, saleOf } from '../partners/commissions'
import { clicksOfMany } from '../stores/effects'
import { isBoss } from './teams'

/** What BOSS members share day by day, and the months whose wage is still to be settled. */
schema('bossWork', [
  `CREATE TABLE boss_work (
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    day TEXT NOT NULL,
    work TEXT NOT NULL CHECK (work IN ('poster', 'article')),
    PRIMARY KEY (user_id, day, work)
  ) STRICT, WITHOUT ROWID;
  CREATE TABLE boss_wages (
    month TEXT NOT NULL,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    PRIMARY KEY (month, user_id)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX boss_wages_of_user ON boss_wages (user_id, month)`,
])

/** Counts once a day, and for members only. */
export function noteShared({ id }: { id: string }, work: SharedWork) {
  if (!isBoss(id)) return
  // The primary key of user, day and work makes a second poster on the same day change nothing.
  db.run('INSERT OR IGNORE INTO boss_work VALUES (?, ?, ?)', id, today(), work)
  // Without this row the month would never be settled, whatever work was noted for it.
  db.run('INSERT OR IGNORE INTO boss_wages VALUES (?, ?)', thisMonth(), id)
}

/** A day's work is done when both were shared. */
const daysOf = (userId: string, from: string, to: string) =>
  db
    .all<{ day: string }>(
      'SELECT day FROM boss_work WHERE user_id = ? AND day BETWEEN ? AND ? GROUP BY day HAVING count(*) = 2 ORDER BY day',
      userId,
      from.slice(0, 10),
      to.slice(0, 10),
    )
    .map(({ day }) => day)

/** What a month has brought so far, in cents. */
function wageOf(userId: string, month: string) {
  const span = monthSpan(month)
  const days = daysOf(userId, span.from, span.to).length
  const { orders } = ordersOfOthers(userId, span)
  const clicks = clicksOfMany(userId, span, monthlyWork.clicksOfOne)
  const isMet = days >= bossWage.days && orders >= monthlyWork.orders && clicks >= monthlyWork.clicks
  // All three goals must be met, or the wage is zero; there are no partial wages. At 24 days with
  // a threshold of 22, it is the base plus two further days, times 100 to turn yuan into cents.
  const cents = isMet ? (bossWage.base + (days - bossWage.days) * bossWage.perFurtherDay) * 100 : 0
  return { days, orders, clicks, cents }
}

// The days reach back to the start of the previous month, while orders, clicks and earnings are
// those of the current month alone. `earned` stays at zero until all goals are met.
endpoint('GET /boss/member/wage', { for: 'user' }, ({ id }) => {
  const { orders, clicks, cents } = wageOf(id, thisMonth())
  const shared = db.all<{ work: SharedWork }>('SELECT work FROM boss_work WHERE user_id = ? AND day = ?', id, today())
  return {
    days: daysOf(id, monthSpan(monthBefore(thisMonth())).from, today()),
    today: shared.map(({ work }) => work),
    orders,
    clicks,
    earned: yuan(cents),
  }
})

// A user without a membership gets the same empty answer, but nothing is noted for them.
endpoint('POST /boss/member/posterShared', { for: 'user' }, (caller, sent) => {
  if (!db.one('SELECT 1 FROM promotion_pictures WHERE id = ?', text(sent.meId))) refuse('该素材已下架。')
  noteShared(caller, 'poster')
  return null
})

/**
 * Goals that were met leave `false` in the list, which the filter drops. With 2 of 3 orders and
 * all else reached, only the sentence about orders remains.
 */
const missing = ({ days, orders, clicks }: ReturnType<typeof wageOf>) =>
  [
    days < bossWage.days && `每日工作完成${days}天，满${bossWage.days}天才有保底工资`,
    orders < monthlyWork.orders && `出单${orders}单，需要${monthlyWork.orders}单（自己购买的不计）`,
    clicks < monthlyWork.clicks &&
      `商品点击${clicks}次，需要${monthlyWork.clicks}次（每人每天最多计${monthlyWork.clicksOfOne}次）`,
  ]
    .filter(Boolean)
    .join('；')

const tell = (user: string, title: string, content: string, door: Notice['door'] = ['看任务', 'bossDailyMission']) =>
  notifyUser(user, {
    kind: messageKinds.user,
    title,
    content,
    door,
    card: { kind: 'bossWage', profile_picture: '/static/images/pages_boss/miss_friendsPoster.png' },
  })

/**
 * Paying and taking back must build the same key, since it is how a returned order leads to the
 * wage of its month.
 */
const wageKey = (user: string, month: string) => `boss wage ${month} ${user}`

/**
 * Works off one queued month, whose row goes first so that it isn't settled again. A month with
 * shares but no full day, such as posters only, ends without a message.
 */
function settle({ user_id: user, month }: { user_id: string; month: string }) {
  db.run('DELETE FROM boss_wages WHERE month = ? AND user_id = ?', month, user)
  const wage = wageOf(user, month)
  if (!wage.days) return
  const name = monthName(month)
  if (!wage.cents) return tell(user, `${name}没有保底工资`, `${missing(wage)}。`)
  const span = monthSpan(month)
  const certain = certainFrom(span.to)
  // The wage is held back only while returns could still undo it: the date from which orders are
  // certain lies ahead, and fewer than the needed orders are certain already. With three needed
  // and two certain it waits; with three certain it is paid at once.
  const thawTime = certain > now() && ordersOfOthers(user, span).certain < monthlyWork.orders ? certain : undefined
  const arrived = earn({
    key: wageKey(user, month),
    cents: wage.cents,
    user,
    by: 'reward',
    title: '保底工资',
    remark: `${monthInWords(month)}完成每日工作${wage.days}天`,
    thawTime,
  })
  const { title, told } = arrivalInWords(arrived, thawTime, '您的订单', `${monthlyWork.orders}单`)
  const door: Notice['door'] = ['看账单', 'billDetails', { id: arrived[0]!.id }]
  tell(user, `${name}保底工资${title}`, `您完成了${wage.days}天工作，${told}`, door)
}

/** Whoever has sold too little after all gets no wage, as long as the goods can be sent back. */
function loseWage(order: ShopOrder) {
  const sale = saleOf(order)
  if (!sale) return
  const { partner, month } = sale
  const wage = { key: wageKey(partner, month), by: 'reward' } as const
  // Only a wage still waiting can be taken back. The bill is read before that, because the message
  // names its amount.
  const bill = waitingEarning(wage)
  const { orders } = ordersOfOthers(partner, monthSpan(month))
  // Going from four orders to three keeps the wage; going from three to two loses it.
  if (!bill || orders >= monthlyWork.orders) return
  takeBackEarning(wage)
  const name = monthName(month)
  const lost = `退货后您${name}只出单${orders}单，需要${monthlyWork.orders}单，待到账的${yuan(bill.money)}元已扣除。`
  tell(partner, `${name}保底工资有变动`, lost)
}
whenGivenBack(loseWage)

/** Settled on the first of the next month. */
whenDue('boss_wages', { own: 'user_id = ?', due: () => ['month < ?', thisMonth()], by: ['user_id', 'month'] }, settle)

whenClosing(({ id }) => {
  // Refusing comes before the deletes, so a member with a wage to come keeps their work and their
  // queued months.
  if (wageOf(id, thisMonth()).cents) refuse('您本月的保底工资还未发放，请等到账并提现后再注销。')
  db.run('DELETE FROM boss_wages WHERE user_id = ?', id)
  db.run('DELETE FROM boss_work WHERE user_id = ?', id)
})
