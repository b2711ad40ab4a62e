/*
 * Sells memberships to merchants and users and tells them when one is about to end. An order
 * checks the chosen offer against the current price and carries its days along; once it is paid,
 * the handler given to whenPaid passes those days to extend. Merchants' memberships are kept in
 * the merchants table and users' in staff, with the same two columns. The privilege lists describe
 * the benefits for display.
 */
import {
  invitationSettings,
  offerKinds,
  type MembershipPrivilege,
  type OfferEntry,
} from '../../../contract/people/memberships'
import { roles } from '../../../contract/people/roles'
import { headStartMinutes } from '../../../contract/tasks/takes'
import { centsOf } from '../../core/cents'
import { after, before, now, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { text, whole } from '../../core/read'
import { dayInWords } from '../messages/notifications'
import { standingCard } from '../messages/processingCards'
import { whenPaid, type Payment } from '../money/payments'
import { giveFreeCertificate } from './skills'
import { isMemberNow } from './staff'
import { configurationOf, offersFor } from '../system/configuration'
import { entriesOf } from '../system/dictionaries'

/** Memberships that last for so many days. They are sold at the price of the day, and begin once that is paid. */

const platformIcons = ['Douyin', 'Wechat', 'Redbook', 'Kuaishou'].map(
  (name) => `/static/images/pages_mine/icon${name}.png`,
)
/**
 * Icons are matched by position, so the order of the dictionary's entries must follow that of
 * platformIcons. An entry beyond the fourth gets an empty remark.
 */
const platforms = () =>
  entriesOf('dict_ttddb_platform').map(({ text: name = '', value }, at) => ({
    name,
    config_value: `${value}`,
    remark: platformIcons[at] ?? '',
  }))

endpoint('GET /global/public/type/config', { for: 'everybody' }, (_, sent): OfferEntry[] => {
  // Type 4 is answered from the dictionary and the invitation settings from the configuration;
  // each other type is taken as a kind of offer.
  if (whole(sent.type) === 4) return platforms()
  return whole(sent.type) === invitationSettings ? configurationOf(`${invitationSettings}`) : offersFor(text(sent.type))
})

const privilege = (privilege_name: string, ordinary: string, vip: string): MembershipPrivilege => ({
  privilege_key: '',
  privilege_name,
  general_user_privilege_value: 0,
  general_user_privilege_content: ordinary,
  vip_user_privilege_value: 0,
  vip_user_privilege_content: vip,
})

/** How many groups of materials a merchant may have. */
const groupLimits = { ordinary: 2, member: 100 }
export const groupLimit = (isMember: boolean) => (isMember ? groupLimits.member : groupLimits.ordinary)

/**
 * The one privilege with a key and numbers. They come from groupLimits, as groupLimit does, so
 * what is displayed and what is allowed change together.
 */
const materialGroups: MembershipPrivilege = {
  ...privilege('素材库', `${groupLimits.ordinary}个素材`, `${groupLimits.member}个素材`),
  privilege_key: 'task_item_quantity',
  general_user_privilege_value: groupLimits.ordinary,
  vip_user_privilege_value: groupLimits.member,
}
const privileges = {
  merchant: [
    materialGroups,
    privilege('工作推荐', '普通排序', '优先展示'),
    privilege('工作审核', '按提交顺序', '优先审核'),
    privilege('专属客服', '无', 'VIP通道'),
  ],
  user: [
    privilege('领取工作', `部分工作发布${headStartMinutes}分钟后`, '发布后即可领取'),
    privilege('报名展示', '普通排序', '优先展示给商家'),
    privilege('技能认证', '付费认证', '免费认证一项'),
    privilege('专属客服', '无', 'VIP通道'),
  ],
}

endpoint('GET /merchantMembers/getPrivilege', { for: 'everybody' }, (_, sent) =>
  whole(sent.type) === 1 ? privileges.merchant : privileges.user,
)

/** The app names an offer by its place only, and a list can have changed since it was read. */
export function chosenOffer(kind: number, sent: { type?: unknown; payment_amount?: unknown }) {
  // The place counts from 1, so type 1 reads index 0. A type of 0 gives index -1, finds nothing
  // and is refused like a place past the end.
  const offer = offersFor(`${kind}`)[whole(sent.type) - 1] ?? refuse('该会员套餐已下架，请重新选择。')
  const cents = centsOf(offer.config_value)
  // Compared in cents. This catches a list that has changed under the app: the place would then
  // name another offer, or the same one at a new price.
  if (centsOf(sent.payment_amount) !== cents) refuse('会员价格已更新，请返回重新选择。')
  // The days travel with the order, so a later change of the offers does not alter what a payment
  // brings.
  return { cents, about: { days: whole(offer.remark) } }
}

type Bought = Payment<{ days: number }>

/** Nobody loses days by renewing early. */
export function extend(table: 'merchants' | 'staff', id: string, days: number) {
  const { end_time: end } = db.one<{ end_time: string | null }>(`SELECT end_time FROM ${table} WHERE id = ?`, id)!
  // A running membership is extended from its end, a lapsed one from now. With 10 days left, 31
  // more end in 41 days; if it ended yesterday, they end in 31. The times are compared as text, so
  // both need the same format that sorts by time.
  const begin = end && end > now() ? end : now()
  db.update(table, id, { is_it_a_member: 1, end_time: after(`${days}d`, begin) })
}

const orderMerchantVip = whenPaid('merchant membership', ({ payerId, about }: Bought) =>
  extend('merchants', payerId, about.days),
)

const orderUserVip = whenPaid('user membership', ({ payerId, about }: Bought) => {
  // Must be read before extend, after which everybody would count as a member and nobody would get
  // the certificate. The payer is a user, while the membership belongs to the staff row, hence the
  // join.
  const { id, wasMember } = db.one<{ id: string; wasMember: number }>(
    `SELECT staff.id, ${isMemberNow('staff')} AS wasMember FROM users JOIN staff ON staff.id = staff_id WHERE users.id = ?`,
    payerId,
  )!
  extend('staff', id, about.days)
  if (!wasMember) giveFreeCertificate(id)
})

/** Each end is announced a week before, and told once the last day is over, which counts as a whole. */
function endCard(name: string, end: string | null | undefined, button_path: string) {
  // No card without an end, more than seven days before it, or more than seven days after it.
  if (!end || end > after('7d') || end < before('7d')) return
  // Compares dates without the time: a membership that ends on the 10th at 15:00 is still
  // announced as ending all that day, and is over from the 11th.
  const isOver = end.slice(0, 10) < today()
  return {
    about: `${end} ${isOver ? 'over' : 'soon'}`,
    title: isOver ? `您的${name}已到期` : `您的${name}即将到期`,
    task_content: isOver
      ? '会员权益已经停止，续费后马上恢复。'
      : `有效期到${dayInWords(end)}，提前续费不会损失剩余天数。`,
    profile_picture: '/static/images/employees/visit_icon_07.png',
    button_name: '去续费',
    button_path,
    result_verification_method: '1',
  }
}
/**
 * A missing row gives undefined, which endCard treats like having no membership.
 */
const endIn = (table: 'merchants' | 'staff', id: string) =>
  db.one<{ end_time: string | null }>(`SELECT end_time FROM ${table} WHERE id = ?`, id)?.end_time

standingCard('merchantVipEnd', ({ id }) =>
  endCard('商家VIP', endIn('merchants', id), '/pages_task/missionCenterHome/merchantVip'),
)
standingCard('userVipEnd', ({ staffId }) =>
  endCard('黑卡会员', endIn('staff', staffId), '/pages_task/missionCenterHome/userVip'),
)

// The order is made for the caller, whatever merchant_id the request carries.
endpoint('POST /merchantMembers/activateMerchantMembers', { for: roles.merchant }, (caller, sent) =>
  orderMerchantVip(caller, {
    subject: '商家VIP会员费',
    payType: sent.payType,
    ...chosenOffer(offerKinds.merchant, sent),
  }),
)
endpoint('POST /userMembership/activateUserMembership', { for: 'user' }, (caller, sent) =>
  orderUserVip(caller, { subject: '黑卡会员费', payType: sent.payType, ...chosenOffer(offerKinds.user, sent) }),
)
