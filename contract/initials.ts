/** The letters under which people are listed; "#" holds names that begin with none of them. */
export const initials = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ#']

const byPinyin = new Intl.Collator('zh-Hans-CN-u-co-pinyin')

/** The first character of each letter in the order of pinyin. No Chinese word begins with I, U or V. */
const firstOf = Object.entries({
  A: '吖',
  B: '八',
  C: '嚓',
  D: '咑',
  E: '妸',
  F: '发',
  G: '旮',
  H: '哈',
  J: '丌',
  K: '咔',
  L: '垃',
  M: '妈',
  N: '拏',
  O: '喔',
  P: '妑',
  Q: '七',
  R: '呥',
  S: '仨',
  T: '他',
  W: '哇',
  X: '夕',
  Y: '丫',
  Z: '帀',
})

/** Characters that are read otherwise when they are a surname. */
const surnames: Record<string, string> = { 曾: 'Z', 单: 'S', 仇: 'Q', 翟: 'Z', 覃: 'Q', 解: 'X', 查: 'Z', 区: 'O' }

export function initialOf(name: string) {
  const first = [...name.trim().normalize('NFKD')][0]?.toUpperCase() ?? ''
  if (/^[A-Z]$/.test(first)) return first
  if (!/\p{Script=Han}/u.test(first)) return '#'
  return surnames[first] ?? firstOf.findLast(([, start]) => byPinyin.compare(first, start) >= 0)?.[0] ?? '#'
}

/** People under their letters, in the order of their names. */
export function groupByInitial<Person>(people: Person[], nameOf: (person: Person) => string) {
  const groups: Record<string, Person[]> = {}
  for (const person of [...people].sort((a, b) => byPinyin.compare(nameOf(a), nameOf(b)))) {
    ;(groups[initialOf(nameOf(person))] ??= []).push(person)
  }
  return groups
}
