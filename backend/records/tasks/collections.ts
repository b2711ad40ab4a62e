/*
 * Lets users mark a public task and unmark it again, with one row for each pair of user and task.
 * `isCollected` reads the same table for other modules, and the cascades drop a row together with
 * its user or its task.
 */
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { isPublic, taskById } from './tasks'

/** Tasks that talents have marked to find them again. */
schema('collectedTasks', [
  `CREATE TABLE collected_tasks (
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    task_id TEXT NOT NULL REFERENCES tasks (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL,
    PRIMARY KEY (user_id, task_id)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX collected_by_task ON collected_tasks (task_id)`,
])

export const isCollected = ({ id }: Caller, taskId: string) =>
  !!db.one('SELECT 1 FROM collected_tasks WHERE user_id = ? AND task_id = ?', id, taskId)

endpoint('GET /user/tasks/updateUserCollectTaskStatus', { for: 'user' }, ({ id }, sent) => {
  const task = taskById(text(sent.taskId))
  if (!isPublic(task)) refuse('没有找到这项工作，请返回后重试。')
  // Zero sets the mark and another number removes it. Both can be repeated: deleting a missing row
  // changes nothing, and OR IGNORE keeps the first `create_time`.
  if (whole(sent.status)) db.run('DELETE FROM collected_tasks WHERE user_id = ? AND task_id = ?', id, task.id)
  else db.run('INSERT OR IGNORE INTO collected_tasks VALUES (?, ?, ?)', id, task.id, now())
  return null
})
