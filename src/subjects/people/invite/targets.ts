/*
 * Lists the ways in which an invitation can be passed on, and builds the card that goes with a
 * link. An entry's `to` names the app and the place in it.
 */
import type { ShareContent } from '@/platform/share'
import { $config } from '@/services'

export interface Target {
  text: string
  icon: string
  /** Without one the link is copied. */
  to?: Pick<ShareContent, 'provider' | 'scene'>
}

/**
 * Both WeChat entries share a provider; only the scene tells a chat from Moments.
 */
export const targets: Target[] = [
  { text: '复制链接', icon: '/static/images/pages_mine/share_link.png' },
  { text: 'QQ', icon: '/static/images/pages_mine/share_qq.png', to: { provider: 'qq', scene: 'WXSceneSession' } },
  {
    text: '微信',
    icon: '/static/images/pages_mine/share_friend.png',
    to: { provider: 'weixin', scene: 'WXSceneSession' },
  },
  {
    text: '朋友圈',
    icon: '/static/images/homeIndex/circleFriends.png',
    to: { provider: 'weixin', scene: 'WXSceneTimeline' },
  },
]

export const cardOf = (href: string): ShareContent => ({
  type: 'web',
  title: '快来开启您的第二份工作吧！',
  summary: '领券优惠购物，利用专业技能赚零花钱，更能和好友一起进行PK竞技领取大额红包哦！',
  href,
  imageUrl: $config.invitationPicture,
})
