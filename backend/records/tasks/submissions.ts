import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'

/** What merchants have submitted, by the key of the intention: an answer can get lost, and the app then asks again. */
schema('taskSubmissions', [
  `CREATE TABLE task_submissions (
    merchant_id TEXT NOT NULL,
    intention TEXT NOT NULL,
    task_id TEXT NOT NULL,
    create_time TEXT NOT NULL,
    PRIMARY KEY (merchant_id, intention)
  ) STRICT`,
])

/** Submits once for an intention, and answers the task's id each time. */
export function once({ id: merchant_id }: Caller, intention: string, submit: () => string) {
  if (!intention) refuse('请重新打开页面后再提交。')
  const done = db.one<{ task_id: string }>(
    'SELECT task_id FROM task_submissions WHERE merchant_id = ? AND intention = ?',
    merchant_id,
    intention,
  )
  if (done) return done.task_id
  const task_id = submit()
  db.insert('task_submissions', { merchant_id, intention, task_id, create_time: now() })
  return task_id
}
