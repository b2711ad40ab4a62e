import type { Plugin } from 'postcss'

/**
 * Lengths are written in rpx, 750 to the width of the screen. The root font size is that width
 * divided by 7.5 (src/styles/base.css), so 100rpx are 1rem. Type has a least size: where the screen is narrow because the
 * phone is set to a larger display, or the page is zoomed, letters are to be larger.
 */
export function rpx(): Plugin {
  return {
    postcssPlugin: 'rpx',
    Declaration(declaration) {
      const { prop, value } = declaration
      if (value.includes('rpx')) declaration.value = /^font(-size)?$/.test(prop) ? toType(value) : toRem(value)
    },
  }
}

const toRem = (value: string) =>
  value.replace(/(-?\d*\.?\d+)rpx\b/g, (_, size: string) => `${+(Number(size) / 100).toFixed(4)}rem`)

const smallest = 11

/** Screens are 375px wide as they are drawn, where 750rpx are. On narrower ones type would shrink with all the rest. */
const toType = (value: string) =>
  toRem(
    value.replace(/^(\d+)rpx\b/, (size, number: string) => `max(${size}, ${Math.max(Number(number) / 2, smallest)}px)`),
  )
