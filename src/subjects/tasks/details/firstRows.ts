import type { Task } from '@contract/tasks/tasks'
import { auditRows, isRow, merchantRows, type Line, type Row } from './rows'

/** Work of the first version has a difficulty and a description, and no levels or further conditions. */
const later = [
  ...['是否是会员工作', '是否是官方工作', '是否是邀请任务', '工作等级', '工作序号', '技能', '工作简述'],
  ...['是否三天内不能报名', '是否只发给关注用户', '是否需要用户反馈', '分享链接'],
]

const withOwn = (lines: Line[], own: Record<string, Line[]>) =>
  lines
    .filter((line) => !isRow(line) || !later.includes(line[0]))
    .flatMap((line) => [line, ...(isRow(line) ? (own[line[0]] ?? []) : [])])

export const firstMerchantRows = (task: Task) =>
  withOwn(merchantRows(task), {
    工作类型: [['工作难度', task.task_difficulty_name]],
    工作限定人群: [['工作描述', task.overview]],
  })

/** Staff know them as tasks. */
const renamed: Record<string, string> = {
  工作ID: '任务ID',
  工作类型: '任务类型',
  工作标题: '任务标题',
  工作限定人群: '任务限定人群',
  工作总额: '任务总额',
}
export const firstAuditRows = (task: Task) =>
  withOwn(
    auditRows(task).filter((line) => line !== 'work' && line !== 'feedback'),
    {
      工作标题: [['任务难度', task.task_difficulty_name]],
      创建时间: [['任务描述', task.overview], 'work', 'feedback'],
    },
  ).map((line): Line => (isRow(line) ? ([renamed[line[0]] ?? line[0], line[1]] as Row) : line))
