import { messageKinds } from '../../../contract/messages'
import { levelName, partnerLevels } from '../../../contract/partners/accounts'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { booked } from '../../core/ledger'
import { earn } from '../../core/movements'
import { whenDue } from '../../core/passing'
import { arrivalInWords, certainFrom } from '../distribution/paydays'
import { dayInWords, notifyUser, type Notice } from '../messages/notifications'
import { isOwnAccount, never, partnerAccount, type Partner } from './accounts'
import { isEntitled, isJoining, joiningSince } from './enterpriseWeChat'
import { userOf } from './figures'
import { completionOf, isUnsure, progressOf, scoreOf } from './indicators'
import { monthAfter, monthInWords, monthName, monthSpan, thisMonth, type Span } from './months'
import { keepMonth, sellersFor, subsidyKey, subsidyOf, traineesFor, type MemberPart } from './subsidy'

/**
 * After the first subsidy, paid in the month after, the account lasts until the 10th of the next, unless it lasts
 * longer already.
 */
function afterFirst({ end_time, open_month }: Partner) {
  const until = `${monthAfter(monthAfter(open_month))}-10 23:59:59`
  return { paid_time: now(), ...(until > end_time && { end_time: until }) }
}

/** What was met while the account was open has been earned, also in the month in which it ends. */
export const openPart = ({ end_time }: Partner, { from, to }: Span): Span => ({
  from,
  to: end_time < to ? end_time : to,
})

/** The parts that come to something, in cents, by their names. */
const inWords = (parts: { customers: number; team?: number; department?: number }) =>
  [
    { name: '客户服务补贴', cents: parts.customers },
    { name: '组员培养补贴', cents: parts.team },
    { name: '部门业绩补贴', cents: parts.department },
  ]
    .flatMap(({ name, cents }) => (cents ? `${name}${yuan(cents)}元` : []))
    .join('，')

const sumOf = (parts: MemberPart[]) => parts.reduce((sum, { cents }) => sum + cents, 0)

interface Who {
  staffId: string
  id: string
}

/** What a leader gets for a member, by its name on the bill. */
export const memberParts = {
  training: {
    title: '组员培养补贴',
    keyOf: (member: string, { from }: Span) => `training of ${member} in ${from.slice(0, 7)}`,
  },
  sales: {
    title: '部门业绩补贴',
    keyOf: (member: string, { from }: Span) => `department sales of ${member} in ${from.slice(0, 7)}`,
  },
}

/** Without those for whom another leader was paid already. */
const unpaid = (members: MemberPart[], span: Span, { keyOf }: typeof memberParts.sales) =>
  members.filter(({ member }) => !booked('earn by subsidy', keyOf(member, span)).length)

/**
 * What a division's members have bought for the last day can be sent back when its leader is paid. Until that is over,
 * the leader's part waits.
 */
function payLater(who: Who, span: Span, { title, keyOf }: typeof memberParts.sales, members: MemberPart[]) {
  const [thawTime, remark] = [certainFrom(span.to), span.from.slice(0, 7)]
  for (const { member, cents } of members)
    earn({ key: keyOf(member, span), cents, user: who.id, by: 'subsidy', title, remark, thawTime })
  const cents = sumOf(members)
  return cents ? `另有${title}${yuan(cents)}元${dayInWords(thawTime)}到账，成员的订单退货后不达标的会扣除。` : ''
}

/** Pays what a month has brought. A clock that was moved back brings the same month again, and pays nothing. */
function payFor(who: Who, span: Span, { level, open_month: month }: Partner) {
  const key = subsidyKey(who, span)
  if (booked('earn by subsidy', key).length) return undefined
  const { training, sales } = memberParts
  const { certain, unsure } = traineesFor(who, span, level)
  const [{ customers }, team] = [subsidyOf(who, span, level), sumOf(unpaid(certain, span, training))]
  const cents = customers + team
  const remark = team ? `${monthInWords(month)}：${inWords({ customers, team })}` : month
  const thawTime = isUnsure(who.id, span) ? certainFrom(span.to) : undefined
  const arrived = earn({ key, cents, user: who.id, by: 'subsidy', title: '保底补贴', remark, thawTime })
  const parts = [
    payLater(who, span, training, unpaid(unsure, span, training)),
    payLater(who, span, sales, unpaid(sellersFor(who, span, level), span, sales)),
  ]
  const { title, told } = arrivalInWords(arrived, thawTime, '指标里的订单', '100分')
  return { title, told: told + parts.join('') }
}

/** What became of the month; the newest card says it. */
export const tell = (user: string, title: string, content: string, door: Notice['door']) =>
  notifyUser(user, {
    title,
    content,
    kind: messageKinds.user,
    door,
    card: { kind: 'subsidyMonth', profile_picture: '/static/images/employees/visit_icon_07.png' },
  })
export const toMonth = (month: string): Notice['door'] => ['看明细', 'minimumSubsidy', { year_month: month }]

function settle(account: Partner) {
  const { id, open_month: month, end_time, paid_time, met_month, level } = account
  const span = openPart(account, monthSpan(month))
  if (end_time <= span.from) return db.update('partners', id, { open_month: never })
  const who = { staffId: id, id: userOf(id) }
  const score = scoreOf(progressOf(who.id, span))
  const name = monthName(month)
  const changes: Record<string, Value> = { open_month: monthAfter(month) }
  if (score < 100) {
    const goesOn = end_time > now() ? '新的一个月已经开始，指标重新计算。' : ''
    const lost = inWords(subsidyOf(who, span, level))
    const missed = `${name}的客户服务指标完成了${score}分，未满100分，当月没有补贴。${lost && `已累计的${lost}不再发放。`}${goesOn}`
    tell(who.id, `${name}指标未完成，没有补贴`, missed, toMonth(month))
    return db.update('partners', id, changes)
  }
  // Each month raises once, also one that comes again.
  const rises = met_month < month && level < partnerLevels.manager
  if (met_month < month) changes.met_month = month
  if (rises) changes.level = level + 1
  const risen = rises ? `您已升为${levelName(level + 1)}级合伙人。` : ''
  if (isEntitled(who, monthSpan(month).to)) {
    const paid = payFor(who, span, account)
    if (!paid_time) Object.assign(changes, afterFirst(account))
    const extended = changes.end_time ? `合伙人权益延长到${dayInWords(String(changes.end_time))}。` : ''
    if (paid)
      tell(who.id, `${name}保底补贴${paid.title}`, `指标全部完成，${paid.told}${risen}${extended}`, [
        '看余额',
        'balanceDetails',
      ])
  } else {
    const lost = `指标全部完成，但当月您没有加入企业微信，${inWords(subsidyOf(who, span, level))}不能发放。${risen}`
    tell(who.id, `${name}补贴未发放`, lost, ['看企业微信', 'activateWeChat'])
  }
  db.update('partners', id, changes)
}

/** Whether this month's subsidy will be the first, which extends the account. */
export const extendsSoon = (account: Partner) =>
  !account.paid_time && completionOf(account.id, openPart(account, monthSpan())) === 100

/** Whoever has met their first month in time stays a partner until it is settled. */
whenDue(
  'partners',
  {
    own: isOwnAccount,
    due: () => [
      'freed_time IS NULL AND end_time BETWEEN ? AND ? AND paid_time IS NULL AND checked_end <> end_time',
      monthSpan().from,
      now(),
    ],
  },
  ({ id }) => {
    const account = partnerAccount({ staffId: id })!
    db.update('partners', id, {
      checked_end: account.end_time,
      ...(extendsSoon(account) && { end_time: monthSpan().to }),
    })
  },
)

/** A month in which all indicators were met is paid as soon as it is over. */
whenDue(
  'partners',
  { own: isOwnAccount, due: () => [`open_month < ? AND NOT ${isJoining}`, thisMonth(), joiningSince()] },
  ({ id: staffId }) => {
    const account = partnerAccount({ staffId })!
    settle(account)
    const span = openPart(account, monthSpan(account.open_month))
    if (account.end_time > span.from) keepMonth({ staffId, id: userOf(staffId) }, span, account.level)
  },
)
