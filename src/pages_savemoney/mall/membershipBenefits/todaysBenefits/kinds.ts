import { twoDigits } from '@/common/util/moment'

const all = { text: '全部', search: '综合', materialId: '13366', picture: 'whole' }

const named: [text: string, materialId: string][] = [
  ['女装', '3767'],
  ['母婴', '3760'],
  ['美妆', '3763'],
  ['家居', '3758'],
  ['鞋包', '3762'],
  ['内衣', '3765'],
  ['男装', '3764'],
  ['食品', '3761'],
  ['数码', '3759'],
  ['户外', '3766'],
]

/** The kinds of deals, with the lists that the affiliate service has for them. */
export const kinds = [
  all,
  ...named.map(([text, materialId], at) => ({
    text,
    search: text,
    materialId,
    picture: `tab_${twoDigits(at + 1)}`,
  })),
]
export type DealKind = (typeof kinds)[number]
