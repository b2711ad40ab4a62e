/*
 * Pins the button's text and the change it sends for five pairs of list and attention state; the
 * blacklist row offers only a cancel.
 */
import { expect, test } from 'vitest'
import type { RegardList, RelationChange, RelationState } from '@contract/people/relations'
import { followButton } from './followButton'

test.each<[RegardList, RelationState, string, RelationChange]>([
  [0, 0, '已关注', 0],
  [0, 1, '互相关注', 0],
  [2, 0, '回关', 1],
  [2, 1, '互相关注', 0],
  [1, 0, '取消', 0],
])('list %i with %i offers %s', (list, isAttention, text, type) =>
  expect(followButton(list, { isAttention })).toEqual({ text, type }),
)
