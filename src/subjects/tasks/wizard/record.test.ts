/*
 * Checks how stored tasks and drafts become the wizard's record: JSON texts are parsed into steps
 * and details, ids are dropped or turned into draftsID, and dates are blanked when a task is
 * published anew.
 */
import { expect, it } from 'vitest'
import { taskTypes, type Task } from '@contract/tasks/tasks'
import { copyOf, fromDraft, fromTask, hasSource, isWritten } from './record'

const step = { content: '第一行\n第二行', src: '', feedbackType: 0, examineSelect: 1, examineStatus: 0 }
/**
 * The contents are JSON texts that `fromTask` has to parse, while settlement_amount_json must come
 * through as the same string.
 */
const stored = {
  id: '7',
  task_type: taskTypes.announcement,
  task_title: '官宣',
  professional_requirements: '',
  start_date: '2026-01-01',
  work_end_date: '2026-02-01',
  publication_type: 12,
  publication_json: '[{"release_time":"2026-01-02 01:00:00"}]',
  settlement_amount_json: '[{"settlement_rules":1,"unit_price":"0.1","quantity":"100"}]',
  task_requirements_content: JSON.stringify([step]),
  feedback_requirements_content: '',
  promotion_requirements_content: '',
  distribution_platform_content: JSON.stringify({ platform: '抖音' }),
  announcement_requires_conrtent: JSON.stringify({ manufacture: '用户自己制作' }),
} as Task

it('a stored task comes back ready to edit, with its pay rules, and never under its own id', () => {
  const corrected = fromTask(stored, false)
  expect(corrected).toMatchObject({
    task_requirements_content: [step],
    distribution_platform_content: { platform: '抖音' },
    settlement_amount_json: stored.settlement_amount_json,
    start_date: '2026-01-01',
    publication_type: 12,
  })
  // The announcement is dropped although one is stored; the promotion is undefined because its
  // empty text leaves `filled` no keys.
  expect(corrected.announcement_requires_conrtent).toBeUndefined()
  expect(corrected.promotion_requirements_content).toBeUndefined()
  // Publishing again blanks the dates but keeps the publication type; a copy loses both.
  expect(fromTask(stored, true)).toMatchObject({ start_date: '', work_end_date: '', publication_type: 12 })
  expect(copyOf(stored)).toMatchObject({ task_title: '官宣', start_date: '', publication_type: undefined })
  for (const record of [corrected, copyOf(stored)]) expect(record).not.toHaveProperty('id')
})

it('a draft keeps its tie until the record begins anew', () => {
  // Here the steps come as an array instead of JSON text, and the id moves to draftsID.
  const draft = fromDraft({ id: '9', task_type: 1, task_requirements_content: [{ ...step, feedbackType: 0 }] as never })
  expect(draft).toMatchObject({ draftsID: '9', task_requirements_content: [step] })
  expect(draft).not.toHaveProperty('id')
  // One step is enough for `isWritten`, and draftsID for `hasSource`, as professional_requirements
  // is undefined here.
  expect([isWritten(draft), hasSource(draft)]).toEqual([true, true])
  expect([isWritten({ task_type: 1 }), hasSource({ task_type: 1 })]).toEqual([false, false])
})
