/*
 * Looks for picture files on the disk from two sides: paths written in the app's sources, and keys
 * of the table. Neither test draws anything, so the pictures have to be drawn beforehand.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { pictures } from './table'

const root = new URL('../../', import.meta.url)
const exists = (file: string) => existsSync(new URL(file, root))

it('finds a drawn file for every picture the app names', () => {
  const sources = readdirSync(new URL('src', root), { recursive: true, encoding: 'utf8' })
  const named = sources
    .filter((file) => /(?<!\.test)\.(vue|ts|css)$/.test(file) && !file.startsWith('dev/'))
    .flatMap((file) => {
      const code = readFileSync(new URL(`src/${file}`, root), 'utf8')
      // A path that holds `$`, such as one put together in a template, is passed over.
      const names = code.matchAll(/["'`(]\/(static\/[^"'`$\s)]+\.(?:png|jpe?g|gif|svg))/g)
      return [...names].map(([, picture]) => ({ file, picture }))
    })
  // An empty list would satisfy the next check too.
  expect(named.length).toBeGreaterThan(0)
  expect(named.filter(({ picture }) => !exists(`public/${picture}`))).toEqual([])
})

it('keeps the table and the drawn files together', () => {
  const missing = Object.keys(pictures).filter((picture) => !exists(`public/${picture}`))
  expect(missing, 'run "npm run pictures"').toEqual([])
})
