import type { AsRead } from '../asRead'
import type { TaskComplaint } from '../disputes/complaints'
import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { Intention } from '../intention'
import type { Yuan } from '../money'
import type { SkillLabel } from './resumes'
import type { EvaluationItem, TakeState } from './takes'
import type { TaskSettings } from './tasks'

/** What a merchant asks for a take, as `status`. Only the first four are states as well. */
export const reviewRequests = {
  accept: 10,
  reject: 20,
  return: 40,
  settle: 50,
  settleMore: 70,
  stopWork: 80,
} as const
export type ReviewRequest = (typeof reviewRequests)[keyof typeof reviewRequests]

/**
 * The first day until which finished work can be sent back. Whoever had less time would lose the work, and its merchant
 * would keep it unpaid.
 */
export function firstReturnDay(
  { is_multiple_settlement, work_end_date = '' }: Partial<TaskSettings>,
  dayIn: (days: number) => string,
) {
  const [least, usual] = [dayIn(3), dayIn(7)]
  if (is_multiple_settlement || work_end_date > usual) return usual
  return work_end_date > least ? work_end_date : least
}

/** `statusType`: what the merchant has to do. */
export const reviewLists = {
  applications: 0,
  submissions: 1,
  complaints: 2,
  evaluations: 3,
  settled: 4,
  all: 5,
  working: 6,
} as const
export type ReviewList = (typeof reviewLists)[keyof typeof reviewLists]

/** How the published work does, at the moment when the figures were taken. */
export interface WorkFigures {
  create_time: string
  like: string
  collection: string
  comment: string
  /** JSON: `like`, `collect` and `comment` as they are paid; each may read like "1.2w", "3k+" or "999+". */
  remark: string
}

/** What merchants give talents stars for, each sent under its `type`, in the order in which they are asked. */
export const ratedAspects = [
  { type: 2, name: '综合评星' },
  { type: 3, name: '交付时效' },
  { type: 0, name: '技术能力' },
  { type: 4, name: '沟通能力' },
] as const
/** The `type` of what is said besides. */
export const ratingText = 1

export interface GivenEvaluation {
  /** As the merchant has sent it; 1 is the text, all others are stars. */
  type: number
  type_name: string
  type_info: string
}

/** One talent's take, as the task's merchant reads it. */
export interface MerchantTake extends Required<AsRead> {
  id: string
  taskId: string
  task_type: number
  userId: string
  status: TakeState
  status_description: string
  avatar: string
  nickname: string
  name: string
  /** "YYYY-MM-DD HH:mm": when the talent has applied, was accepted or has handed in; empty before they have. */
  time: string
  /** 1: the merchant follows the talent. */
  isAttention: number

  /** The resume that came with the application. */
  resumeId: string
  /** What the talent thinks speaks for them. */
  advantages: string
  resumeName: string
  delivery_id: string
  personalSkills: SkillLabel[]
  workable_time: string
  alternate_field_one: string

  /** JSON, as in a `TaskFeedback`. */
  feedback_content_and_attachment: string
  /** The texts and the comma-joined files of all steps, for who judges without going through them. */
  taskFeedback: string
  attachment: string
  material_video_attachment: string
  feedbackOfficialInfo: WorkFigures | null
  third_party_platform_account: string
  invite_num: number
  sales_volume: number
  sales_revenue: Yuan
  sales_update_time: string | null

  feedback_deadline: string | null
  /**
   * What the task's frozen money holds for this talent, while the work can be paid. The merchant's available money pays
   * the rest.
   */
  set_aside: Yuan | null
  /** Paid so far. */
  completionIncome: Yuan | null
  /** The payments one by one, where there can be several. */
  revenue_details: { time: string; amount: Yuan }[]
  /** When the pay reaches the talent by itself. */
  freeze_end_time: string | null
  /** 0: the merchant may put that off, 1: they have, 2: it is over. */
  extend_time: number
  /** What the merchant has said about the talent. */
  evaluatorInfo: GivenEvaluation[]
}

export interface EvaluationSummary {
  count: number
  /** The share of good ones, from 0 to 1. */
  favorableRate: number
}

/** What more seats of a task cost, and what it has now. */
export interface RenewalQuote extends Required<AsRead> {
  employed_num: number
  end_date: string
  work_end_date: string
  newExpenses: Yuan
  /** What gift money pays of it; the number 0 for nothing. */
  gifted: Yuan | 0
  existingBalance: Yuan
  /** What is taken first from whatever is paid in; the number 0 for nothing. */
  debt: Yuan | 0
  /** What is missing; the number 0 when the balance is enough. */
  rechargeRequired: Yuan | 0
}

/** The code of a refusal that names who is in the way of a batch. The page shows its message. */
export const someInTheWay = 409

/** Two decisions that belong to several takes of a task; `listMap` is their comma-joined ids. All are changed or none. */
interface Batch extends Partial<Intention> {
  taskId: string
  listMap: string
  /** The `version` of each of them, in the same order. */
  versions?: string
}

/** How long the text of an evaluation may be, and one that is written in passing or for many at once. */
export const longestEvaluation = { alone: 500, inPassing: 100 } as const

export interface ReviewsApi {
  /** What waits for the merchant: applications, submissions, evaluations, talents at work, complaints. */
  'GET /merchant/tasks/findPendingMattersNum': Endpoint<{ taskId: string }, { num: number }[]>
  /** The list of complaints has these in place of takes. */
  'GET /merchant/tasks/findTaskFeedBackInfo': Endpoint<
    PageRequest & { taskId: string; statusType: ReviewList },
    PageResult<MerchantTake> | PageResult<TaskComplaint>
  >

  /** What is sent besides the `status` belongs to one of the requests. */
  'GET /merchant/tasks/changeTaskFeedBackStatus': Endpoint<
    {
      taskId: string
      feedbackId: string
      status: ReviewRequest
      /** Why the work goes back, and until when ("YYYY-MM-DD") it is to come again. */
      reason?: string
      work_end_date?: string
      /** The pay. Both parts are worked out by the server: one that the merchant hasn't seen is taken from nobody. */
      income?: string | number
      moneyFreeze?: string | number
      moneyAvailable?: string | number
      /** How many `revenue_details` the merchant has seen: with more of them, this one was paid already. */
      settledBefore?: number
      settlement_start_time?: string
      settlement_end_time?: string
      /** Why an application is rejected (type 0) or a talent dismissed (type 1). */
      status_description?: string
      status_description_type?: string | number
    } & AsRead &
      Partial<Intention>,
    null
  >
  /** The steps under review: `isPass` 2 passes them, 3 returns them with a reason. The list that is sent isn't read. */
  'POST /merchant/tasks/examineTaskUserStatus': Endpoint<
    { feedbackId: string; isPass: number; reason: string; feedback_content_and_attachment?: string } & AsRead,
    null
  >
  /** Puts a pay off, once. */
  'POST /global/overtimeFrozen': Endpoint<
    { feedback_id: string; user_id?: string; task_id?: string; remark: string },
    null
  >
  /** Fresh figures of the published work, at most every four hours; at any time for who is about to pay by them (1). */
  'GET /user/tasks/refresh/task/arrayData': Endpoint<{ id: string; settles?: 0 | 1 }, WorkFigures>

  /** Accepts or rejects applications. */
  'GET /merchant/tasks/changeTaskUserStatusList': Endpoint<
    Batch & { status: ReviewRequest; status_description?: string },
    null
  >
  /** Settles at the task's own pay. `settledBefore` is the number of `revenue_details` of all of them together. */
  'GET /merchant/tasks/changeTaskFeedBackStatusList': Endpoint<
    Batch & {
      status: ReviewRequest
      income?: string | number
      moneyFreeze?: string
      moneyAvailable?: string
      settledBefore?: number
    },
    null
  >

  /** `type` 0 skill, 1 the text, 2 overall, 3 delivery, 4 communication. Untouched stars are five. */
  'POST /merchant/tasks/evaluateFeedbackUser': Endpoint<{ feedbackId: string; evaluateList: EvaluationItem[] }, null>
  /** Five stars and one text for all. */
  'GET /merchant/tasks/evaluateFeedbackUserList': Endpoint<
    { feedbackIdList: string; evaluate: string } & Partial<Intention>,
    null
  >
  'GET /merchant/tasks/findEvaluate': Endpoint<{ taskId: string }, EvaluationSummary>

  'GET /task/query/renewalTask': Endpoint<{ task_id: string; increased_number: string | number }, RenewalQuote>
  /** More seats and later days. */
  'POST /task/renewal/task': Endpoint<
    {
      task_id: string
      increased_number: string | number
      registration_end_date: string
      work_end_date: string
    } & AsRead &
      Intention,
    null
  >
  /** All takes of a task as a table; answers the file's address. */
  'GET /task/capital/feedback/export': Endpoint<{ task_id: string }, string>
}

declare module '../envelope' {
  interface Api extends ReviewsApi {}
}
