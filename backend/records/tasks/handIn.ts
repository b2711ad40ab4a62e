import { isPromotion } from '../../../contract/goods/promotion'
import { later } from '../../../contract/tasks/checks'
import { reviewLists } from '../../../contract/tasks/reviews'
import { fillIn, firstEmpty, takesFiles, talentSteps, unescapeQuotes } from '../../../contract/tasks/stepList'
import { isFirstVersion } from '../../../contract/tasks/firstVersion'
import {
  answerLimits,
  stepStatus,
  type DistributionRequirements,
  type FeedbackStep,
  type StepStatus,
} from '../../../contract/tasks/steps'
import { taskTypes } from '../../../contract/tasks/tasks'
import { hasAnswers, isShared } from '../../../contract/tasks/workKinds'
import { now } from '../../core/clock'
import { fields, needed, text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { addressesOf } from '../files/addresses'
import { dayInWords, sentence } from '../messages/notifications'
import { bindByWork } from '../people/media'
import { endWorkCard, tellMerchant, tellTalent } from './takeNotices'
import { dayIn, resumed, until, type Take } from './takes'
import { isRunning, taskById, type StoredTask } from './tasks'

type Sent = Record<string, unknown>

const parsed = <Item>(json: string): Item[] => (json ? (JSON.parse(json) as Item[]) : [])

/** The steps as the talent has filled them in so far. */
export const stepsOf = ({ work, requirements }: Pick<Take, 'work' | 'requirements'>) =>
  work ? parsed<FeedbackStep>(work) : parsed<FeedbackStep>(requirements).map((step) => ({ ...step, feedbackVal: '' }))

/**
 * What a new take has to do. The links to share stand in place of the answers, with what came of them; friends are
 * invited by the talent's own.
 */
export function firstWork(task: StoredTask) {
  const links = isShared(task) ? parsed<{ src: string }>(task.share_link) : []
  const shared = links.map((link) => ({ title: task.task_title, ...link, browse: 0, like_count: 0, transmit: 0 }))
  return {
    requirements: hasAnswers(task) ? task.feedback_requirements_content || '[]' : '[]',
    work: shared.length ? JSON.stringify(shared) : '',
  }
}

/** The addresses of files need more room than what is typed. */
const longestAnswer = Math.max(answerLimits.content, 5000)

function listFrom(json: unknown): unknown[] {
  try {
    const list: unknown = JSON.parse(text(json))
    if (Array.isArray(list)) return list
  } catch {
    // Told below. Nothing is stored in place of the work that is there.
  }
  return refuse('提交的内容无法识别，请返回后重新填写。')
}

/** The steps with what the talent has sent for them. */
function answered(take: Take, sent: Sent, clean = (value: string) => value) {
  const given = listFrom(sent.feedback_content_and_attachment).map((step) => {
    const { feedbackVal } = fields(step)
    return { feedbackVal: feedbackVal === undefined ? undefined : clean(text(feedbackVal)) }
  })
  const tooLong = given.findIndex(({ feedbackVal = '' }) => feedbackVal.length > longestAnswer)
  if (tooLong >= 0) refuse(`第${tooLong + 1}步的内容太长。`)
  const steps = stepsOf(take)
  return fillIn(steps, given, take.status).map((step, at) => {
    if (takesFiles(step) && step.feedbackVal) addressesOf(step.feedbackVal, Infinity, steps[at]?.feedbackVal)
    return step
  })
}

function needAnswers(steps: FeedbackStep[], upTo?: number) {
  const empty = firstEmpty(steps, upTo)
  if (empty >= 0) refuse(`第${empty + 1}步不能为空`)
}

/** The talent has come to a gate. */
export function sendSteps(take: Take, sent: Sent) {
  const { steps } = talentSteps(answered(take, sent))
  const gate = steps[0]?.showStep ?? -1
  const { passed, underReview } = stepStatus
  if (!steps[gate]?.examineSelect || steps[gate].examineStatus === passed)
    refuse('这些步骤不需要单独审核，请直接提交全部反馈。')
  needAnswers(steps, gate)
  const sentOn = steps.map((step, at) =>
    at > gate || step.examineStatus === passed ? step : { ...step, examineStatus: underReview },
  )
  endWorkCard(take)
  tellMerchant(take, '有工作步骤等待审核', (work) => `提交了${work}的部分步骤，请您审核`, reviewLists.submissions)
  return { work: JSON.stringify(sentOn), feedback_time: now(), pause_time: now(), due_time: null }
}

const reviewed = (take: Take, examineStatus: StepStatus) =>
  JSON.stringify(
    stepsOf(take).map((step) => (step.examineStatus === stepStatus.underReview ? { ...step, examineStatus } : step)),
  )

/**
 * Their merchant would keep what has passed, and pay nothing for it, if there were no time for the rest. Open work has a
 * day from here on, or whoever vanishes would keep the seat for ever; once it has ended, everybody gets one.
 */
function withTimeLeft(take: Take) {
  const [time, task] = [resumed(take), taskById(take.task_id)]
  if (task.is_multiple_settlement)
    return { ...time, ...until(isRunning(task) ? later(task.work_end_date, dayIn(30)) : null) }
  return { ...time, ...(time.feedback_deadline && until(later(time.feedback_deadline, dayIn(3)))) }
}

export function passSteps(take: Take) {
  const time = withTimeLeft(take)
  const last = time.feedback_deadline ? `，最晚${dayInWords(time.feedback_deadline)}提交` : ''
  tellTalent(take, '步骤审核通过', `的步骤已通过审核，请继续完成后面的工作${last}。`, 'to do')
  return { work: reviewed(take, stepStatus.passed), status_description: '', ...time }
}

export function returnSteps(take: Take, sent: Sent) {
  const reason = needed(sent.reason, '请输入退回原因')
  const time = withTimeLeft(take)
  const last = time.feedback_deadline ? `最晚${dayInWords(time.feedback_deadline)}重新提交。` : ''
  tellTalent(take, '步骤审核未通过', `的步骤需要修改：${sentence(reason)}${last}`, 'to do')
  return { work: reviewed(take, stepStatus.returned), status_description: reason, ...time }
}

/** Where the goods of first-version distribution are sold. */
function accountOf({ task_id, third_party_platform_account: known }: Take, sent: Sent) {
  const task = taskById(task_id)
  if (!isFirstVersion(task) || task.task_type !== taskTypes.distribution) return
  const { platform } = JSON.parse(task.distribution_platform_content) as DistributionRequirements
  return { third_party_platform_account: needed(sent.third_party_platform_account ?? known, `${platform}号不能为空！`) }
}

export function handIn(take: Take, sent: Sent) {
  if (isPromotion(taskById(take.task_id).task_classification)) refuse('请在任务详情的“反馈信息”中提交。')
  const done = { feedback_time: now(), due_time: null }
  const task = taskById(take.task_id)
  endWorkCard(take)
  tellMerchant(take, '有工作成果待审核', (work) => `提交了${work}的成果，请您审核`, reviewLists.submissions)
  // Its talents have agreed to that when they applied.
  if (task.platform && !isFirstVersion(task)) bindByWork(take.user_id, task.platform)
  if (!hasAnswers(task)) return done
  const { steps, stepConfirm } = talentSteps(answered(take, sent, unescapeQuotes))
  if (stepConfirm) refuse('还有步骤需要先通过审核，请按步骤提交。')
  needAnswers(steps)
  return { ...done, ...accountOf(take, sent), work: JSON.stringify(steps) }
}

/**
 * All of the work goes back. What the merchant has passed at a gate stays passed; when that is everything, the
 * last stretch opens again, else the talent could change nothing.
 */
export function reopened(steps: FeedbackStep[]) {
  const { passed, returned } = stepStatus
  if (!steps.length || steps.some(({ examineStatus }) => examineStatus !== passed)) return steps
  const gateBefore = steps.findLastIndex(({ examineSelect }, at) => examineSelect === 1 && at < steps.length - 1)
  return steps.map((step, at) => (at > gateBefore ? { ...step, examineStatus: returned } : step))
}
