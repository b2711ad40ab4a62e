/*
 * Turns the activities attached to goods into tabs, cards and the steps towards a gift. An
 * activity counts only when it has an id; `tabsOf` and `viewsOf` both keep that rule and the same
 * order, and a tab's `value` is the `id` of the matching view. The notes tab comes last and has no
 * view. `stepsOf` stands apart and reads only the free activity.
 */
import type { Earning, FreeActivity, GoodsActivities } from '@contract/goods/library'

/**
 * Tabs carry this as the text "99999" beside the activity ids, so compare it as text.
 */
export const notesTab = 99999

/**
 * The order of the keys is the order of the tabs, and each key must be a field of
 * `GoodsActivities`, because `present` looks it up there.
 */
const kinds = { zeroInfo: '0元购分享', recharge: '充值免费送分享', threepeopleInfo: '三人行分享' } as const
export type ActivityKind = keyof typeof kinds

const present = (activities: GoodsActivities, kind: ActivityKind) => !!activities[kind]?.id

/** The activities that goods take part in, and always the notes about them. */
export const tabsOf = (activities: GoodsActivities = {}) => [
  ...(Object.keys(kinds) as ActivityKind[])
    .filter((kind) => present(activities, kind))
    .map((kind) => ({ value: activities[kind]!.id, text: kinds[kind] })),
  { value: `${notesTab}`, text: '笔记素材库' },
]

interface View {
  kind: ActivityKind
  id: string
  title: string
  suite: string
  sold: number
  price: string
  figures: { label: string; value: string }[]
  /** What partners get by their contacts. */
  full?: Earning
  line: string
  /** Which prices `specifications` shows. */
  suiteType?: 2 | 3
  /** A page of the mini program with more of them. */
  more?: string
  note?: string
}

/** What the card of each activity says. */
export function viewsOf({ zeroInfo, recharge, threepeopleInfo }: GoodsActivities = {}): View[] {
  const views: View[] = []
  if (zeroInfo?.id) {
    const { id, suite_name: suite, actual_sales_svolume: sold, help_num } = zeroInfo
    views.push({
      kind: 'zeroInfo',
      id,
      suite,
      sold,
      title: '零元购分享',
      price: '0.00',
      figures: [
        { label: '分佣比例', value: '0%' },
        { label: '预估获客数', value: `${help_num}人` },
      ],
      line: `邀请${help_num}位好友助力砍到0元`,
    })
  }
  // Spread into the two views that pay a commission; the free activity sets its own `figures` and
  // leaves `full` out.
  const earned = (activity: Earning) => ({
    figures: [
      { label: '分佣比例', value: `${activity.talent_commission_percent}%` },
      { label: '预估佣金', value: `￥${activity.talent_commission_amount}` },
    ],
    full: activity,
  })
  if (recharge?.id) {
    // `price` stays as it came, while `line` passes it through `Number`, so "99.00" reads 99
    // there.
    const { id, suite_name: suite, actual_sales_svolume: sold, recharge: price } = recharge
    views.push({
      kind: 'recharge',
      id,
      suite,
      sold,
      price,
      title: '充值免费送分享',
      suiteType: 2,
      more: '/packageActive/pages/doubleTopUp/index',
      ...earned(recharge),
      line: `充值${Number(price)}元，该商品免费拿`,
      note: '充值金可参与购买Tarvo平台商场所有商品（100%抵扣）',
    })
  }
  if (threepeopleInfo?.id) {
    const {
      id,
      suite_name: suite,
      actual_sales_svolume: sold,
      retail_price: price,
      gift_goods_info: gift,
    } = threepeopleInfo
    views.push({
      kind: 'threepeopleInfo',
      id,
      suite,
      sold,
      price,
      title: '三人行分享',
      suiteType: 3,
      more: '/packageActive/pages/threeTogether/index',
      ...earned(threepeopleInfo),
      line: `一人买，两人送：购买后可赠送2位好友${gift?.suite_name ?? ''}`,
    })
  }
  return views
}
export type ActivityView = View

/** How somebody comes to a gift that friends have helped with. */
export function stepsOf(activity: FreeActivity) {
  const {
    directly_receive,
    receive_condition: condition,
    help_num,
    help_condition,
    satisfy_amount,
    first_order,
  } = activity
  const postage = `邮费${condition?.text_postage ?? ''}元(偏远地区除外)`
  const last = '7天未领取视为放弃'
  // Only 2 asks for the help of friends; any other value, even a missing one, gives the steps for
  // receiving directly.
  if (Number(directly_receive) !== 2) return ['点击立即领取', `${first_order ? '非首单' : ''}支付${postage}`, last]
  const invite = `邀请${help_num}${Number(help_condition) === 1 ? '位新用户' : '人'}砍至0元`
  // Here the gift travels with an order of at least `satisfy_amount`, so no postage step follows.
  if (Number(condition?.text_type) === 1) return [`${invite}并任意消费满${satisfy_amount}元随单发货`, last]
  return [invite, first_order ? `全场首单包邮,非首单${postage}` : postage, last]
}
