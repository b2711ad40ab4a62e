import type { Plugin } from 'postcss'

/**
 * Lengths are written in rpx, 750 to the width of the screen. The root font size is that width
 * divided by 7.5 (src/styles/base.css), so 100rpx are 1rem. Small type stops shrinking where it can't be read any more.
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
/** On the narrowest phones 320 px stand for 750rpx; what is larger than this never falls below the smallest type. */
const alwaysLarge = (smallest * 750) / 320

const toType = (value: string) =>
  toRem(
    value.replace(/^(\d+)rpx\b/, (size, number: string) =>
      Number(number) < alwaysLarge ? `max(${size}, ${smallest}px)` : size,
    ),
  )
