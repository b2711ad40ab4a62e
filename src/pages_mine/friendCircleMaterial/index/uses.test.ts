/*
 * Checks that a use is first once per material and day, and that older days are cleared from
 * storage.
 */
import { expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { isFirstUseToday } from './uses'

it('a material is used for the first time once a day, and yesterday is forgotten', () => {
  const use = (material: string, day: string) => isFirstUseToday('u', material, day)
  // The calls build on one another through storage, so their order matters.
  expect([use('a', '2027-03-06'), use('a', '2027-03-06'), use('b', '2027-03-06'), use('a', '2027-03-07')]).toEqual([
    true,
    false,
    true,
    true,
  ])
  // The write on the 7th dropped both entries of the 6th.
  expect(storage.get('fcm_use_count_date_map')).toEqual({ u_a: '2027-03-07' })
})
