import { messageKinds } from '../../../contract/messages'
import { levelName, partnerLevels } from '../../../contract/partners/accounts'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { booked } from '../../core/ledger'
import { earn } from '../../core/movements'
import { settleInParts } from '../../core/passing'
import { notifyUser } from '../messages/notifications'
import { never, type Partner } from './accounts'
import { isEntitled, isJoining, joiningSince } from './enterpriseWeChat'
import { userOf } from './figures'
import { progressOf, scoreOf } from './indicators'
import { monthAfter, monthSpan, thisMonth, type Span } from './months'
import { keepMonth, subsidyKey, subsidyOf } from './subsidy'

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

const monthName = (month: string) => `${Number(month.slice(5))}月`

/** Pays what a month has brought. A clock that was moved back brings the same month again, and pays nothing. */
function payFor(who: { staffId: string; id: string }, span: Span, { level, open_month: month }: Partner) {
  const key = subsidyKey(who, span)
  if (booked('earn by subsidy', key).length) return 0
  const cents = subsidyOf(who, span, level).total
  earn({ key, cents, user: who.id, by: 'subsidy', title: '保底补贴', remark: month })
  return cents
}

/** What became of the month; the newest card says it. */
const tell = (user: string, title: string, content: string, way: [button: string, path: string]) =>
  notifyUser(user, {
    title,
    content,
    kind: messageKinds.user,
    card: {
      kind: 'subsidyMonth',
      profile_picture: '/static/images/employees/visit_icon_07.png',
      button_name: way[0],
      button_path: way[1],
    },
  })
const toMonth = (month: string): [string, string] => [
  '看明细',
  `/pages_mine/minimumSubsidy/minimumSubsidy?year_month=${month}`,
]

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
    const missed = `${name}的客户服务指标完成了${score}分，未满100分，当月没有补贴。${goesOn}`
    tell(who.id, `${name}指标未完成，没有补贴`, missed, toMonth(month))
    return db.update('partners', id, changes)
  }
  // Each month raises once, also one that comes again.
  const rises = met_month < month && level < partnerLevels.manager
  if (met_month < month) changes.met_month = month
  if (rises) changes.level = level + 1
  const risen = rises ? `您已升为${levelName(level + 1)}级合伙人。` : ''
  if (isEntitled(who, monthSpan(month).to)) {
    const cents = payFor(who, span, account)
    if (!paid_time) Object.assign(changes, afterFirst(account))
    if (cents)
      tell(who.id, `${name}保底补贴已到账`, `指标全部完成，${yuan(cents)}元已转入您的余额。${risen}`, [
        '看余额',
        '/pages_mine/cash-withdrawal/balanceDetails',
      ])
  } else {
    const lost = `指标全部完成，但当月您没有加入企业微信，补贴不能发放。${risen}`
    tell(who.id, `${name}补贴未发放`, lost, ['看企业微信', '/pages_message/activateWeChat'])
  }
  db.update('partners', id, changes)
}

const due = `SELECT * FROM partners WHERE open_month < ? AND NOT ${isJoining}`

/** A month in which all indicators were met is paid as soon as it is over. */
settleInParts(
  (caller) =>
    caller
      ? db.all<Partner>(`${due} AND id = ?`, thisMonth(), joiningSince(), caller.staffId)
      : db.all<Partner>(`${due} ORDER BY open_month LIMIT 100`, thisMonth(), joiningSince()),
  ({ id }) => {
    for (const account of db.all<Partner>(`${due} AND id = ?`, thisMonth(), joiningSince(), id)) {
      settle(account)
      const span = openPart(account, monthSpan(account.open_month))
      if (account.end_time > span.from) keepMonth({ staffId: id, id: userOf(id) }, span, account.level)
    }
  },
)
