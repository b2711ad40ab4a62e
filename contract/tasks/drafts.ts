import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { TaskForm, TaskRequirements } from './tasks'

/** A draft in the merchant's list. */
export interface DraftRow {
  id: string
  task_number: string
  task_title: string
  task_type: number
  /** 1 the current wizard's, 0 the first version's. */
  task_function_version: number
  create_time: string
}

/** Without an `id` it is a new draft, unless one that was `begun` at the same moment is there: its answer got lost. */
export interface DraftIdentity {
  id?: string
  begun?: number
}

/** A draft to go on with: `others` is the JSON text of the whole `TaskForm`, the requirements stand beside it as well. */
export interface TaskDraft extends DraftRow, Record<keyof TaskRequirements, string> {
  others: string
}

/** Refuses to publish a draft that was published on another phone meanwhile. */
export const draftGone = '这份草稿已发布或删除。'

export interface DraftsApi {
  'GET /task/drafts/page': Endpoint<PageRequest, PageResult<DraftRow>>
  'POST /task/drafts/save': Endpoint<TaskForm & DraftIdentity, TaskDraft>
  'POST /task/drafts/getInfo': Endpoint<{ id: string }, TaskDraft>
  /** The merchant's last draft of this kind of work, as the record itself. */
  'GET /task/drafts/lasttimeInfo': Endpoint<{ task_type: number }, (TaskForm & { id: string }) | null>
  'POST /task/drafts/del': Endpoint<{ id: string }, null>
  'POST /task/drafts/delInfo': Endpoint<{ id: string }, null>
}

declare module '../envelope' {
  interface Api extends DraftsApi {}
}
