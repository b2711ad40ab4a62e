import type { ParsedAddress } from '../../../contract/customers/addresses'
import type { DictItem } from '../../../contract/system'

const labels =
  /(收件人|收货人|联系人|姓名|联系电话|手机号码|手机号|手机|电话|所在地区|地区|详细地址|收货地址|地址)\s*[:：]?\s*/g
const mobile = /(?<!\d)1[3-9]\d(?:[-\s]?\d{4}){2}(?!\d)/
/** People leave away what kind of place it is: "广西桂林七星" is a region too. */
const short = (name: string) =>
  name.replace(/(特别行政区|(维吾尔|壮族|回族)?自治区|自治州|地区|省|市|区|县)$/, '') || name

interface Place {
  item: DictItem
  /** Where in the text it begins and ends. */
  from: number
  to: number
}

/** The place that the text names first from there on, by its full name if possible. */
function find(text: string, after: number, items: readonly DictItem[] = []): Place | undefined {
  const found = items.flatMap((item) =>
    [item.text!, short(item.text!)].flatMap((name) => {
      const from = name.length > 1 ? text.indexOf(name, after) : -1
      return from < 0 ? [] : [{ item, from, to: from + name.length }]
    }),
  )
  return found.sort((a, b) => a.from - b.from || b.to - a.to)[0]
}

/** What somebody has pasted from a chat, taken apart as well as it can be. `regions` are provinces, cities, districts. */
export function parseAddress(pasted: string, regions: readonly DictItem[]): ParsedAddress {
  const phone = mobile.exec(pasted)?.[0]
  const text = pasted.replace(phone ?? '', '\n').replace(labels, ' ')

  const named = find(text, 0, regions)
  // Whoever begins with a large city leaves its province away.
  const province =
    named ?? regions.map((item) => ({ item, city: find(text, 0, item.children) })).find(({ city }) => city)
  const start = named?.to ?? 0
  const cities = province?.item.children
  // Under a municipality the city is the same place as the province.
  const city =
    find(text, start, cities) ?? (cities?.length === 1 ? { item: cities[0]!, from: start, to: start } : undefined)
  const area = city && find(text, city.to, city.item.children)
  const last = area ?? city ?? named

  const begin = last ? (named ?? city ?? last).from : text.length
  const [detail = ''] = last
    ? text
        .slice(last.to)
        .trim()
        .split(/[\n,，;；]/)
    : []
  const rest = `${text.slice(0, begin)} ${last ? text.slice(text.indexOf(detail, last.to) + detail.length) : ''}`
  const name = rest.split(/[\s,，;；。]+/).find((word) => /^[\p{L}·]{2,20}$/u.test(word))

  const told = {
    name,
    mobile: phone?.replace(/\D/g, ''),
    province: province?.item.text,
    city: city?.item.text,
    area: area?.item.text,
    detail: detail.trim(),
  }
  return Object.fromEntries(Object.entries(told).filter(([, value]) => value))
}
