import type { Task } from '@contract/tasks/tasks'
import { auditRows, merchantRows, type Row } from './rows'

/** Work of the first version has a difficulty and a description, and no levels or further conditions. */
const later = [
  ...['是否是会员工作', '是否是官方工作', '是否是邀请任务', '工作等级', '工作序号', '技能'],
  ...['是否三天内不能报名', '是否只发给关注用户', '是否需要用户反馈', '分享链接'],
]

const withOwn = (rows: Row[], own: Record<string, Row[]>) =>
  rows.filter(([label]) => !later.includes(label)).flatMap((row) => [row, ...(own[row[0]] ?? [])])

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
  withOwn(auditRows(task), {
    工作标题: [['任务难度', task.task_difficulty_name]],
    创建时间: [['任务描述', task.overview]],
  }).map(([label, text]): Row => [renamed[label] ?? label, text])
