import type { Yuan } from '../../contract/money'
import { text } from './read'
import { refuse } from './refuse'

/** Money is counted in whole cents. What is written in yuan is cut to cents, never rounded: 12.349 is 1234. */
export function centsOf(yuan: unknown, refusalCode?: number) {
  const [, whole, fraction = ''] = /^(\d{1,10})(?:\.(\d*))?$/.exec(text(yuan).trim()) ?? []
  if (whole === undefined) return refuse('请输入正确的金额。', refusalCode)
  return Number(whole) * 100 + Number(fraction.slice(0, 2).padEnd(2, '0'))
}

/** A part given in hundredths of a percent, as commissions are, cut to cents. */
export const partOf = (cents: number, hundredthsOfPercent: number) => Math.floor((cents * hundredthsOfPercent) / 10_000)

export const yuan = (cents: number): Yuan => (cents / 100).toFixed(2)
