/*
 * Steps written as short texts become lists, whose gates decide what a talent sees and can fill
 * in. One table checks the talent's and the merchant's view of the same list together. The rest
 * covers answers merged into such a list and quotes that survive escaping and unescaping.
 */
import { expect, test } from 'vitest'
import { escapeQuotes, fillIn, merchantSteps, stepStates, talentSteps, unescapeQuotes } from './stepList'
import type { FeedbackStep } from './steps'
import type { TakeState } from './takes'

/**
 * Steps as one text: each is its `examineStatus`, with a "g" behind a gate. A number after "/" is the `showStep`
 * that the list carries.
 */
function listOf(text: string): FeedbackStep[] {
  // Without "/" `showStep` is undefined and the property is left out, so `talentSteps` falls back
  // to the first gate. "/0" still counts, since the text "0" is truthy.
  const [steps = '', showStep] = text.split('/')
  return steps.split(' ').map((step) => ({
    content: '做好它',
    feedbackType: 0,
    examineSelect: step.endsWith('g') ? 1 : 0,
    examineStatus: Number(step[0]) as 0,
    ...(showStep && { showStep: Number(showStep) }),
  }))
}

const letters = { locked: '-', open: 'o', 'under review': 'r', passed: 'p', returned: 'x' }

/** The steps, the take's state; then how the steps stand, the last open one, and `stepConfirm` of talent and merchant. */
test.each<[string, string, TakeState, string, number | undefined, boolean, boolean]>([
  ['without a gate', '0 0 0', 10, 'ooo', undefined, false, false],
  ['fresh, a gate in the middle', '0 0g 0 0', 10, 'oo--', 1, true, true],
  ['fresh, two gates', '0 0g 0 0g', 10, 'oo--', 1, true, true],
  ['first stretch under review', '1 1g 0 0g/1', 32, 'rr--', 1, false, true],
  ['first stretch returned', '3 3g 0 0g/1', 40, 'xx--', 1, true, true],
  ['first stretch passed, the last gate last', '2 2g 0 0g/1', 10, 'ppoo', 3, false, true],
  ['last stretch under review', '2 2g 1 1g/3', 32, 'pprr', 3, false, true],
  ['last stretch returned', '2 2g 3 3g/3', 40, 'ppxx', 3, false, true],
  ['everything passed', '2 2g 2 2g/3', 10, 'pppp', 3, false, false],
  ['the last gate under review, steps behind it', '1 1g 0/1', 32, 'rr-', 1, true, true],
  ['the last gate passed, steps behind it', '2 2g 0/1', 10, 'ppo', 2, false, false],
  ['second of three stretches open', '2 2g 0 0g 0/1', 10, 'ppoo-', 3, true, true],
  ['second of three stretches returned', '2 2g 3 3g 0/3', 40, 'ppxx-', 3, true, true],
  ['the only gate last', '0 0 0g', 10, 'ooo', 2, false, true],
  ['the first step a gate', '0g 0', 10, 'o-', 0, true, false],
  ['the first step a gate, passed', '2g 0/0', 10, 'po', 1, false, false],
])('%s', (_case, text, state, stand, showStep, talent, merchant) => {
  const steps = listOf(text)
  // For "2 2g 0 0g 0/1" the first waiting step from the first gate on is 2 and the next gate is 3.
  // Step 1 has passed, so 3 replaces the stored 1, and step 4 stays locked.
  const seen = talentSteps(steps)
  expect(
    stepStates(steps, state)
      .map((one) => letters[one])
      .join(''),
  ).toBe(stand)
  expect(seen.steps.map((step) => step.showStep)).toEqual(steps.map(() => showStep))
  // The merchant's flag is worked out from the statuses and gates again, so the two can differ for
  // one list.
  expect([seen.stepConfirm, merchantSteps(seen.steps).stepConfirm]).toEqual([talent, merchant])
})

test('answers from elsewhere go into open steps, and nothing but the answers', () => {
  const list = listOf('2 2g 0 0g 0/3').map((step) => ({ ...step, feedbackVal: '原文' }))
  // The sent steps also claim to be passed and free of gates, which must not get through.
  const sent = list.map((step) => ({ ...step, examineStatus: 2, examineSelect: 0, browse: 9999, feedbackVal: '新的' }))
  const filled = fillIn(list, sent, 10)
  expect(filled.map(({ feedbackVal }) => feedbackVal)).toEqual(['原文', '原文', '新的', '新的', '原文'])
  // With the answers evened out, any other field taken over from `sent` would show up here.
  expect(filled.map((step) => ({ ...step, feedbackVal: '原文' }))).toEqual(list)
  // In state 30 even the open steps 2 and 3 refuse answers.
  expect(fillIn(list, sent, 30)).toEqual(list)
})

// In the fifth text only the quotes around c get a backslash; the others touch a brace or colon.
test.each(['他说"好"', '"', '""', 'a\\"b', '{"a":"b"}, "c"', ':\\"x', '"：",'])(
  'quotes come back as they were typed: %s',
  (text) => {
    expect(unescapeQuotes(escapeQuotes(text))).toBe(text)
  },
)
