import type { Activity } from '@contract/customers/activity'

type Doing = Partial<Activity>

const free: Record<string, (goods: string) => string> = {
  browse: (goods) => `用户浏览了${goods}0元购产品`,
  unclaimed: (goods) => `用户参与了0元购活动获得${goods}，未领取请及时联系用户领取`,
}
const sentences: Record<string, (goods: string, flag: string) => string> = {
  zero: (goods, flag) => (free[flag] ?? ((what) => `用户参与了0元购活动获得${what}`))(goods),
  browse: (goods) => `用户浏览了${goods}`,
  doublerecharge: (goods) => `用户双倍充值${goods}`,
  order: (goods) => `用户下单了${goods}`,
  turntable: (goods) => `用户完成了转盘抽奖活动，获得了${goods}`,
}

/** What a customer did, as a sentence. */
export const sentenceOf = ({ type = '', flag = '', goods_name: goods }: Doing) =>
  (Object.hasOwn(sentences, type) ? sentences[type]! : String)(goods ?? '', flag ?? '')

const labels = new Map([
  ['browse', '浏览'],
  ['doublerecharge', '双倍充值'],
  ['zero', '0元购'],
  ['order', '下单'],
])

/** The same in a few words, where the day stands beside it. */
export const labelOf = ({ type = '', goods_name: goods }: Doing) => `${labels.get(type) ?? type ?? ''}${goods ?? ''}`

/** What has a time, by its day, the latest day first. */
export function groupByDay<Entry extends Doing>(entries: readonly Entry[]) {
  const days = new Map<string, Entry[]>()
  for (const entry of entries) {
    const day = entry.create_time?.slice(0, 10)
    if (day) days.set(day, [...(days.get(day) ?? []), entry])
  }
  return [...days].map(([day, list]) => ({ day, list })).sort((a, b) => b.day.localeCompare(a.day))
}
