import { messageKinds } from '../../../contract/messages'
import { invitationTarget, type PartnerGoods } from '../../../contract/partners/activation'
import { partnerLevels } from '../../../contract/partners/accounts'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { dayInWords, notifyUser } from '../messages/notifications'
import { lookAnew } from '../messages/processingCards'
import { accountsBefore } from '../people/formerNumbers'
import { someName } from '../people/someName'
import { createUser, hasLeft, needUser, userByPhone, whenRegistered } from '../people/users'
import { countInvitee } from '../tasks/invitedPeople'
import { extendPartnerAccount, isPartner, openPartnerAccount, partnerAccount, setPartnerLevel } from './accounts'
import { lackOf } from './enterpriseWeChat'
import { takeInvitees } from './invitees'
import { monthsLater } from './months'

/** How users become partners: free, for having invited enough others, or by what they buy in the mini program. */
schema('partnerGoods', [
  `CREATE TABLE partner_goods (
    goods_id TEXT PRIMARY KEY,
    goods_name TEXT NOT NULL,
    goods_image TEXT NOT NULL,
    suite_name TEXT NOT NULL,
    price_cents INTEGER NOT NULL,
    months INTEGER NOT NULL
  ) STRICT`,
  // Who has helped to open whose account.
  `CREATE TABLE partner_helpers (
    user_id TEXT PRIMARY KEY,
    inviter_id TEXT NOT NULL
  ) STRICT, WITHOUT ROWID`,
])

/** Each person helps one other to become a partner, whatever accounts they open and close. */
const helpers = `FROM staff JOIN users ON staff_id = staff.id WHERE director_id = ? AND director_id <> ''
  AND NOT EXISTS (
    SELECT 1 FROM partner_helpers AS known WHERE inviter_id <> director_id
      AND (known.user_id = users.id OR known.user_id IN (SELECT former_id FROM returned WHERE returned.user_id = users.id))
  )`
/** Also when somebody else has the number by now: what it has brought once it doesn't bring again. */
whenRegistered(
  ({ id, phone }) =>
    void db.run(
      `INSERT OR IGNORE INTO partner_helpers SELECT ?, inviter_id FROM partner_helpers
       WHERE user_id IN (SELECT value FROM json_each(?)) LIMIT 1`,
      id,
      JSON.stringify(accountsBefore(phone).filter(hasLeft)),
    ),
)
export const invited = ({ staffId }: Pick<Caller, 'staffId'>) =>
  db.one<{ count: number }>(`SELECT count(*) AS count ${helpers}`, staffId)!.count

endpoint('POST /qelapi/partner/queryInviteProgress', { for: 'user' }, (caller) => ({
  invite_count: invited(caller),
  target_count: invitationTarget,
}))

/** Whoever doesn't meet the first month's indicators in so many months is no partner any more. */
const firstTerm = 2

/** Two months used to be sixty days, which ended before the last day of July and August together. */
schema('2026-12-24 16:24 partnerTerms', [
  `UPDATE partners SET end_time = max(end_time, date(start_time, '+2 months') || ' 23:59:59')
   WHERE end_time > datetime('now', '+8 hours')
     AND end_time BETWEEN datetime(start_time, '+60 days', '-1 seconds') AND datetime(start_time, '+60 days')`,
])

endpoint('POST /qel_project/public/open_partnership_account', { for: 'user' }, (caller) => {
  if (isPartner(caller)) refuse('您已经开通过Tarvo合伙人', 400)
  // The same invitations don't count twice.
  if (partnerAccount(caller)) refuse('您的合伙人权益已到期，请联系您的专属HR延长会员有效期。', 400)
  const missing = invitationTarget - invited(caller)
  if (missing > 0) refuse(`还差${missing}位邀请用户，邀请满${invitationTarget}人即可免费开通。`, 400)
  db.run(`INSERT OR IGNORE INTO partner_helpers SELECT users.id, director_id ${helpers}`, caller.staffId)
  openPartnerAccount(caller, monthsLater(firstTerm, now()))
  takeInvitees(caller)
  lookAnew(caller.id)
  return null
})

endpoint('POST /qelapi/goods/vipGoods', { for: 'user' }, () => ({
  goods: db
    .all<PartnerGoods & { price_cents: number; months: number }>('SELECT * FROM partner_goods ORDER BY price_cents')
    .map(({ price_cents, months, ...goods }) => ({
      ...goods,
      retail_price: yuan(price_cents),
      category_name: `${months}个月`,
    })),
}))

/** Somebody has bought the right, or HR gives it: they hear of it here, since it happens outside. */
export function grant(user: { id: string; staffId: string }, endOf: (from: string) => string) {
  const isNew = !isPartner(user)
  extendPartnerAccount(user, endOf)
  takeInvitees(user)
  const lack = lackOf(user)
  notifyUser(user.id, {
    kind: messageKinds.user,
    title: isNew ? '合伙人权益已开通' : '合伙人权益已延长',
    content: `有效期到${dayInWords(partnerAccount(user)!.end_time)}。完成每月指标，就能拿到保底补贴。${lack && `${lack}。`}`,
    door: ['看本月指标', 'minimumSubsidy'],
    card: { kind: 'partnerTerm', profile_picture: '/static/images/employees/visit_icon_07.png' },
  })
}

operator(
  'POST partners/PHONE/buy',
  'The user buys goods that open a partner account: {"goods": "高山云雾绿茶 合伙人礼盒"}, by their name or id.',
  ({ PHONE, goods }) => {
    const bought =
      db.one<{ months: number }>('SELECT months FROM partner_goods WHERE ? IN (goods_id, goods_name)', text(goods)) ??
      refuse('没有这件商品。')
    grant(needUser(PHONE), (from) => monthsLater(bought.months, from))
  },
)

operator('POST partners/PHONE/extend', 'The partner’s HR extends the account: {"days": 30}.', ({ PHONE, days }) => {
  const user = needUser(PHONE)
  if (!partnerAccount(user)) refuse('该用户还不是合伙人。')
  grant(user, (from) => after(`${Math.max(1, whole(days, 30))}d`, from))
})

operator('POST partners/PHONE/level', 'The partner rises, or falls: {"level": 2}, from 1 to 3.', ({ PHONE, level }) => {
  const wanted = whole(level)
  if (!(Object.values(partnerLevels) as number[]).includes(wanted)) refuse('级别只能是1、2或3。')
  const user = needUser(PHONE)
  if (!partnerAccount(user)) refuse('该用户还不是合伙人。')
  setPartnerLevel(user, wanted)
})

let guests = 0
operator(
  'POST invitations/PHONE',
  'Others register with the user’s invitation code: {"count": 1}.',
  ({ PHONE, count }) => {
    const user = needUser(PHONE)
    for (let left = Math.min(Math.max(1, whole(count, 1)), 100); left; left--) invite(user.staffId)
    takeInvitees(user)
  },
)

/** Somebody who has come by an invitation. */
export function invite(staffId: string, create_time = now()) {
  const free = () => `189${`${++guests}`.padStart(8, '0')}`
  let phone = free()
  while (userByPhone(phone)) phone = free()
  createUser({ phone, realname: someName(guests), staff: { director_id: staffId, create_time } })
  countInvitee(staffId, phone)
}
