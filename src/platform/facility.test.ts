/*
 * Takes the functions out before `provide` runs, since importers hold them from the start and must
 * still reach a later form.
 */
import { expect, test } from 'vitest'
import { facility } from './facility'

test('whoever already holds a function gets the native form once it is there, and the browser form of the rest', () => {
  const { vibrate, greet, provide } = facility({
    vibrate: (): string => 'browser',
    greet: (name: string) => `browser ${name}`,
  })
  provide({ vibrate: () => 'native' })
  expect([vibrate(), greet('晨曦')]).toEqual(['native', 'browser 晨曦'])
})
