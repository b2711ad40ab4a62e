import type { Plugin } from 'postcss'

/**
 * Lengths are written in rpx, 750 to the width of the screen. The root font size is that width
 * divided by 7.5 (src/styles/base.css), so 100rpx are 1rem.
 */
export function rpx(): Plugin {
  return {
    postcssPlugin: 'rpx',
    Declaration(declaration) {
      if (declaration.value.includes('rpx')) declaration.value = toRem(declaration.value)
    },
  }
}

const toRem = (value: string) =>
  value.replace(/(-?\d*\.?\d+)rpx\b/g, (_, size: string) => `${+(Number(size) / 100).toFixed(4)}rem`)
