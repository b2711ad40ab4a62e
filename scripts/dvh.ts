import type { Plugin } from 'postcss'

const dynamic = /\b([\d.]+)dvh\b/g

/**
 * `dvh` is the height beside the browser's bars. Chrome before 108 doesn't know it and would leave the whole line out:
 * there the full height counts. A line of its own before the other one would be taken for a repetition and dropped.
 */
export function dvh(): Plugin {
  return {
    postcssPlugin: 'dvh',
    Once(styles, { AtRule }) {
      styles.walkRules((rule) => {
        const lines = rule.nodes.filter((node) => node.type === 'decl' && node.value.includes('dvh'))
        if (!lines.length) return
        const older = rule.clone({ nodes: [] })
        older.append(lines.map((line) => line.clone()))
        older.walkDecls((line) => void (line.value = line.value.replace(dynamic, '$1vh')))
        rule.after(new AtRule({ name: 'supports', params: 'not (height: 100dvh)', nodes: [older] }))
      })
    },
  }
}
