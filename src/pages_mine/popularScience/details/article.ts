import { formatMoney, transformMoney } from '@/common/util/money'
import { moment } from '@/common/util/moment'
import { serverNow } from '@/common/util/serverTime'
import type { RecommendedSpec } from '@contract/learning/articles'

/** Editors fit their texts to wide screens: here everything finds the width of the phone. */
export const fitted = (html: string) => html.replace(/style="[^"]*"/g, 'style="max-width:100%"')

/** The minutes since then, and from an hour on the day. */
export function ageText(created: string, now = serverNow()) {
  const minutes = Math.max(0, Math.floor((now - moment(created).valueOf()) / 60_000))
  return minutes < 60 ? `${minutes}分钟前` : created.slice(0, 10)
}

export const defaultSpec = (specs: RecommendedSpec[] = []) =>
  specs.findLast((spec) => Number(spec.is_it_default_spec) === 1) ?? specs[0]

/** 1234.5 as "1,234.50". */
export const formater = (value?: string | number | null) => transformMoney(formatMoney(value || 0))

export const partsOf = (joined?: string) => joined?.split(',').filter(Boolean) ?? []
