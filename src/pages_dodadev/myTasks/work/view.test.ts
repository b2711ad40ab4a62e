/*
 * Runs viewOf and totalsOf on small made-up records. Each case lays its changes over a plain task,
 * calls viewOf, and compares the names of the parts that are shown. The last test checks which
 * counts get a total over several links.
 */
import { expect, test } from 'vitest'
import type { TaskFeedback } from '@contract/tasks/takes'
import type { Task } from '@contract/tasks/tasks'
import { totalsOf } from '@/subjects/tasks/linkCounts'
import { viewOf } from './view'

/**
 * A case names just the fields that differ from these.
 */
const usual = { task_type: 1, no_feedback_task: 0, share_wexin: 0, is_level_system_task: 0, novice_task_number: 0 }

// Columns: name, changes to the task, the take, whether a gate confirms steps, and the expected
// parts. The last case has failed work (22) and still expects no notice, because viewOf returns
// for invitations before it looks for one.
test.each<[string, object, object, boolean, string]>([
  ['work to do', {}, { status: 10 }, false, 'steps'],
  ['failed', {}, { status: 22 }, false, 'notice'],
  ['failed before a gate', {}, { status: 22 }, true, 'notice'],
  ['sent back as a whole', {}, { status: 40, status_description: '太暗' }, false, 'notice steps'],
  ['sent back at a gate, where the step says why', {}, { status: 40, status_description: '太暗' }, true, 'steps'],
  ['nothing to hand in', { no_feedback_task: 1 }, { status: 10 }, false, 'nothingToFill'],
  ['goods being sold', { task_type: 13 }, { status: 30 }, false, 'steps sales'],
  ['goods not sold yet', { task_type: 13 }, { status: 10 }, false, 'steps'],
  ['shared to WeChat', { task_type: 13, share_wexin: 1 }, { status: 30 }, false, 'links'],
  ['the fifth task of beginners', { is_level_system_task: 1, novice_task_number: 5 }, { status: 10 }, false, 'links'],
  ['a fifth task that is not official', { novice_task_number: 5 }, { status: 10 }, false, 'steps'],
  ['friends to invite', { do_you_want_to_invite_tasks: 1, share_wexin: 1 }, { status: 22 }, false, 'links'],
])('%s', (_, task, take, stepConfirm, parts) => {
  const view = viewOf({ ...usual, ...task } as Task, take as TaskFeedback, stepConfirm)
  // Parts with a truthy value are joined in the order viewOf writes its keys, so "notice steps"
  // also fixes that order.
  expect(
    Object.entries(view)
      .flatMap(([part, shown]) => (shown ? part : []))
      .join(' '),
  ).toBe(parts)
})

test('a total needs its count from every link', () => {
  // transmit is on one link only and gets no total; browse is on both and stays, though it adds up
  // to 0.
  const links = [
    { src: 'a', browse: 0, like_count: 3 },
    { src: 'b', browse: 0, like_count: 2, transmit: 1 },
  ]
  expect(totalsOf(links)).toEqual([
    { name: '浏览数', total: 0 },
    { name: '点赞数', total: 5 },
  ])
})
