import type { AsRead } from '../asRead'
import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { PromotionTerms } from '../goods/promotion'
import type { Intention } from '../intention'
import type { Yuan } from '../money'
import { statesIn } from '../states'
import type { FirstVersionFields } from './firstVersion'
import type { AnnouncementRequirements, DistributionRequirements, FeedbackStep, PromotionRequirements } from './steps'

/** `task_status`: what is stored of a task's life. An approved task runs once it has a `release_time`. */
export const taskStates = { audit: 0, rejected: 10, approved: 20, stopped: 31, finished: 50, cancelled: 90 } as const
export type TaskState = (typeof taskStates)[keyof typeof taskStates]

const progress: Record<TaskState, 'back' | 'open' | 'over' | 'off'> = {
  [taskStates.audit]: 'open',
  [taskStates.rejected]: 'back',
  [taskStates.approved]: 'open',
  [taskStates.stopped]: 'over',
  [taskStates.finished]: 'over',
  [taskStates.cancelled]: 'off',
}
/** It was published once, and nobody can apply any more: what is left of its money goes back. */
export const overStates = statesIn(progress, 'over')
export const endedStates = statesIn(progress, 'over', 'off')
/** Nobody can apply any more, and its merchant can change nothing about it. */
export const hasEnded = ({ task_status }: { task_status: TaskState }) => endedStates.includes(task_status)
/** Until then its merchant may cancel it. */
export const cancellableStates = statesIn(progress, 'back', 'open')

/** `status` of a row in the merchant's lists: how the task stands at the moment, and what waits for the merchant. */
export const taskStages = {
  audit: 0,
  rejected: 10,
  unpublished: 20,
  applications: 30,
  submissions: 40,
  evaluations: 45,
  running: 70,
  finished: 50,
  announced: 80,
  cancelled: 90,
} as const
export type TaskStage = (typeof taskStages)[keyof typeof taskStages]

/** Whoever can't cancel a task may want to stop it: the refusal begins with this. */
export const stopInstead = '该工作还有进行中的达人，不能撤销'

/** How long a task that was thrown away can be had back. */
export const daysInBin = 30

const lists: Record<TaskStage, 'waits' | 'under way' | 'over'> = {
  [taskStages.audit]: 'under way',
  [taskStages.rejected]: 'waits',
  [taskStages.unpublished]: 'waits',
  [taskStages.applications]: 'waits',
  [taskStages.submissions]: 'waits',
  [taskStages.evaluations]: 'waits',
  [taskStages.running]: 'under way',
  [taskStages.finished]: 'over',
  [taskStages.announced]: 'under way',
  [taskStages.cancelled]: 'over',
}
/** The two lists on a merchant's first page: what waits for them, and what goes on by itself. */
export const waitingStages = statesIn(lists, 'waits')
export const underWayStages = statesIn(lists, 'under way')

/** `publication_type`: what happens once the platform has approved a task. */
export const publicationTypes = { byHand: 0, atOnce: 11, scheduled: 12 } as const
export type PublicationType = (typeof publicationTypes)[keyof typeof publicationTypes]

/** Kinds of work with rules of their own. */
export const taskTypes = { invitation: 5, promotion: 11, announcement: 12, distribution: 13 } as const

/** `salary_type`: one amount, `minimum_wage`, or a range up to `maximum_salary`. */
export const salaryTypes = { fixed: 0, range: 1 } as const
export type SalaryType = (typeof salaryTypes)[keyof typeof salaryTypes]

/** `settlement_rules`: what people do with published work, and merchants can pay for. */
export const interactions = { like: 1, collect: 2, comment: 3, forward: 4, browse: 5 } as const
export type Interaction = (typeof interactions)[keyof typeof interactions]

/** One pay for each like, comment and so on. Amount and number are texts as they were typed. */
export interface SettlementItem {
  settlement_rules: Interaction
  settlement_rule_name: string
  unit_price: string
  quantity: string
}

/** One of the moments at which a scheduled task goes live: a row of the table "RWDSFB". */
export interface ScheduledRelease {
  id: string
  task_id: string
  release_time: string
}

/** What a merchant decides about a task, besides its requirements. Flags are 0 or 1, dates "YYYY-MM-DD". */
export interface TaskSettings {
  task_type: number
  task_title: string
  overview: string
  professional_requirements: string
  /** Of an announcement: where it is published. */
  platform: number
  material_library_id: string
  material_product_name: string
  /** `manufacture_index` of an announcement. */
  do_users_need_to_create: number
  /** 1: talents hand in nothing. */
  no_feedback_task: number
  /** 1: distribution by sharing to WeChat, paid by interactions only. */
  share_wexin: number
  upload_id: string
  /** 1: applications need NO review. */
  is_register_review: number
  employed_num: number
  task_classification: string
  job_type: string
  task_difficulty: string
  /** The lowest and the highest work level that may apply. */
  task_level: number
  task_skill_level: number
  /** A linked course. */
  brand_id: string
  salary_type: SalaryType
  minimum_wage: string
  maximum_salary: string
  estimated_time: number
  /** "分", "时" or "天". */
  expected_time_unit: string
  start_date: string
  end_date: string
  work_start_date: string
  work_end_date: string
  /** 1: the work stays open, and a talent can be settled several times. */
  is_multiple_settlement: number
  three_day_restriction: number
  /** 1: only for the merchant's followers. */
  task_limited_audience: number
  is_membership_task: number
  do_you_want_to_invite_tasks: number
  /** 1: official work of the platform, with its number in `novice_task_number` (0: none). */
  is_level_system_task: number
  novice_task_number: number
  /** JSON text of a list of `{ src }`. */
  share_link: string
  /** JSON text of a list of `SettlementItem`. */
  settlement_amount_json: string
  publication_type: PublicationType
  /** JSON text of a list of `{ release_time }`. */
  publication_json: string
}

/** What talents have to do and hand in. Sent as values, answered as JSON texts; "" for none. */
export interface TaskRequirements {
  task_requirements_content: FeedbackStep[]
  feedback_requirements_content: FeedbackStep[]
  promotion_requirements_content: PromotionRequirements
  distribution_platform_content: DistributionRequirements
  /** The misspelt name is the one on the wire. */
  announcement_requires_conrtent: AnnouncementRequirements
}

/** The record that the wizard builds step by step; whatever else is sent with it is ignored. */
export type TaskForm = Partial<TaskSettings & TaskRequirements>

export interface Task
  extends TaskSettings, Record<keyof TaskRequirements, string>, Partial<PromotionTerms>, Partial<FirstVersionFields> {
  id: string
  task_number: string
  /** 1 the current wizard's, 0 the first version's. */
  task_function_version: number
  merchant_id: string
  merchant_name: string
  avatar_url: string
  create_time: string
  task_status: TaskState
  /** Counts the submissions: an audit decides about the one that was read. */
  version: number
  review_remarks: string
  approval_time: string | null
  /** When it went live; null while it hasn't. */
  release_time: string | null
  recycle_bin: number
  recycle_bin_time: string | null
  /** Talents who have a seat. */
  adopt_num: number
  /** The pay for all seats of one publication, and of all that are still to come. */
  task_total: Yuan
  timing_task_total: Yuan
  /** What talents have been paid for it. Both amounts are 0.00 for talents and guests. */
  accumulated_settlement: Yuan
  /** What is still set aside for it. */
  frozen_amount: Yuan
  release_time_list: { release_time: string }[]
  settlement_rules: SettlementItem[]
  task_type_name: string
  task_difficulty_name: string
  salary_type_name: string
  salary_unit_name: string
  task_limited_audience_name: string
  publication_type_name: string
  /** 0: no skill is asked for. */
  task_skill_type: number
  task_skill_name: string
  /** 1: the reader has put it into their collection. */
  isCollect?: number
  /** The reader's own take of it, unless they can apply afresh. */
  feedbackId?: string
}

/** A row of the merchant's lists. */
export interface TaskRow {
  id: string
  status: TaskStage
  task_status: TaskState
  task_function_version: number
  task_type: number
  task_type_name: string
  task_level: number
  taskTitle: string
  task_number: string
  overview: string
  is_level_system_task: number
  estimated_time: number
  expected_time_unit: string
  /** The task's total pay. */
  amount: Yuan
  releaseTime: string
  /** What waits, in a few words; may hold HTML. */
  cornerText: string
  isTop: number
  /** 1: the merchant may delete it. */
  is_delete: number
  recycle_bin_time: string | null
}

/** A level of talents' work. */
export interface WorkLevel {
  grade_name: string
  grade_value: number
}

/** The draft that the task was made of is deleted along with it. */
type Submission = TaskForm & Intention & { draftsID?: string }

/** Refuses to send a task in again that was sent in since it was read. */
export const sentInBefore = '这项工作已经重新提交过。'

type ListRequest = PageRequest & { taskTitle?: string; status?: TaskStage | '' }

export interface TasksApi {
  /** Sends a new task to the audit and freezes its budget; `result` is its id. */
  'POST /task/info/save': Endpoint<Submission, string>
  /** The same for a task that was rejected or cancelled. */
  'POST /task/info/update': Endpoint<Submission & AsRead & { id: string }, string>
  'POST /task/info/query': Endpoint<{ id: string }, Task>
  'POST /task/cancel': Endpoint<{ id: string } & AsRead, null>
  /** Of several scheduled publications it is the next one. */
  'GET /merchant/tasks/publishTask': Endpoint<{ taskId: string } & Intention, null>
  'GET /merchant/tasks/changeTaskStatusToStop': Endpoint<{ taskId: string }, null>
  /** 1 pins, 2 unpins. */
  'GET /merchant/tasks/changeTaskTopStatus': Endpoint<{ taskId: string; topStatus: 1 | 2 }, null>

  /** `tabType` 0 what waits for the merchant, 1 what runs by itself. */
  'GET /merchant/tasks/findHomePageTaskList': Endpoint<ListRequest & { tabType: 0 | 1 }, PageResult<TaskRow>>
  'GET /merchant/tasks/findMerchantTaskList': Endpoint<
    ListRequest & { task_type?: number | ''; task_function_version?: number },
    PageResult<TaskRow>
  >

  'POST /task/del/to/recycle/bin': Endpoint<{ id: string }, null>
  'POST /task/recover/recycle/bin': Endpoint<{ id: string }, null>
  /** For good; ids joined by ",". */
  'POST /task/del/recycle/bin': Endpoint<{ id: string }, null>
  'POST /task/find/recycle/bin': Endpoint<PageRequest & { taskTitle?: string }, PageResult<TaskRow>>

  'POST /task/find/blance': Endpoint<Nothing, Yuan>
  'POST /task/task/level/data': Endpoint<Nothing, PageResult<WorkLevel>>
}

declare module '../envelope' {
  interface Api extends TasksApi {}
}
