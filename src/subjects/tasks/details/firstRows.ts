import type { Task } from '@contract/tasks/tasks'
import type { RowId } from './labels'
import { auditRows, isRow, merchantRows, type Line } from './rows'

/** Work of the first version has a difficulty and a description, and no levels or further conditions. */
const later: RowId[] = [
  'member',
  'official',
  'invitation',
  'level',
  'order',
  'skill',
  'summary',
  'threeDays',
  'followers',
  'feedback',
  'links',
]

/** What stands below a line. */
type Own = Partial<Record<RowId, Line[]>>

const withOwn = (lines: Line[], own: Own) =>
  lines
    .filter((line) => !isRow(line) || !later.includes(line[0]))
    .flatMap((line) => [line, ...(isRow(line) ? (own[line[0]] ?? []) : [])])

export const firstMerchantRows = (task: Task) =>
  withOwn(merchantRows(task), {
    type: [['difficulty', task.task_difficulty_name]],
    audience: [['description', task.overview]],
  })

/** Staff know them as tasks. */
const renamed: Partial<Record<RowId, string>> = {
  number: '任务ID',
  type: '任务类型',
  title: '任务标题',
  difficulty: '任务难度',
  description: '任务描述',
  audience: '任务限定人群',
  total: '任务总额',
}
export const firstAuditRows = (task: Task) =>
  withOwn(
    auditRows(task).filter((line) => line !== 'work' && line !== 'feedback'),
    {
      title: [['difficulty', task.task_difficulty_name]],
      created: [['description', task.overview], 'work', 'feedback'],
    },
  ).map((line): Line => (isRow(line) ? [line[0], line[1], renamed[line[0]]] : line))
