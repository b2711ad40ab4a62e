import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TaskForm } from '../../../contract/tasks/tasks'
import { people, startBackend } from '../../testing'
import { after, today } from '../../core/clock'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { merchant, agent } = people
const day = (ahead: number) => after(`${ahead * 24}h`, today()).slice(0, 10)
const step = (content: string) =>
  ({ content, src: '', inputStatus: false, feedbackType: 0, examineSelect: 1, examineStatus: 0 }) as const

const form = (changes: TaskForm = {}): TaskForm => ({
  task_type: 1,
  task_title: '门店短视频',
  overview: '拍一段门店的短视频',
  task_requirements_content: [step('到店'), step('拍摄')],
  feedback_requirements_content: [step('发布链接')],
  employed_num: 3,
  task_level: 1,
  salary_type: 0,
  minimum_wage: '100',
  estimated_time: 2,
  expected_time_unit: '天',
  start_date: day(0),
  end_date: day(5),
  work_start_date: day(0),
  work_end_date: day(9),
  publication_type: 11,
  ...changes,
})

test('a task that the agent has approved is live', async () => {
  const { result: id } = await backend.call(merchant, 'POST /task/info/save', { ...form(), intention: 'a' })
  expect((await backend.call(agent, 'POST /task/info/query', { id })).result).toMatchObject({ task_status: 0, task_total: '300.00' })
  await backend.call(agent, 'POST /customer/service/task/check', { id, version: 1, task_status: '20' })
  const { records } = (await backend.call(merchant, 'GET /merchant/tasks/findMerchantTaskList', { pageNo: 1, pageSize: 10 })).result
  expect(records[0]).toMatchObject({ id, status: 70 })
})
