import type { DictItem } from '../../../contract/system'

interface Region {
  name: string
  /** The name without what kind of place it is: "广西桂林七星" is a region too. */
  stem: string
  /** The names from its province down to itself. */
  path: string[]
}

const kinds = /(特别行政区|自治[区州县旗]|地区|新区|[省市区县盟旗])$/
const peoples =
  /((维吾尔|哈萨克|柯尔克孜|塔吉克|蒙古)族?|(壮|回|藏|彝|苗|布依|侗|瑶|白|土家|哈尼|傣|黎|傈僳|佤|畲|拉祜|水|东乡|纳西|景颇|土|达斡尔|仫佬|羌|布朗|撒拉|毛南|仡佬|锡伯|怒|保安|独龙|裕固|满|朝鲜)族)+$/

function stemOf(name: string) {
  const bare = name.replace(kinds, '')
  return [bare.replace(peoples, ''), bare].find(({ length }) => length > 1) ?? name
}

const regionsIn = (items: readonly DictItem[] = [], above: string[] = []): Region[] =>
  items.flatMap(({ text: name = '', children }) => {
    const path = [...above, name]
    return [{ name, stem: stemOf(name), path }, ...regionsIn(children, path)]
  })

/** Streets are often called like a region: "南京东路", "惠城镇". */
const street = /^[东南西北中]?(大?[道街]|[路巷弄镇乡村])/
const kindNamed = /^(自治|新)?[省市区州县盟旗]/

/** How many letters from there on can be the region's name: with its kind, or without. */
function lengths(text: string, { name, stem }: Region) {
  if (!text.startsWith(stem)) return []
  // "青岛市南区" is 青岛 and its 市南区.
  if (text.startsWith(name)) return name === stem ? [name.length] : [name.length, stem.length]
  const after = text.slice(stem.length)
  const kind = kindNamed.exec(after)?.[0]
  if (kind) return name.endsWith(kind.at(-1)!) ? [stem.length + kind.length] : []
  return street.test(after) ? [] : [stem.length]
}

/** Regions that the text names one after the other. */
interface Named {
  path: string[]
  /** How many of them, in how many letters, and where the text goes on. */
  names: number
  letters: number
  to: number
}

/** Between two regions. Counties without a city stand under one that is called "县" or the like. */
const gap = /^[\s\-–—·,，|]*((市辖区|(省|自治区)直辖县(级行政区划)?|县)[\s\-–—·,，|]*)?/

const lies = (region: Region, within: string[]) =>
  region.path.length > within.length &&
  // A large city is its own province, and "重庆市 重庆市 云阳县" lies beside its city.
  within.every((name, level) => region.path[level] === name || (level && name === within[0]))

const better = (a: Named, b: Named) => b.letters - a.letters || a.path.length - b.path.length || b.names - a.names

function namedAt(regions: Map<string, Region[]>, text: string, at: number, within: string[] = []): Named | undefined {
  const found = (regions.get(text.slice(at, at + 2)) ?? [])
    .filter((region) => lies(region, within))
    .flatMap((region) =>
      lengths(text.slice(at), region).map((letters) => {
        const to = at + letters
        const inside = namedAt(regions, text, to + gap.exec(text.slice(to))![0].length, region.path)
        return inside
          ? { ...inside, names: inside.names + 1, letters: inside.letters + letters }
          : { path: region.path, names: 1, letters, to }
      }),
    )
    .sort(better)
  const [best, next] = found
  // Several cities have a 鼓楼区.
  const unclear = best && next && !better(best, next) && `${best.path}` !== `${next.path}`
  return unclear ? undefined : best
}

/** One short name alone is a place only where words begin and go on: "杭州文三路", but not "王海南". */
const stands = (text: string, from: number, { names, to }: Named) =>
  names > 1 ||
  kinds.test(text.slice(from, to)) ||
  (/(^|[\s,，;；。])$/.test(text.slice(0, from)) && /^[^\s,，;；。]/.test(text.slice(to)))

/** Finds the region that a text names, in a dictionary: provinces, their cities, their districts. */
export function regionFinder(dictionary: readonly DictItem[]) {
  const regions = new Map<string, Region[]>()
  for (const region of regionsIn(dictionary)) {
    const begin = region.name.slice(0, 2)
    regions.set(begin, [...(regions.get(begin) ?? []), region])
  }
  return (text: string) =>
    text
      .split('')
      .flatMap((_, from) => {
        const named = namedAt(regions, text, from)
        return named && stands(text, from, named) ? [{ ...named, from }] : []
      })
      .sort((a, b) => b.letters - a.letters)[0]
}
