/*
 * Checks which sections a task page can jump to and which attachment it promises. Both follow from
 * the task's type and a few fields, so each case overrides only what it needs.
 */
import { expect, it } from 'vitest'
import type { Task } from '@contract/tasks/tasks'
import { attachmentOf, sectionsOf } from './sections'

/**
 * The cast lets a case leave out the fields that the tested functions don't read.
 */
const task = (fields: Partial<Task>) =>
  ({ task_type: 2, no_feedback_task: 0, announcement_requires_conrtent: '', ...fields }) as Task
const names = (fields: Partial<Task>) => sectionsOf(task(fields)).map(({ text }) => text)

it('leads to the sections that the kind of work has', () => {
  expect(names({})).toEqual(['工作步骤', '反馈要求'])
  expect(names({ no_feedback_task: 1 })).toEqual(['工作步骤'])
  // Pay by interactions adds two sections, one on either side of the feedback section, so the
  // order matters here.
  expect(names({ task_type: 12 })).toEqual(['工作步骤', '结算方式', '反馈要求', '工作时间'])
  expect(names({ task_type: 13, share_wexin: 1, no_feedback_task: 1 })).toEqual(['工作步骤', '结算方式', '工作时间'])
})

const madeBy = (index: number) => JSON.stringify({ manufacture_index: index })

// An index of 1 removes the attachment of an announcement but not that of a promotion, whose type
// alone decides. Index 0 only changes the title.
it.each<[string, Partial<Task>, string | undefined]>([
  [
    'an announcement that the merchant provides',
    { task_type: 12, announcement_requires_conrtent: madeBy(0) },
    '工作附件',
  ],
  ['an announcement that the talent makes', { task_type: 12, announcement_requires_conrtent: madeBy(1) }, undefined],
  ['an announcement that does not say', { task_type: 12 }, '视频素材'],
  ['a promotion', { task_type: 11, announcement_requires_conrtent: madeBy(1) }, '视频素材'],
  ['other work', {}, undefined],
])('promises what %s hands over', (_, fields, title) => {
  expect(attachmentOf(task(fields))).toBe(title)
})
