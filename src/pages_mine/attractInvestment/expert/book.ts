/*
 * Puts an influencer's record into labelled rows for cards, and words the notice about a release.
 * rowsOf combines the small row builders into rows for always, for more and for the parcel,
 * depending on the type of cooperation. Codes for the source are compared as numbers, whatever
 * form they arrive in.
 */
import { platformLook } from '@/subjects/distribution/platforms'
import { $Router } from '@/services'
import { expertSources, type Expert, type ExpertSource } from '@contract/distribution/experts'

export const screens = [
  { value: 0, text: '全部' },
  { value: 1, text: '已合作' },
  { value: 2, text: '已出单' },
]

const sources: Record<ExpertSource, string> = {
  [expertSources.square]: '达人广场',
  [expertSources.byHand]: '自联达人',
  [expertSources.search]: '搜索达人',
}
/**
 * An undefined source becomes NaN, which matches no key, and reads 搜索达人 like an unknown code.
 */
export const sourceText = (source: unknown) => sources[Number(source) as ExpertSource] ?? sources[expertSources.search]

/**
 * Here warns is set only for a missing UID, and opens only on the row that leads to another page.
 */
interface Row {
  label: string
  text: string
  warns?: boolean
  icon?: string
  opens?: () => unknown
}

const carried = ({ id, num }: Expert, type: number): Row => ({
  label: '带货商品数',
  text: `${num}`,
  // The page is told the type the card was built with, so it can tell the two kinds of cooperation
  // apart.
  opens: () => $Router.push({ name: 'takeGoodsNum', params: { type: `${type}`, id } }),
})
/**
 * A missing UID keeps its row, as the text says that no commission can be worked out without it.
 */
const uid = ({ uid: text }: Expert): Row =>
  text ? { label: '达人UID', text } : { label: '达人UID', text: '未填无法计算佣金', warns: true }

/** Where samples for an influencer go. */
export const parcelRows = ({ recipient_name, delivery_phone_number, address }: Expert) => [
  { label: '收货人', text: recipient_name },
  { label: '收货电话', text: delivery_phone_number },
  { label: '收货地址', text: address },
]

/** What a card tells of an influencer, in cooperation and after it. */
export function rowsOf(expert: Expert, type: number): { always: Row[]; more: Row[]; parcel: Row[] } {
  // Nothing is found for an unknown platform: its name is then empty, and the account's label
  // falls back to 达人平台号.
  const platform = platformLook(expert.platform)
  const source = { label: '达人来源', text: sourceText(expert.source) }
  const phone = { label: '达人手机号', text: expert.expert_phone_number }
  const start = { label: '合作起始日期', text: expert.starting_date_cooperation }
  const parcel = parcelRows(expert)
  // Type 2 is cooperation that has ended: it gains an end date and goes without platform, account
  // and WeChat.
  if (type === 2) {
    const end = { label: '合作结束日期', text: expert.termination_date_cooperation }
    return { always: [source, uid(expert)], more: [phone, start, end, carried(expert, type)], parcel }
  }
  // Any other type counts as running cooperation.
  return {
    always: [
      { label: '平台', text: platform?.short ?? '', icon: platform?.icon },
      source,
      uid(expert),
      { label: `达人${platform?.account ?? '平台号'}`, text: expert.daren_account },
    ],
    more: [phone, { label: '达人微信号', text: expert.celebrity_wechat }, start, carried(expert, type)],
    parcel,
  }
}

/** Without a UID an influencer from the square is kept for some days only. */
export const releaseNotice = ({ source, uid: known, starting_date_plus_days: day }: Expert) =>
  Number(source) === expertSources.square && !known && day ? `*${day}日前未填写达人UID将释放该达人信息至达人广场` : ''
