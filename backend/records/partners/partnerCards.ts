/*
 * Registers two cards, each with a callback that looks at the caller's present state and returns
 * the card's content, or something falsy for no card. The first is for callers without a partner
 * account whose invitations have reached the target. The second is for those whose account ends
 * within ten days or has ended; its wording depends on whether the account is still active.
 */
import { activations } from '../../../contract/partners/accounts'
import { invitationTarget } from '../../../contract/partners/activation'
import { guaranteedSubsidy } from '../../../contract/partners/subsidy'
import { after, now } from '../../core/clock'
import { dayInWords } from '../messages/notifications'
import { standingCard } from '../messages/processingCards'
import { activationOf, customersWait, partnerAccount } from './accounts'
import { invited } from './activation'
import { hr, isEntitled } from './enterpriseWeChat'
import { monthSpan } from './months'
import { extendsSoon } from './subsidyPay'

/** What leads into a partner account, and to its renewal. */

const picture = '/static/images/employees/visit_icon_07.png'

standingCard('openPartner', (caller) => {
  if (partnerAccount(caller)) return
  const count = invited(caller)
  return (
    count >= invitationTarget && {
      can_wait: 1,
      title: '您可以免费开通合伙人了',
      task_content: `您已邀请${count}人，达到了${invitationTarget}人的要求。开通并加入企业微信后，每月完成指标可得${guaranteedSubsidy / 100}元保底补贴。好友已下载TarvoAPP，只计入开通当月的指标。`,
      profile_picture: picture,
      button_name: '去开通',
      button_path: '/pages_mine/subsidy/subsidy-info',
    }
  )
})

standingCard('partnerEnd', (caller) => {
  const account = partnerAccount(caller)
  if (!account || account.end_time > after('10d')) return
  const { month, to } = monthSpan()
  // Last month's subsidy may still extend the account, and this month's will.
  if (account.open_month < month || (extendsSoon(account) && isEntitled(caller, to))) return
  const end = account.end_time
  const card = { profile_picture: picture, about: end }
  if (activationOf(caller) === activations.active)
    return {
      ...card,
      title: `合伙人权益${dayInWords(end)}到期`,
      task_content: '请在到期前联系您的专属HR延长有效期，补贴和客户都不会中断。',
      ...hr,
    }
  // Customers outlast the account by customersWait: at thirty days, an end on 9 May keeps them
  // until 8 June. The title names that day once fewer than five days are left, and after it there
  // is no card.
  const until = after(customersWait, end)
  return (
    until > now() && {
      ...card,
      title: until < after('5d') ? `您的客户只保留到${dayInWords(until)}` : '合伙人权益已到期',
      task_content: `您的客户为您保留到${dayInWords(until)}，之后会转给其他合伙人。购买合伙人商品，或联系您的专属HR，就能继续跟进他们。`,
      task_end_time: until,
      button_name: '去续期',
      button_path: '/pages_mine/activateBenefits/activateBenefits',
    }
  )
})
