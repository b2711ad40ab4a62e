/*
 * Shows what a BOSS membership offers, checks who may open one, takes the payment and extends the
 * membership. Both payment endpoints only create an order; the change itself happens in
 * extendMembership, which the payment callback calls with the days bought. The three conditions
 * hold back those without a running membership, so a member can renew without meeting them again.
 * Whether a membership runs is judged from its end alone, by comparing moments as text.
 */
import { existsSync } from 'node:fs'
import {
  benefitsWithPages as opened,
  bossOffers,
  firstLevel,
  memberTexts as texts,
  type BossMemberConfigItem,
  type OpenConditions,
  type MemberText,
} from '../../../contract/boss/membership'
import { mediaPlatforms } from '../../../contract/people/media'
import type { Caller } from '../../core/caller'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { giveSamples } from '../distribution/agents'
import { storedAt } from '../files/files'
import { whenPaid, type Payment } from '../money/payments'
import { accountsInTurn } from '../people/formerNumbers'
import { chosenOffer } from '../people/memberships'
import { offersFor } from '../system/configuration'
import { allowToSell } from './talents'
import { foundTeam, membershipEnd, teamOf } from './teams'

/** Screenshots by which users show how many friends they have at WeChat. */
schema('bossConditions', [
  `CREATE TABLE friend_reviews (
    user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
    url TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT, WITHOUT ROWID`,
])

const icon = (name: string) => `/static/images/pages_boss/${name}.png`
/**
 * Keyed by the type the app asks for. Prices have no entry, because they are worked out from the
 * configured offers on each request.
 */
const benefits: Partial<Record<MemberText, BossMemberConfigItem[]>> = {
  [texts.basics]: [
    { configure_icon: icon('productData'), configuration_name: '每日任务', configuration_items: opened.dailyWork },
    { configure_icon: icon('storeRevenue'), configuration_name: '佣金排行', configuration_items: opened.bonus },
    { configure_icon: icon('shopImg'), configuration_name: '专属店铺', configuration_items: '自己的小程序店铺' },
  ],
  [texts.more]: [
    {
      configure_icon: icon('renew-yqcy'),
      configuration_name: '组建团队',
      configuration_items: `可邀请${firstLevel.members}名成员`,
    },
    {
      configure_icon: icon('renew-tcbl'),
      configuration_name: '团队提成',
      configuration_items: `${firstLevel.hundredthsOfPercent / 100}%提成比例`,
    },
    { configure_icon: icon('renew-zskf'), configuration_name: '专属客服', configuration_items: '优先解答问题' },
  ],
}

/** What a longer offer saves against buying the first one again and again, in whole yuan. */
function prices(): BossMemberConfigItem[] {
  // The first offer sets the price per day, so its place in the configuration matters. If it cost
  // 99 for 30 days, a day would be 3.30, and 365 days for 999 would save 1204.50 - 999, rounded
  // down to 205. An offer dearer than that shows 0 and not a negative saving.
  const offers = offersFor(`${bossOffers}`)
  const perDay = offers[0] ? Number(offers[0].config_value) / Number(offers[0].remark) : 0
  // The identification is the offer's place counted from 1. The app sends it back to
  // membershipPay, so both must see the offers in the same order.
  return offers.map(({ name, config_value, remark: days }, at) => ({
    configuration_content: config_value,
    configuration_items: name,
    province_establishment: Math.max(0, Math.floor(perDay * Number(days) - Number(config_value))),
    remark: `${name}，有效期${days}天`,
    configure_identification: `${at + 1}`,
    grade: 1,
  }))
}

endpoint('GET /boss/member/config', { for: 'user' }, (_caller, sent) => {
  // A type that is neither prices nor a key of benefits gets an empty list.
  const kind = whole(sent.configuration_type) as MemberText
  return kind === texts.prices ? prices() : (benefits[kind] ?? [])
})

const has = (sql: string, ...ids: string[]) => (db.one(sql, ...ids) ? 1 : 0)

const hasWorked = ({ id }: Pick<Caller, 'id'>) =>
  !!has(
    "SELECT 1 FROM bills WHERE owner_id = ? AND movement IN ('pay', 'earn by promotion') AND account = 'wallet'",
    id,
  )

/**
 * Each condition is 1 or 0. The invitation card and membershipPay go through all values, so a
 * condition added here counts in both at once. An account at WeChat does not count as a bound
 * platform.
 */
export const conditionsOf = ({ id }: Pick<Caller, 'id'>): OpenConditions => ({
  do_work: hasWorked({ id }) ? 1 : 0,
  bind_platform: has(`SELECT 1 FROM media_accounts WHERE user_id = ? AND platform <> ${mediaPlatforms.wechat}`, id),
  wx_friends: has('SELECT 1 FROM friend_reviews WHERE user_id = ?', id),
})
endpoint('GET /boss/member/openConditions', { for: 'user' }, conditionsOf)

endpoint('POST /boss/member/wxFriends', { for: 'user' }, ({ id }, sent) => {
  // The pattern is tied to the end only, so a full web address fits too, and just the part from
  // upFiles on is kept. The file name takes no slash, so it can't lead into another folder.
  const url = /upFiles\/upload\/service\/\d+\/\w+\.(?:jpe?g|png|webp)$/.exec(text(sent.url))?.[0]
  // Stands in for whoever looks at the picture: it is enough that one was uploaded. Nobody else knows where it lies.
  if (!url || !existsSync(storedAt(url))) return 0
  // There is one row for each user, so a new screenshot replaces the old one and its time.
  db.run('INSERT OR REPLACE INTO friend_reviews VALUES (?, ?, ?)', id, url, now())
  return 1
})

/**
 * A membership that ends at this very moment is over.
 */
const isMember = (end: string | null) => !!end && end > now()

/** Whoever becomes a member for the first time can let influencers try some goods. */
const firstSamples = 3
/**
 * Looks through all accounts that accountsInTurn names for this user, so closing an account and
 * opening another one brings no second set of samples.
 */
const wasMember = (userId: string) =>
  !!db.one(
    `SELECT 1 FROM users JOIN staff ON staff.id = staff_id
     WHERE users.id IN (SELECT value FROM json_each(?)) AND boss_membership_expiration_date IS NOT NULL`,
    JSON.stringify(accountsInTurn(userId)),
  )

/** Days are added to what is left, so nobody loses any by renewing early. Opening brings a store and a team. */
export function extendMembership(user: { id: string; staffId: string }, days: number) {
  // Read before anything is written, as the steps below depend on the old end. The samples must
  // also come before the update, which sets the date that wasMember looks for.
  const { end } = membershipEnd(user)
  if (!wasMember(user.id)) giveSamples(user.id, firstSamples)
  // Records the time without membership up to now. A renewal in time leaves no break.
  if (!isMember(end)) db.insert('boss_breaks', { user_id: user.id, from_time: end ?? '', to_time: now() })
  // With an end on 1 April at 10:00, buying 30 days on 25 March moves it to 1 May at 10:00. Bought
  // on 5 April, the days would count from that moment, and the start date would be set anew.
  db.update('staff', user.staffId, {
    is_boss_membership_open: 1,
    boss_membership_expiration_date: after(`${days}d`, isMember(end) ? end! : now()),
    ...(!isMember(end) && { boss_membership_start_date: now() }),
  })
  // Needed only when a membership opens or reopens, while foundTeam also runs on renewals and so
  // must cope with a team that exists.
  if (!isMember(end)) allowToSell(user.id)
  foundTeam(user.id)
}

const order = whenPaid('boss membership', ({ payerId, about }: Payment<{ days: number }>) => {
  // The payment carries just the payer and the days, so the staff row is looked up when the money
  // is in.
  const { staffId } = db.one<{ staffId: string }>('SELECT staff_id AS staffId FROM users WHERE id = ?', payerId)!
  extendMembership({ id: payerId, staffId }, about.days)
})

endpoint('POST /boss/member/membershipPay', { for: 'user' }, (caller, sent) => {
  const { end } = membershipEnd(caller)
  if (!isMember(end) && Object.values(conditionsOf(caller)).some((met) => !met)) refuse('请先完成所有开通条件再开通')
  const chosen = chosenOffer(bossOffers, { type: sent.configure_identification, payment_amount: sent.payment_amount })
  return order(caller, { subject: 'BOSS会员', payType: sent.payType, ...chosen })
})

endpoint('POST /boss/member/openMembership', { for: 'user' }, (caller, sent) => {
  // Owning the team that is named takes the place of the conditions here. Without a team the
  // comparison fails whatever was sent.
  if (teamOf(caller.id)?.id !== text(sent.id)) refuse('您还没有团队，请先开通BOSS会员。')
  return order(caller, { subject: '开通BOSS会员', payType: sent.payType, ...chosenOffer(bossOffers, sent) })
})
