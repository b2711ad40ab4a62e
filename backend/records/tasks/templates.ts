import { schema } from '../../core/schema'
import { table } from '../forms/tables'

/** What the platform has written for merchants who describe work of some kind. */
schema('taskTemplates', [
  `CREATE TABLE task_templates (
    id TEXT PRIMARY KEY,
    task_type INTEGER NOT NULL UNIQUE,
    task_difficulty TEXT NOT NULL,
    overview TEXT NOT NULL,
    task_requirements TEXT NOT NULL,
    feedback_requirements TEXT NOT NULL
  ) STRICT`,
])

table('PTRWMBB', {
  table: 'task_templates',
  columns: ['task_type', 'task_difficulty', 'overview', 'task_requirements', 'feedback_requirements'],
  owner: () => ({}),
  open: true,
})
