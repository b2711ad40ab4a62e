/*
 * Gathers the icon names from all Vue templates and expects a rule for each in icons.css. In a
 * bound attribute only the quoted names behind a question mark or a colon count.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const read = (path: string) => readFileSync(new URL(path, import.meta.url), 'utf8')

/** The icons that a template names, also where it chooses between two. */
const iconsIn = (template: string) =>
  [...template.matchAll(/<van-icon\b[^>]*?(:?)name="([^"]+)"|<van-[^>]*?\b()icon="([^"]+)"/g)].flatMap(
    ([, bound, name = '', , icon = name]) =>
      bound ? [...icon.matchAll(/[?:] '([\w-]+)'/g)].map(([, one]) => one!) : [icon],
  )

test('every icon that a template names has a drawing in icons.css', () => {
  const styles = read('icons.css')
  const templates = readdirSync(new URL('..', import.meta.url), { recursive: true, encoding: 'utf8' }).filter((path) =>
    path.endsWith('.vue'),
  )
  const named = new Set(templates.flatMap((path) => iconsIn(read(`../${path}`))))
  // Proves that the pattern still finds names; an empty set would pass the next check.
  expect(named).toContain('arrow')
  // The space and brace end the name: a rule for arrow-left doesn't count as one for arrow.
  expect([...named].filter((name) => !styles.includes(`.van-icon-${name} {`))).toEqual([])
})
