/*
 * Checks which month the picker begins with, by looking at what the mocked `pickDate` was given.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { pickMonth } from './pickMonth'

/**
 * Mock factories run before the module's other code, so what they use must be hoisted too.
 * `staffInfo` hands out this one object, so a test sets the account's age by changing its field.
 */
const { pickDate, staff } = vi.hoisted(() => ({ pickDate: vi.fn(), staff: { create_time: '' } }))
vi.mock('@/components/picker', () => ({ pickDate }))
vi.mock('@/store', () => ({ staffInfo: () => staff }))

beforeAll(() => void vi.useFakeTimers({ now: new Date('2024-02-10T12:00:00') }))
afterAll(() => void vi.useRealTimers())

test.each([
  ['2023-03-31 08:00:00', '2023-11', '2023-11'],
  ['2023-03-31 08:00:00', '2023-03', '2023-03'],
  ['2023-03-31 08:00:00', '2023-02', '2024-02'],
  ['2023-03-31 08:00:00', 'abc', '2024-02'],
  ['', '2024-01', '2024-02'],
  // The phone's clock is behind the server's.
  ['2024-03-01 00:00:00', '2024-03', '2024-02'],
])('with an account since "%s" and %s wanted, it begins with %s', (create_time, wanted, begin) => {
  staff.create_time = create_time
  void pickMonth(wanted)
  expect(pickDate).toHaveBeenLastCalledWith(expect.objectContaining({ chosen: begin }))
})
