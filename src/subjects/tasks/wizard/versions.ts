import { $http } from '@/common/service/http'
import { records } from '@/common/service/records'
import type { ApiResponse, Sent } from '@contract/envelope'
import type { PlainTask, TaskTemplate } from '@contract/tasks/firstVersion'
import { fromDraft, fromFirstDraft, type WrittenTask } from './record'

type Submitted = Sent<'POST /task/info/add'>

const sameAs = <Result, Other>(answer: ApiResponse<Result>, read: (result: Result) => Other) =>
  (answer.success ? { ...answer, result: read(answer.result) } : answer) as ApiResponse<Other>

/** How writing a task differs by its version: what the server is asked, and what the merchant reads. */
export const wizardVersions = {
  current: {
    version: 1,
    what: '工作',
    stepNames: ['选择工作类型', '选择模板', '工作内容填写', '基础信息', '发布方式'],
    task: (id: string): Promise<ApiResponse<PlainTask | undefined>> => $http.post('/task/info/query', { id }),
    draft: async (id: string) =>
      sameAs(await $http.post('/task/drafts/getInfo', { id }), ({ others }) =>
        fromDraft({ ...(JSON.parse(others) as WrittenTask), id }),
      ),
    lastDraft: async (task_type: number) =>
      sameAs(await $http.get('/task/drafts/lasttimeInfo', { task_type }), (found) => found && fromDraft(found)),
    keep: (written: WrittenTask & { id?: string }): Promise<ApiResponse<{ id: string }>> =>
      $http.post('/task/drafts/save', written),
    add: (sent: Submitted) => $http.post('/task/info/save', sent),
    edit: (sent: Submitted & { id: string }) => $http.post('/task/info/update', sent),
    /** What the platform has written for this kind of work. */
    template: undefined as ((task_type: number) => Promise<ApiResponse<TaskTemplate | undefined>>) | undefined,
    /** Another publication is the same task, sent in again. */
    republishes: 'same' as 'same' | 'new',
  },
  first: {
    version: 0,
    what: '任务',
    stepNames: ['选择任务类型', '选择模板', '任务内容填写', '指定人群', '发布方式'],
    task: async (id: string): Promise<ApiResponse<PlainTask | undefined>> =>
      sameAs(
        await records('RWB').page({
          pageNo: 1,
          pageSize: 999,
          searchFields: [{ fieldName: 'id', compareSymbols: '=', value: id }],
        }),
        ({ records: [task] }) => task,
      ),
    draft: async (id: string) => sameAs(await $http.post('/task/drafts/info', { id }), fromFirstDraft),
    lastDraft: async (task_type: number) =>
      sameAs(await $http.get('/task/drafts/deadline/info', { task_type }), (found) => found && fromFirstDraft(found)),
    keep: (written: WrittenTask & { id?: string }): Promise<ApiResponse<{ id: string }>> =>
      $http.post('/task/add/drafts', written),
    add: (sent: Submitted) => $http.post('/task/info/add', sent),
    edit: (sent: Submitted & { id: string }) => $http.post('/task/info/edit', sent),
    template: async (task_type: number): Promise<ApiResponse<TaskTemplate | undefined>> =>
      sameAs(
        await records('PTRWMBB').page({
          pageNo: 1,
          pageSize: 999,
          searchFields: [{ fieldName: 'task_type', compareSymbols: '=', value: task_type }],
        }),
        ({ records: [template] }) => template,
      ),
    republishes: 'new' as 'same' | 'new',
  },
}
export type WizardVersion = (typeof wizardVersions)[keyof typeof wizardVersions]
