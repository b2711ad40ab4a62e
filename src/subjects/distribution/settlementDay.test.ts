/*
 * Checks that payday falls one month later, also across the turn of the year.
 */
import { expect, test } from 'vitest'
import { settlementDay } from './settlementDay'

test.each([
  ['2026-12-01', '2027-1-1'],
  ['2026-12-16', '2027-1-16'],
  ['2027-02-01', '2027-3-1'],
])('what is sold from %s on is paid on %s', (start, payday) => expect(settlementDay(start)).toBe(payday))
