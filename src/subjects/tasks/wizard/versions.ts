/*
 * Holds two sets of server calls for writing a task, keyed `current` and `first`, in one shape, so
 * that a caller can pick one and use it without knowing which it has. Drafts pass through `read`,
 * which turns a successful result into a `WrittenTask` with the converter of that version. Saving
 * a draft, adding and editing post what they are given as it stands. Nothing is remembered between
 * calls.
 */
import { records } from '@/common/service/records'
import { $http } from '@/services'
import type { ApiResponse, Sent } from '@contract/envelope'
import type { PlainTask, TaskTemplate } from '@contract/tasks/firstVersion'
import { fromDraft, fromFirstDraft, type WrittenTask } from './record'

type Submitted = Sent<'POST /task/info/add'>
type Answered<Result> = Promise<ApiResponse<Result>>

/** How writing a task differs by its version: what the server is asked, and what the merchant reads. */
export interface WizardVersion {
  version: number
  /** What such a task is called. */
  what: string
  stepNames: string[]
  task: (id: string) => Answered<PlainTask | undefined>
  draft: (id: string) => Answered<WrittenTask>
  /** Of this kind of work. */
  lastDraft: (task_type: number) => Answered<WrittenTask | null>
  keep: (written: WrittenTask & { id?: string }) => Answered<{ id: string }>
  add: (sent: Submitted) => Answered<string>
  edit: (sent: Submitted & { id: string }) => Answered<string>
  /** What the platform has written for this kind of work. */
  template?: (task_type: number) => Answered<TaskTemplate | undefined>
  /** Whether another publication is the same task, sent in again. */
  republishes: 'same' | 'new'
}

/** A refusal is handed on as it is. */
async function read<Result, Other>(asked: Answered<Result>, as: (result: Result) => Other) {
  const answer = await asked
  // `as` runs on success alone, so a converter needn't cope with the result of a refusal. The cast
  // is there because a refusal still has the type of the unconverted result.
  return (answer.success ? { ...answer, result: as(answer.result) } : answer) as ApiResponse<Other>
}

/**
 * Even a search for one record goes through a paged query, so this asks for a single large first
 * page.
 */
const wish = { pageNo: 1, pageSize: 999 }
const equals = <Name>(fieldName: Name, value: string | number) => [{ fieldName, compareSymbols: '=' as const, value }]

export const wizardVersions: Record<'current' | 'first', WizardVersion> = {
  current: {
    version: 1,
    what: '工作',
    stepNames: ['选择工作类型', '选择模板', '工作内容填写', '基础信息', '发布方式'],
    task: (id) => $http.post('/task/info/query', { id }),
    // The draft is JSON text within `others`. The id asked for is spread in last and so wins over
    // one that the text holds.
    draft: (id) =>
      read($http.post('/task/drafts/getInfo', { id }), ({ others }) =>
        fromDraft({ ...(JSON.parse(others) as WrittenTask), id }),
      ),
    // Without an earlier draft the result is null, which `found &&` hands on unconverted.
    lastDraft: (task_type) =>
      read($http.get('/task/drafts/lasttimeInfo', { task_type }), (found) => found && fromDraft(found)),
    keep: (written) => $http.post('/task/drafts/save', written),
    add: (sent) => $http.post('/task/info/save', sent),
    edit: (sent) => $http.post('/task/info/update', sent),
    republishes: 'same',
  },
  first: {
    version: 0,
    what: '任务',
    stepNames: ['选择任务类型', '选择模板', '任务内容填写', '指定人群', '发布方式'],
    // Takes the first record found. An empty list gives undefined, as the type of `task` allows.
    task: (id) => read(records('RWB').page({ ...wish, searchFields: equals('id', id) }), ({ records: [task] }) => task),
    draft: (id) => read($http.post('/task/drafts/info', { id }), fromFirstDraft),
    lastDraft: (task_type) =>
      read($http.get('/task/drafts/deadline/info', { task_type }), (found) => found && fromFirstDraft(found)),
    keep: (written) => $http.post('/task/add/drafts', written),
    add: (sent) => $http.post('/task/info/add', sent),
    edit: (sent) => $http.post('/task/info/edit', sent),
    // Only this version has a template to ask for, so callers must allow for its absence.
    template: (task_type) =>
      read(
        records('PTRWMBB').page({ ...wish, searchFields: equals('task_type', task_type) }),
        ({ records: [template] }) => template,
      ),
    republishes: 'new',
  },
}
