/*
 * Checks which offer a talent gets for a task, and above all the order in which `offerOf` decides:
 * recycle bin, own take, level, seats, then the members' head start.
 */
import type { TakeState } from '@contract/tasks/takes'
import { expect, it } from 'vitest'
import { offerOf, type Offer } from './buttons'

/**
 * Two seats are left (3 - 1), and levels 1 to 3 are in range. The rows below vary this base.
 */
const task = { employed_num: 3, adopt_num: 1, task_level: 1, task_skill_level: 3 }
const take = (status: TakeState, recycle_bin = 0) => ({ status, recycle_bin })

// The inner array holds the arguments in order: task, take, level, early. A live take wins even
// with no seat left and level 0, because it is checked before both.
it.each<[string, Parameters<typeof offerOf>, Offer | undefined]>([
  ['a seat free', [task, undefined, 2], 'apply'],
  ['a level that the phone does not know yet', [task], 'apply'],
  ['a level too low', [task, undefined, 0], 'level'],
  ['a level too high', [task, undefined, 4], 'level'],
  ['no highest level', [{ ...task, task_skill_level: 0 }, undefined, 9], 'apply'],
  ['more talents than seats', [{ ...task, adopt_num: 4 }, undefined, 2], 'full'],
  ['applications that have ended', [{ ...task, isOver: true }, undefined, 2, true], 'full'],
  ['an application under review, whatever has changed since', [{ ...task, adopt_num: 3 }, take(0), 0], 'withdraw'],
  ['a rejected application', [task, take(20), 2], 'apply'],
  ['members first, to a member', [task, undefined, 2, true], 'early'],
  ['members first, to anybody else', [task, undefined, 2, false], 'wait'],
  ['work in the recycle bin', [task, take(22, 1), 2], undefined],
])('offers with %s', (_, given, offer) => {
  expect(offerOf(...given)).toBe(offer)
})
