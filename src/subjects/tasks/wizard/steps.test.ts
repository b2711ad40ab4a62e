/*
 * Checks where the wizard's way back leads, and how many pages close after sending.
 */
import { expect, test } from 'vitest'
import { backFrom, pagesToClose, steps } from './steps'

const leaving = '确定退出工作发布吗？'
const stopping = '确定退出工作编辑吗？'

// While editing, just publication has a step to go back to; conditions already asks before
// leaving.
test.each([
  [steps.publication, false, true, steps.conditions],
  [steps.source, false, false, steps.type],
  [steps.type, false, false, leaving],
  [steps.type, false, true, 'sheet'],
  [steps.publication, true, true, steps.conditions],
  [steps.conditions, true, true, stopping],
])('back from step %i, editing %s, with words %s', (step, isEdit, written, way) => {
  expect(backFrom(step, { isEdit, written })).toBe(way)
})

// In the first row the index page stays at position 0 of 3, so 3 - 1 - 0 = 2 close. In the last
// row none stays, the position is -1, and 2 - 1 + 1 = 2 close.
test.each([
  [['missionCenterHome/index', 'missionCenterHome/drafts'], 2],
  [['missionCenterHome/index', 'missionCenterHome/allTasks', 'missionCenterHome/toBePublishedNew'], 3],
  [['tabMessage', 'taskCenter/taskCenter', 'missionCenterHome/toBePublishedNew'], 2],
  [['missionCenterHome/toBePublishedNew'], 2],
])('from %j the wizard closes %i pages', (below, count) => {
  expect(pagesToClose([...below.map((path) => `/${path}`), '/postTask/index'])).toBe(count)
})
