/*
 * Checks the three wordings of a level range: two different ends, equal ends, and no upper end.
 */
import { expect, it } from 'vitest'
import { levelRange } from './levelRange'

it('names the levels that may apply', () => {
  const range = (task_level: number, task_skill_level: number) => levelRange({ task_level, task_skill_level })
  expect([range(3, 5), range(3, 3), range(3, 0)]).toEqual(['3级至5级', '3级', '3级及以上'])
})
