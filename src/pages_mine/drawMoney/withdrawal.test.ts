/*
 * Checks that the tax line appears only when less arrives than was withdrawn, as with 941.52 -
 * 913.22 = 28.30.
 */
import { expect, test } from 'vitest'
import { told } from './withdrawal'

test.each([
  [50, 50, ['预计03-10 08:01到账']],
  [941.52, 913.22, ['预计03-10 08:01到账', '已代扣个税28.30元，实际到账913.22元']],
])('of %d yuan %d arrive, and the user hears of the difference', (amount, received_amount, lines) => {
  expect(told(amount, { received_amount, arrival_time: '2026-03-10 08:01:00' })).toEqual(lines)
})
