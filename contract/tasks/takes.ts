import type { AsRead } from '../asRead'
import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { PromotionTerms, PromotionWork } from '../goods/promotion'
import type { Intention } from '../intention'
import type { Yuan } from '../money'
import { statesIn } from '../states'
import type { InteractionTerms } from './budget'
import type { SalaryType, Task } from './tasks'

/** `status` of a take: how far one talent has come with one task. */
export const takeStates = {
  applied: 0,
  accepted: 10,
  rejected: 20,
  failed: 22,
  submitted: 30,
  /** The merchant looks at the steps up to a gate. */
  underReview: 32,
  returned: 40,
  /** Handed in, and paid in as many parts as the merchant likes. */
  instalments: 46,
  settling: 48,
  /** Paid, but the talent can't use the money yet; nobody has evaluated. */
  settled: 50,
  /** The merchant has evaluated, so the money is free. */
  merchantEvaluated: 51,
  /** The talent has evaluated, the merchant hasn't. */
  talentEvaluated: 52,
  completed: 60,
  underComplaint: 70,
} as const
export type TakeState = (typeof takeStates)[keyof typeof takeStates]

/** How far the work itself is in each state. */
const progress: Record<
  TakeState,
  'to begin' | 'at work' | 'handed in' | 'at a gate' | 'being paid' | 'pay held' | 'pay free' | 'disputed' | 'failed'
> = {
  [takeStates.applied]: 'to begin',
  [takeStates.accepted]: 'at work',
  [takeStates.rejected]: 'to begin',
  [takeStates.failed]: 'failed',
  [takeStates.submitted]: 'handed in',
  [takeStates.underReview]: 'at a gate',
  [takeStates.returned]: 'at work',
  [takeStates.instalments]: 'handed in',
  [takeStates.settling]: 'being paid',
  [takeStates.settled]: 'pay held',
  [takeStates.merchantEvaluated]: 'pay free',
  [takeStates.talentEvaluated]: 'pay held',
  [takeStates.completed]: 'pay free',
  [takeStates.underComplaint]: 'disputed',
}
/** There is only an application: the work hasn't begun, or never will. */
export const beforeWork = statesIn(progress, 'to begin')
/** The talent can work, and hand in what they have. */
export const atWork = statesIn(progress, 'at work')
/** All of it is handed in, so the merchant can pay for it. */
export const handedIn = statesIn(progress, 'handed in')
/** The merchant has something to look at, if only the steps up to a gate. */
export const withMerchant = statesIn(progress, 'handed in', 'at a gate')
/** Still to be paid from the task's budget. */
export const unpaid = statesIn(progress, 'at work', 'handed in', 'at a gate')
/** Both sides are still needed. */
export const unfinished = statesIn(progress, 'at work', 'handed in', 'at a gate', 'disputed')
/** Paid, but the talent can use it only once the merchant has evaluated the work, or the time for that is over. */
export const payHeld = statesIn(progress, 'pay held')
export const payFree = statesIn(progress, 'pay free')
export const paid = statesIn(progress, 'pay held', 'pay free')
/** The merchant has agreed to pay for it. */
export const approved = statesIn(progress, 'being paid', 'pay held', 'pay free')

/** How a talent's list names the states. */
export const takeNames: Record<TakeState, string> = {
  [takeStates.applied]: '报名审核中',
  [takeStates.accepted]: '待反馈',
  [takeStates.rejected]: '未通过',
  [takeStates.failed]: '工作失败',
  [takeStates.submitted]: '已提交反馈',
  [takeStates.underReview]: '多次审核',
  [takeStates.returned]: '退回待修改',
  [takeStates.instalments]: '多次结算',
  [takeStates.settling]: '结算中',
  [takeStates.settled]: '待评价',
  [takeStates.merchantEvaluated]: '待评价',
  [takeStates.talentEvaluated]: '已完成',
  [takeStates.completed]: '已完成',
  [takeStates.underComplaint]: '投诉中',
}

/** How they are named for the merchant of the work. */
export const merchantTakeNames: Record<TakeState, string> = {
  [takeStates.applied]: '待审核',
  [takeStates.accepted]: '待反馈',
  [takeStates.rejected]: '不通过',
  [takeStates.failed]: '工作失败',
  [takeStates.submitted]: '待结算',
  [takeStates.underReview]: '步骤待审核',
  [takeStates.returned]: '退回待反馈',
  [takeStates.instalments]: '多次结算',
  [takeStates.settling]: '结算中',
  [takeStates.settled]: '待评价',
  [takeStates.merchantEvaluated]: '已评价',
  [takeStates.talentEvaluated]: '待评价',
  [takeStates.completed]: '已完成',
  [takeStates.underComplaint]: '投诉中',
}

/** `status` with which a talent filters their takes. */
export const takeFilters = { all: -1, applied: 1, toDo: 2, handedIn: 3, toEvaluate: 4, ended: 5 } as const
export type TakeFilter = (typeof takeFilters)[keyof typeof takeFilters]

/** A talent's take in their list, with what the list shows of its task. */
export interface MyTaskRow {
  /** Sent as `feedbackId` everywhere else. */
  id: string
  taskId: string
  status: TakeState
  merchantId: string
  /** The merchant's. */
  name: string
  task_function_version: number
  taskTitle: string
  taskNumber: string
  task_level: number
  is_level_system_task: number
  task_type: number
  task_type_name: string
  end_date: string
  create_time: string
  /** A day: the work has time until it ends. Before it begins, the last day of the task. */
  feedback_deadline: string | null
  feedback_time: string | null
  /** When the pay reaches, or has reached, the balance. */
  revenue_settlement_time: string | null
  amount: Yuan | null
  recycle_bin: number
  recycle_bin_time: string | null
  overview: string
  /** One of `promotionKinds`: the work has a page of its own, which also wants the goods. */
  task_classification: string
  product_id: string
}

/** What the talent is given to publish. */
export interface MaterialCombination {
  type: number
  copywriting_content: string
  /** Comma-joined addresses. */
  view_content: string
}

/** One talent's take of one task, as the talent reads it. The merchant reads it as a `MerchantTake`. */
export interface TaskFeedback extends Required<AsRead>, Partial<PromotionWork> {
  id: string
  task_id: string
  user_id: string
  merchant_id: string
  status: TakeState
  /** Why the merchant has rejected or returned it, or why it failed. */
  status_description: string
  recycle_bin: number
  create_time: string
  feedback_deadline: string | null
  feedback_time: string | null
  /** The work has begun, and can be left all the same. */
  may_leave: boolean
  /** Paid so far. */
  completion_income: Yuan | null
  /** 1: the merchant has put off the payment to `freeze_end_time`; 2: the time has paid it. */
  extend_time: number
  freeze_end_time: string | null
  /** JSON: the `FeedbackStep`s that the task asked for when it was taken. */
  feedback_requirements_content: string
  /**
   * JSON: the same steps with the talent's answers; empty before the first. Of a task that is shared, one
   * `SharedLink` for each link.
   */
  feedback_content_and_attachment: string
  third_party_platform_account: string
  combination_info: MaterialCombination | null
  composite_video: string
  copywriting: string
  video_generate_count: number
  invite_num: number
  sales_volume: number
  sales_revenue: Yuan
  commission: Yuan
  sales_update_time: string | null
}

/** A published task in the lists where talents look for work. */
export interface OpenTaskRow extends Partial<PromotionTerms>, Required<InteractionTerms> {
  id: string
  task_function_version: number
  taskTitle: string
  task_level: number
  task_type_name: string
  estimated_time: number
  expected_time_unit: string
  /** What the merchant has set aside for it: their deposit. */
  amount: Yuan
  /** 0: a fixed pay; anything else: a range. */
  salaryType: SalaryType
  minimumWage: string
  maximumSalary: string
  salaryUnit: string
  merchantId: string
  /** The merchant's. */
  avatar: string
  name: string
  /** 1: the talent follows the merchant. */
  isAttention: number
  adoptNum: number
  employedNum: number
  end_date: string
  /** The reader's own take of it, unless they can apply afresh. */
  feedbackId: string | null
  /** Of work for goods that the reader has taken: 1 where it has the price for newcomers. */
  is_it_a_new_user?: number
}

/** What one person thinks of another; what each `type` means is told where it is sent. */
export interface EvaluationItem {
  type: number
  typeInfo: string | number
}

/** How long members have new work of the first version to themselves. */
export const headStartMinutes = 30

/** How often a talent may miss the time for first-version work, and for announcements, before work is closed to them. */
export const missesAllowed = { first: 2, announcement: 5 } as const
export const daysClosed = 7

/** Refuses to take an application back that isn't there any more. */
export const notApplied = '取消失败'
/** Answered with success and no take: the talent has no resume that could be sent. */
export const resumeMissing = '请先创建对应简历或者设置默认才能报名!'

export interface TakesApi {
  /** A published task, as everybody may read it; the merchant reads an unpublished one as well. */
  'GET /user/tasks/getTaskInfo': Endpoint<{ taskId: string }, Task>
  'GET /user/tasks/public/getTaskInfo': Endpoint<{ taskId: string }, Task>
  'GET /user/tasks/findTaskInfo': Endpoint<{ taskId: string }, Task>

  /** The tasks that a talent can apply for, the newest first. */
  'GET /user/tasks/findUserOpenTaskList': Endpoint<
    Partial<PageRequest> & {
      taskTitle?: string
      merchant_id?: string
      /** 1: the merchant's latest. */
      recent_tasks?: number
      /** One of `promotionKinds`; without it all other work. */
      taskClassification?: string
    },
    PageResult<OpenTaskRow>
  >

  /** `recycle_bin` 1 lists the bin. `recently_endwork` 1: what ends next comes first. */
  'GET /user/tasks/findMyTaskList': Endpoint<
    PageRequest & {
      status?: TakeFilter
      recycle_bin: number
      taskTitle?: string
      taskType?: string | number | null
      recently_endwork?: number
    },
    PageResult<MyTaskRow>
  >
  'GET /user/tasks/findMyTaskInfo': Endpoint<{ feedbackId: string }, TaskFeedback>
  'GET /user/tasks/getMyTaskInfo': Endpoint<{ feedbackId: string }, TaskFeedback>

  /** Applies, and answers the take's id; nothing, with the message `resumeMissing`, without a resume to send. */
  'GET /user/tasks/updateUserApplicationStatus': Endpoint<
    { taskId: string; tourist_pattern?: string | number; isDefaultResume?: number } & Partial<Intention>,
    string | null
  >
  'GET /user/tasks/delUserApplicationStatus': Endpoint<{ taskId: string } & AsRead & Partial<Intention>, null>

  /** Sends the open steps up to the next gate to the merchant, and answers what to tell the talent. */
  'POST /user/tasks/examine': Endpoint<{ feedbackId: string; feedback_content_and_attachment: string }, string>
  /** Hands everything in. The texts carry the backslashes of `escapeQuotes`. */
  'POST /user/tasks/feedBack/submitInfo': Endpoint<
    { feedbackId: string; feedback_content_and_attachment: string; tourist_pattern?: string | number },
    null
  >
  /** `type` 1 the text, 2 comma-joined pictures, 3 to 6 stars for four aspects, 0 their average. */
  'POST /user/tasks/saveEvaluateInfo': Endpoint<
    { feedbackId: string; taskId: string; evaluateList: EvaluationItem[] },
    boolean
  >

  /** Failed work only. */
  'POST /user/tasks/delMyTaskToRecycleBin': Endpoint<{ id: string }, null>
  'POST /user/tasks/recoverTaskForRecycleBin': Endpoint<{ id: string }, null>
  /** Comma-joined ids. */
  'POST /user/tasks/delRecycleBinTask': Endpoint<{ id: string }, null>
}

declare module '../envelope' {
  interface Api extends TakesApi {}
}
