import type { AsRead } from '../asRead'
import type { Endpoint } from '../envelope'
import type { Intention } from '../intention'
import type { DraftIdentity, DraftRow } from './drafts'
import type { ReviewsApi } from './reviews'
import type { FeedbackStep } from './steps'
import type { PageName } from '../pages'
import { taskTypes, type Task, type TaskForm } from './tasks'

/**
 * Work of the first version (`task_function_version` 0) lives the same life as all other work. It was written as
 * running text instead of steps, and the app reads and changes it by paths of its own.
 */
export interface FirstVersionFields {
  /** HTML. */
  task_requirements: string
  feedback_requirements: string
  /** Promotion: what talents are given along, as comma-joined addresses. */
  material_attachment_url: string
  /** Distribution: where which goods are sold. */
  distribution_platform_id: string
  distribution_platform_name: string
  store_name: string
  distribution_goods: string
  product_link: string
}

type Versioned = { task_function_version?: unknown }

export const isFirstVersion = ({ task_function_version: version }: Versioned) =>
  version !== undefined && version !== null && version !== '' && Number(version) === 0

/** The page for a task of the first version, by the route name of the current one. */
const firstPages = {
  createPostTask: 'postTask',
  toBePublishedNew: 'toBePublished',
  newTasksDetail: 'tasksDetail',
  bountyTaskIndexNew: 'bountyTaskIndex',
  myTasksDetailsnew: 'myTasksDetails',
  taskAuditNew: 'taskAudit',
} as const satisfies Partial<Record<PageName, PageName>>
type CurrentPage = keyof typeof firstPages
export const pageFor = <Page extends CurrentPage>(task: Versioned, page: Page): Page | (typeof firstPages)[Page] =>
  isFirstVersion(task) ? firstPages[page] : page

/** What talents hand in who have published or sold something elsewhere. */
export const linkStep = '链接'

const asked = (content: string, feedbackType: 0 | 1): FeedbackStep => ({
  content,
  src: '',
  feedbackType,
  examineSelect: 0,
  examineStatus: 0,
  ...(feedbackType === 1 && { optional: true }),
})

/** What its talents hand in: one text, and files if there are any. */
export function firstVersionSteps(task_type: number) {
  const files = task_type === taskTypes.promotion ? ['图片', '视频'] : ['上传附件']
  const texts: Partial<Record<number, string>> = {
    [taskTypes.promotion]: '文案',
    [taskTypes.announcement]: linkStep,
    [taskTypes.distribution]: linkStep,
  }
  return [asked(texts[task_type] ?? '反馈内容', 0), ...files.map((file) => asked(file, 1))]
}

export type FirstTaskForm = TaskForm & Partial<FirstVersionFields>

type Submission = FirstTaskForm & Intention & { draftsID?: string }

export interface FirstVersionApi {
  'POST /task/info/add': Endpoint<Submission, string>
  'POST /task/info/edit': Endpoint<Submission & AsRead & { id: string }, string>
  'POST /task/find/info': Endpoint<{ id: string }, Task>

  'POST /task/add/drafts': Endpoint<FirstTaskForm & DraftIdentity, DraftRow>
  /** The draft as the record itself. */
  'POST /task/drafts/info': Endpoint<{ id: string }, FirstTaskForm & { id: string }>
  'GET /task/drafts/deadline/info': Endpoint<{ task_type: number }, (FirstTaskForm & { id: string }) | null>

  'GET /merchant/tasks/changeTaskUserStatus': ReviewsApi['GET /merchant/tasks/changeTaskFeedBackStatus']
  'GET /user/tasks/refresh/task/data': ReviewsApi['GET /user/tasks/refresh/task/arrayData']

  /** `status` is how the talent's collection holds the task now: 0 takes it in, 1 puts it out. */
  'GET /user/tasks/updateUserCollectTaskStatus': Endpoint<{ taskId: string; status: number }, null>
}

declare module '../envelope' {
  interface Api extends FirstVersionApi {}
}

/** A task of the caller in the generic tables, which hold no lists. */
export type PlainTask = Omit<Task, 'release_time_list' | 'settlement_rules'>

/** What the platform has written for one kind of work, for merchants to begin with. */
export type TaskTemplate = Pick<
  FirstVersionFields & TaskForm,
  'task_difficulty' | 'overview' | 'task_requirements' | 'feedback_requirements'
> & { id: string; task_type: number }

declare module '../forms/tables' {
  interface TableRecords {
    RWB: PlainTask
    PTRWMBB: TaskTemplate
  }
}
