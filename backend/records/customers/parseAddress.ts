import type { ParsedAddress } from '../../../contract/customers/addresses'
import type { DictItem } from '../../../contract/system'
import { regionFinder } from './regionIn'

const mobile = /(?<!\d)(?:\+?86[-\s]?)?(1[3-9]\d(?:[-\s]?\d{4}){2})(?!\d)/
const landline = /(?<!\d)0\d{2,3}[-\s]?\d{7,8}(?!\d)/
/** Stands for the number in the rest of the text: the name is mostly next to it. */
const phoneMark = '☎'

/** What stands around the words that count, as patterns of their own where it could also be a part of them. */
const noise = [
  /(收[件货]人(姓名)?|手机号码|联系电话|联系方式|所在地区|详细地址|收[件货]地址|邮政编码)[:：]?/g,
  /(联系人|姓名|手机号?|电话|地区|地址|邮编)(?=\s*[:：\s☎])\s*[:：]?/g,
  /(?<=^|[\s,，;；。])(姓名|地址|[您你]好|(请|麻烦[您你]?)?(帮我)?(快递)?[寄发送][到往给])/g,
  /[（(]?收[)）]?(?=$|[\s,，;；。☎])/g,
  // A postcode.
  /(?<=^|[\s,，;；。])\d{6}(?=$|[\s,，;；。])/g,
]
/** The one province that is shortened by a half of its name. */
const innerMongolia = /内蒙(?!古)/
/** Order lists write the region down twice. */
const twice = /(\p{L}{6,})\s*\1/u

const wordsOf = (text: string) => text.split(/[\s,，;；。【】[\]]+|(?=☎)|(?<=☎)/).filter(Boolean)
const placeEnds = /.{2}[路街道巷弄号楼栋幢室层座村镇乡区市县省厦店校]$/
const isName = (word: string) => /^[\p{L}·•]{2,20}$/u.test(word) && !placeEnds.test(word)
const isStreet = (word: string) => /[路街巷弄镇村]|\d[号栋幢楼室]/.test(word)

/** Who lives there, and in which street: of the words around the region, or of all if there is none. */
function around(text: string, region?: { from: number; to: number }) {
  const before = wordsOf(text.slice(0, region?.from))
  const behind = region ? text.slice(region.to).replace(/^[-–—]+/, '') : ''
  const words = [...before, ...wordsOf(behind)]
  const phoneAt = words.indexOf(phoneMark)
  const phoned = phoneAt >= 0
  const near = phoned ? phoneAt : before.some(isName) ? before.length : words.length
  const street = /^[^\s,，;；。☎]/.test(behind) ? before.length : -1

  const [nameAt = -1] = words
    .flatMap((word, at) => (isName(word) && at !== street ? [at] : []))
    // Where no number stands, a longer word behind the region is rather a building.
    .filter((at) => phoned || (region && (at < before.length || words[at]!.length < 4)))
    .sort((a, b) => Math.abs(a - near) - Math.abs(b - near))
  const detail = words.filter(
    (word, at) => at !== nameAt && word !== phoneMark && (at >= before.length || isStreet(word)),
  )
  return { name: words[nameAt], detail: detail.join(' ') }
}

/** Takes apart what somebody has pasted from a chat or another app. `regions` are provinces, cities, districts. */
export function addressParser(regions: readonly DictItem[]) {
  const regionIn = regionFinder(regions)
  return (pasted: string): ParsedAddress => {
    const phone = mobile.exec(pasted)?.[1]
    const marked = pasted.replace(phone ? mobile : landline, phoneMark)
    const text = noise
      .reduce((rest, pattern) => rest.replace(pattern, ' '), marked)
      .replace(innerMongolia, '内蒙古')
      .replace(twice, '$1')
    const region = regionIn(text)
    const [province, city, area] = region?.path ?? []
    const cities = regions.find(({ text }) => text === province)?.children ?? []
    const found: ParsedAddress = {
      ...around(text, region),
      mobile: phone?.replace(/\D/g, ''),
      phone: phone ? undefined : landline.exec(pasted)?.[0],
      province,
      // A large city is the only one of its province.
      city: city ?? (cities.length === 1 ? cities[0]!.text : undefined),
      area,
    }
    return Object.fromEntries(Object.entries(found).filter(([, value]) => value))
  }
}
