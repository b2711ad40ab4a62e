/** How far the bar is filled, in percent with two decimals. */
export const progressPercent = (invited: number, target: number) => Math.min(100, (invited / target) * 100).toFixed(2)

/** The tag is so much of the bar's width that its middle may not come nearer to an end. */
const halfTag = (111 / 530) * 100

/** Where the middle of the tag stands: over the middle of what is filled, and never outside the bar. */
export const tagPlace = (percent: string) => Math.min(100 - halfTag, Math.max(halfTag, Number(percent) / 2)).toFixed(2)

/** Nobody is shown a cent that isn't in the price: further decimals are cut. */
export function priceParts(price: unknown) {
  const [whole = '', decimals = ''] = `${price ?? ''}`.split('.')
  return { whole: whole || '0', decimals: decimals.slice(0, 2).padEnd(2, '0') }
}
