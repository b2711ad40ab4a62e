import { after, before, now } from '../../core/clock'
import { dayInWords } from '../messages/notifications'
import { offeredEvery, standingCard } from '../messages/processingCards'
import { isPartner } from '../partners/accounts'
import { staffHas } from '../people/staff'
import { conditionsOf } from './membership'
import { membershipEnd } from './teams'

/** What leads into the BOSS membership and the store, and back to them for as long as somebody has them. */

const picture = (name: string) => `/static/images/pages_boss/${name}.png`

/** Whoever has earned something here can go on to a store. The last conditions are met on the page itself. */
standingCard('bossInvitation', (caller) => {
  const { end } = membershipEnd(caller)
  const conditions = conditionsOf(caller)
  if (end || !conditions.do_work) return
  const left = Object.values(conditions).filter((isMet) => !isMet).length
  return {
    can_wait: 1,
    about: offeredEvery('30d', caller.id, 'bossInvitation'),
    title: '开一家自己的店，成为BOSS',
    task_content: `您已经有工作收入。${left ? `再完成${left}项条件` : '条件已经全部完成，现在'}就能开通BOSS会员，拥有小程序店铺，组建团队拿提成。`,
    profile_picture: picture('renew-yqcy'),
    button_name: '去了解',
    // The poster offers the membership only to those without a store.
    button_path: staffHas(caller, 'wx_distribution_flag = 1') ? '/pages_boss/bossVip' : '/pages_boss/propagatePage',
    result_verification_method: '1',
  }
})

/** For as long as the membership runs. */
standingCard('boss', (caller) => {
  const { end } = membershipEnd(caller)
  if (!end || end <= now()) return
  return {
    can_wait: 1,
    title: '您的BOSS会员权益',
    task_content: `店铺、团队和排行都在这里。有效期到${dayInWords(end)}。`,
    profile_picture: picture('hotBrand'),
    button_name: '进入BOSS',
    button_path: '/pages/tabBar/bossIndex',
  }
})

/** Announced two weeks before, and told for a month after it. */
standingCard('bossEnd', (caller) => {
  const { end } = membershipEnd(caller)
  if (!end || end > after('14d') || end < before('30d')) return
  const isOver = end <= now()
  return {
    about: `${end} ${isOver ? 'over' : 'soon'}`,
    title: isOver ? 'BOSS会员已到期' : `BOSS会员${dayInWords(end)}到期`,
    task_content: isOver
      ? `您的店铺照常营业，团队管理、团队提成、${isPartner(caller) ? '签到、' : ''}保底工资和额外奖金已经停止，续费后马上恢复。`
      : '提前续费不会损失剩余天数，权益一直不断。',
    profile_picture: picture('renew-drzsqx'),
    button_name: '去续费',
    button_path: '/pages_boss/bossRenew',
    result_verification_method: isOver ? '1' : '2',
  }
})

standingCard('store', (caller) => {
  if (!staffHas(caller, 'wx_distribution_flag = 1')) return
  return {
    can_wait: 1,
    title: '您的小程序店铺',
    task_content: '看看哪些商品卖得好、谁买得最多，再邀请朋友一起分销。',
    profile_picture: '/static/images/employees/visit_icon_10.png',
    button_name: '进入店铺',
    button_path: '/pages_mine/wechatDistribution/index',
  }
})
