/*
 * Gathers the further facts about a task as labelled rows: its duration, its material, its special
 * rules and its times. The helpers yield false where something doesn't apply, and the rules are
 * joined into one text with a line for each.
 */
import { is } from '@contract/tasks/budget'
import { taskTypes, type Task } from '@contract/tasks/tasks'
import { shownRows, timeRows } from '../details/rows'
import { stepsToRead } from '../stepText'

/**
 * One step with examineSelect at 1 is enough.
 */
const hasGates = (task: Task) =>
  stepsToRead(task.feedback_requirements_content).some(({ examineSelect }) => is(examineSelect, 1))

const otherRules = (task: Task) =>
  [
    is(task.is_membership_task, 1) && '会员工作',
    is(task.is_level_system_task, 1) && '官方工作',
    is(task.is_multiple_settlement, 1) && '持续结算',
    hasGates(task) && '多次反馈',
    !!task.task_level && `任务等级：${task.task_level}`,
    is(task.no_feedback_task, 1) && '无需用户反馈',
    is(task.three_day_restriction, 1) && '三天内不可报名',
    is(task.task_limited_audience, 1) && '关注用户可报名',
    is(task.is_register_review, 1) && '无需用户报名审核',
  ].filter(Boolean)

/**
 * False for other task types; an announcement names its material only when both id and name are
 * present, otherwise it says that there is none.
 */
const material = ({ task_type, material_product_name, material_library_id }: Task) =>
  task_type === taskTypes.announcement &&
  (material_library_id && material_product_name ? material_product_name : '无（达人自己制作作品）')

/** What else a merchant looks up about a running task. */
export const factsOf = (task: Task) => [
  ...shownRows([
    ['duration', !!Number(task.estimated_time) && `${task.estimated_time} ${task.expected_time_unit}`],
    ['materialName', material(task)],
    ['rules', otherRules(task).join('\n')],
  ]),
  ...timeRows(task),
]
