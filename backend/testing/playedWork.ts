/*
 * Plays a task's life through the requests that merchant, agent and worker send, so that a test
 * can begin at the stage it needs. The builders at the top make valid request bodies, and
 * playedWork binds the requests to a back end. Its larger helpers build on each other: finished
 * calls submitted, which calls accepted, which applies first. Each takes a task that has been
 * published and passes on the feedback id that the next request needs.
 */
import { expect } from 'vitest'
import { reviewRequests as wishes, type ReviewRequest } from '../../contract/tasks/reviews'
import type { FeedbackStep } from '../../contract/tasks/steps'
import type { TaskForm } from '../../contract/tasks/tasks'
import { after, today } from '../core/clock'
import { newIntention, people, type startBackend } from '.'

/** For tests: work from its publication to the pay, as both sides ask for it in the app. */

const { merchant, agent } = people
type Person = { id: string }

/**
 * A date without its time, `ahead` days from today: day(0) is today, day(5) the end date of the
 * plain form.
 */
export const day = (ahead: number) => after(`${ahead}d`, today()).slice(0, 10)
export const step = (content: string, examineSelect: 0 | 1 = 0): FeedbackStep => ({
  content,
  src: '',
  inputStatus: false,
  feedbackType: 0,
  examineSelect,
  examineStatus: 0,
})

/**
 * The changes are spread last, so they replace whole fields: a list of steps given here takes the
 * place of the plain one and isn't merged with it.
 */
export const form = (changes: TaskForm): TaskForm => ({
  task_type: 1,
  task_title: '门店短视频',
  task_requirements_content: [step('到店拍摄')],
  feedback_requirements_content: [step('发布链接')],
  employed_num: 2,
  task_level: 0,
  task_skill_level: 3,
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

/**
 * Values belong to steps by position. With two steps and one value, the second step gets '' as its
 * feedbackVal.
 */
export const answers = (steps: FeedbackStep[], ...values: string[]) =>
  JSON.stringify(steps.map((one, at) => ({ ...one, examineStatus: 2, browse: 9999, feedbackVal: values[at] ?? '' })))

/**
 * Takes a function because the back end is asked for anew at each request: a test file can call
 * this before any has started, and replace it between tests.
 */
export function playedWork(backend: () => Awaited<ReturnType<typeof startBackend>>) {
  /** A task that the platform has let go live. */
  async function publish(changes: TaskForm = {}) {
    const saved = await backend().call(merchant, 'POST /task/info/save', {
      ...form(changes),
      intention_key: newIntention(),
    })
    expect(saved.success, saved.message).toBe(true)
    const id = saved.result
    // The answer isn't checked here, so a refusal shows only in what the test does next with the
    // task.
    await backend().call(agent, 'POST /customer/service/task/check', { id, version: 1, task_status: '20' })
    return id
  }

  const saveResume = (who: Person) =>
    backend().call(who, 'POST /resume/saveResume', {
      classification: '3',
      resume_name: '直播简历',
      nickname: '小满',
      start_time: '09:00',
      end_time: '18:00',
      personal_skills: [],
      resumeEducationList: [],
    })

  const apply = (who: Person, taskId: string) =>
    backend().call(who, 'GET /user/tasks/updateUserApplicationStatus', { taskId, isDefaultResume: 1 })

  // Gives only the result; a test that cares about a refusal has to make the call itself.
  const read = async (who: Person, feedbackId: string) =>
    (await backend().call(who, 'GET /user/tasks/getMyTaskInfo', { feedbackId })).result

  const ask = (taskId: string, feedbackId: string, status: ReviewRequest, more = {}) =>
    backend().call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatus', { taskId, feedbackId, status, ...more })

  const handIn = (who: Person, feedbackId: string, feedback_content_and_attachment: string) =>
    backend().call(who, 'POST /user/tasks/feedBack/submitInfo', { feedbackId, feedback_content_and_attachment })

  async function accepted(who: Person, taskId: string) {
    const { result: id } = await apply(who, taskId)
    expect(await ask(taskId, id!, wishes.accept)).toMatchObject({ success: true })
    return id!
  }

  /** Hands in the one step of the plain task. */
  async function submitted(who: Person, taskId: string) {
    const id = await accepted(who, taskId)
    // The step has the same content as the one in the plain form, so a task published with other
    // feedback steps needs handIn with answers of its own.
    expect(await handIn(who, id, answers([step('发布链接')], 'www.example.com/1'))).toMatchObject({ success: true })
    return id
  }

  /** Done, paid and evaluated: nothing more is to come. */
  async function finished(who: Person, taskId: string, income: string) {
    const feedbackId = await submitted(who, taskId)
    // Assumes a first settlement, with nothing settled before; `income` is passed on as the text
    // the test gives.
    expect(await ask(taskId, feedbackId, wishes.settle, { income, settledBefore: 0 })).toMatchObject({ success: true })
    const praise = { feedbackId, evaluateList: [] }
    expect(await backend().call(merchant, 'POST /merchant/tasks/evaluateFeedbackUser', praise)).toMatchObject({
      success: true,
    })
    return feedbackId
  }

  return { publish, saveResume, apply, read, ask, handIn, accepted, submitted, finished }
}
