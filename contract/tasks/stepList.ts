import { isIn } from '../states'
import { stepStatus as status, type FeedbackStep, type StepStatus } from './steps'
import { atWork, takeStates } from './takes'

/**
 * How far a talent may go with the steps of their work. Page and server read it here alike. A gate is a step at
 * which the merchant looks at the work before the talent goes on (`examineSelect` 1); the steps up to a gate are
 * one stretch and share its fate.
 */
/** Any other answer is a text. */
export const takesFiles = ({ feedbackType }: FeedbackStep) => ![0, 2].includes(Number(feedbackType))

const isGate = ({ examineSelect }: FeedbackStep) => Number(examineSelect) === 1
const statusOf = (step: FeedbackStep | undefined) => Number(step?.examineStatus) as StepStatus
const waits = (step: FeedbackStep) => statusOf(step) === status.fresh || statusOf(step) === status.returned

/** The place of the first step from `start` on that passes the test; -1 for none. */
const placeOf = (steps: FeedbackStep[], passes: (step: FeedbackStep) => boolean, start = 0) =>
  steps.findIndex((step, at) => at >= start && passes(step))

function lastOpen(steps: FeedbackStep[], current: number, gate: number) {
  const stored = steps.find(({ showStep }) => showStep !== undefined && showStep !== null)?.showStep
  if (stored === undefined) return placeOf(steps, isGate)
  const before = current > 0 ? statusOf(steps[current - 1]) : undefined
  if (before === status.underReview) return Number(stored)
  if (gate < 0) return steps.length - 1
  return before === status.passed ? gate : current
}

/**
 * The list as the talent sees it: every step knows the last open one. With `stepConfirm` the talent goes on
 * through a gate; without it the whole work can be handed in.
 */
export function talentSteps(steps: FeedbackStep[]) {
  const firstGate = placeOf(steps, isGate)
  if (firstGate < 0) return { steps, stepConfirm: false }
  const last = steps.length - 1
  const waiting = placeOf(steps, waits, firstGate)
  const current = waiting < 0 ? last : waiting
  const gate = placeOf(steps, isGate, current)
  const showStep = lastOpen(steps, current, gate)
  const isReviewed = gate < 0 && current > 0 && statusOf(steps[current - 1]) === status.underReview
  return {
    steps: steps.map((step) => ({ ...step, showStep })),
    stepConfirm: isReviewed || (gate >= 0 && gate !== last),
  }
}

/**
 * The same list for the merchant. `stepShow`: it has gates at all. With `stepConfirm` only the steps up to their
 * `showStep` are shown, since the talent hasn't come further.
 */
export function merchantSteps(steps: FeedbackStep[]) {
  const waiting = placeOf(steps, waits)
  const current = waiting < 0 ? steps.length : waiting
  return {
    stepShow: steps.some(isGate),
    stepConfirm:
      placeOf(steps, isGate, current + 1) >= 0 || (current > 0 && statusOf(steps[current - 1]) === status.underReview),
  }
}

export type StepState = 'locked' | 'open' | 'under review' | 'passed' | 'returned'

const states: Record<StepStatus, StepState> = {
  [status.fresh]: 'open',
  [status.underReview]: 'under review',
  [status.passed]: 'passed',
  [status.returned]: 'returned',
}

/** How each step stands for the talent of a take in this state. Locked ones aren't shown yet. */
export function stepStates(list: FeedbackStep[], takeState?: number): StepState[] {
  const { steps, stepConfirm } = talentSteps(list)
  const upToGate = stepConfirm || takeState === takeStates.underReview
  return steps.map((step, at) =>
    upToGate && at > Number(step.showStep) ? 'locked' : (states[statusOf(step)] ?? 'open'),
  )
}

/** Whether the talent can change a step's answer now. */
export const canFill = (state: StepState | undefined, takeState?: number) =>
  (state === 'open' || state === 'returned') && isIn(atWork, takeState)

/**
 * The list with answers from somewhere else: what the talent sends, or what the phone has remembered. Only open
 * steps take them, and nothing but the answer: all else decides about gates and pay.
 */
export function fillIn(list: FeedbackStep[], answers: readonly unknown[], takeState?: number): FeedbackStep[] {
  const states = stepStates(list, takeState)
  return list.map((step, at) => {
    const feedbackVal = (answers[at] as Partial<FeedbackStep> | null | undefined)?.feedbackVal
    return typeof feedbackVal === 'string' && canFill(states[at], takeState) ? { ...step, feedbackVal } : step
  })
}

/** The first of the open steps, up to a place, that has no answer; -1 when all have one. */
export function firstEmpty(steps: FeedbackStep[], upTo = steps.length - 1) {
  return steps.findIndex(({ feedbackVal, optional }, at) => at <= upTo && !optional && !`${feedbackVal ?? ''}`.trim())
}

/**
 * In the whole submission a backslash goes before every quote of an answer that the list's own text could not
 * have there. The server takes them off again.
 */
export const escapeQuotes = (text: string) => text.replace(/"(?![:,{}])/g, exceptInLists('\\"'))
export const unescapeQuotes = (text: string) => text.replace(/\\"(?![:,{}])/g, exceptInLists('"'))

const exceptInLists = (quote: string) => (found: string, at: number, text: string) =>
  /[{}:,]/.test(text.charAt(at - 1)) ? found : quote
