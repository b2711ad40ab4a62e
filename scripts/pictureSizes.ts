/*
 * In a build, measures the pictures that `.vue` files name and writes their proportions into the
 * tags, before the other plugins see the code.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import type { Plugin } from 'vite'

/**
 * Only the `<img` itself is matched, so the attributes stay untouched. A bound `:src` or a tag
 * with a plain `style` is passed over.
 */
const picture = /<img(?=\s[^>]*\ssrc="(\/static\/[^"]+)")(?![^>]*\sstyle=)/g

/** Tells the browser the shape of the app's own pictures: what stands below them doesn't move once they arrive. */
export function pictureSizes(): Plugin {
  let publicDir = ''
  return {
    name: 'picture-sizes',
    apply: 'build',
    enforce: 'pre',
    configResolved: (config) => void (publicDir = config.publicDir),
    transform: {
      filter: { id: /\.vue$/ },
      async handler(code) {
        // `replace` can't wait for sharp, so the sizes are gathered first.
        const sizes = new Map<string, string>()
        for (const [, path] of code.matchAll(picture)) {
          const file = join(publicDir, path!)
          if (!existsSync(file)) continue
          const { width, height } = await sharp(file).metadata()
          sizes.set(path!, `<img style="aspect-ratio: auto ${width} / ${height}"`)
        }
        return { code: code.replace(picture, (tag, path: string) => sizes.get(path) ?? tag), map: null }
      },
    },
  }
}
