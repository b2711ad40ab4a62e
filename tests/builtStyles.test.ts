import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import doiuse from 'doiuse'
import postcss, { type AtRule, type Node, type Rule } from 'postcss'
import { expect, test } from 'vitest'

/** The oldest browsers that the build aims at, in the year of its JavaScript. */
const oldest = ['chrome 94', 'ios_saf 15.5']

/** What these browsers lack, or know in part, and nobody misses there. */
const comfort = new Set([
  'css-touch-action',
  'css3-cursors',
  'css3-cursors-grab',
  'css-resize',
  'css-scrollbar',
  'css-overscroll-behavior',
  'css-content-visibility',
  'css-display-contents',
  'css-masks',
  'multicolumn',
  // Some keywords of `fit-content` are missing.
  'intrinsic-width',
])
/** Of these they know all but some values. */
const isKnown = (feature: string, usage: string) =>
  (feature === 'css-overflow' && !usage.includes('clip')) ||
  (feature === 'css-mixblendmode' && usage.includes('multiply'))

const isSupports = (node?: { type: string }) => node?.type === 'atrule' && (node as AtRule).name === 'supports'
/** Whether the browser is asked first, or has another line to go by. */
const isGuarded = (node?: Node): boolean =>
  !!node && (isSupports(node) || (node.type === 'rule' && isSupports((node as Rule).next())) || isGuarded(node.parent))

test('the oldest phones know the styles that pages stand on', async () => {
  const folder = fileURLToPath(new URL('../dist/assets/', import.meta.url))
  const unknown = new Set<string>()
  const look = doiuse({
    browsers: oldest,
    onFeatureUsage({ feature, usage }: { feature: string; usage: Node }) {
      if (!comfort.has(feature) && !isKnown(feature, `${usage}`) && !isGuarded(usage))
        unknown.add(`${feature}: ${usage}`)
    },
  })
  for (const file of readdirSync(folder).filter((name) => name.endsWith('.css')))
    await postcss([look]).process(readFileSync(folder + file, 'utf8'), { from: undefined })
  expect([...unknown]).toEqual([])
})
