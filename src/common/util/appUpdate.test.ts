/*
 * Runs `offers` through a table of version types, manual or automatic checks and declined
 * versions.
 */
import { expect, it } from 'vitest'
import { offers } from './appUpdate'

const version = (type: number) => ({
  type,
  version: '2.1.0',
  description: '',
  hotUpdate: 0,
  apkUrl: '',
  appMarketplace: '',
})

// Declining counts for that exact version only: 2.0.9 declined still lets 2.1.0 be offered.
it.each([
  // type, asked by the user, declined before, offered
  [0, true, null, false],
  [1, false, null, true],
  [1, false, '2.1.0', false],
  [1, false, '2.0.9', true],
  [1, true, '2.1.0', true],
  [-1, false, null, false],
  [-1, true, null, true],
])('type %i, manual %s, declined %s: offered %s', (type, manual, declined, offered) => {
  expect(offers(version(type), manual, declined)).toBe(offered)
})
