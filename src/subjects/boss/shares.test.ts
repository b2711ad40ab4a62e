/*
 * Checks how members are cut into slices, from lists sorted either way and from one that is too
 * short.
 */
import { expect, test } from 'vitest'
import type { TeamMember } from '@contract/boss/teams'
import { slicesOf } from './shares'

const members = [40, 30, 20, 6.1, 3.9].map(
  (sales_volume_percentage, at) => ({ name: `${at}`, sales_volume_percentage }) as TeamMember,
)
const names = (list: { name: string }[]) => list.map(({ name }) => name)

test('the three largest have slices of their own in either order, and the others share one', () => {
  expect(slicesOf(members, false)).toEqual([
    { name: '0', value: 40 },
    { name: '1', value: 30 },
    { name: '2', value: 20 },
    { name: '其他', value: 10 },
  ])
  // Reversed, the cut starts at 5 - 3 = 2, past 3.9 and 6.1.
  expect(names(slicesOf(members.toReversed(), true))).toEqual(['2', '1', '0', '其他'])
  // Two members leave nobody over, yet the shared slice stays.
  expect(slicesOf(members.slice(0, 2), true).at(-1)).toEqual({ name: '其他', value: 0 })
})
