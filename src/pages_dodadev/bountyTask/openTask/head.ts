import type { InteractionTerms } from '@contract/tasks/budget'
import type { OpenTaskRow } from '@contract/tasks/takes'
import { taskStates, type Task } from '@contract/tasks/tasks'

/** What the page begins with. */
export type TaskHeadFacts = Pick<
  Task,
  | 'task_status'
  | 'task_classification'
  | 'job_type'
  | 'task_difficulty'
  | 'task_level'
  | 'task_title'
  | 'task_type_name'
  | 'task_total'
  | 'salary_type'
  | 'minimum_wage'
  | 'maximum_salary'
  | 'salary_unit_name'
  | 'employed_num'
  | 'adopt_num'
  | 'end_date'
  | keyof InteractionTerms
>

/** The same as far as a list of open work tells it. */
export const headOf = (row: OpenTaskRow): TaskHeadFacts => ({
  task_status: taskStates.approved,
  task_classification: '',
  job_type: '',
  task_difficulty: '',
  task_level: row.task_level,
  task_title: row.taskTitle,
  task_type_name: row.task_type_name,
  task_total: row.amount,
  salary_type: row.salaryType,
  minimum_wage: row.minimumWage,
  maximum_salary: row.maximumSalary,
  salary_unit_name: row.salaryUnit,
  employed_num: row.employedNum,
  adopt_num: row.adoptNum,
  end_date: row.end_date,
  task_type: row.task_type,
  share_wexin: row.share_wexin,
  is_level_system_task: row.is_level_system_task,
  novice_task_number: row.novice_task_number,
  settlement_amount_json: row.settlement_amount_json,
})
