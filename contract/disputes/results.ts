import type { Endpoint, Nothing } from '../envelope'
import type { Yuan } from '../money'
import { disputeKinds as kinds, type DisputeKind } from './complaints'

/** `punishment_type` of a result: what customer service decides. `decisions` says about what. */
export const results = { solved: 0, penalty: 1, closed: 2, none: 3 } as const
export type Result = (typeof results)[keyof typeof results]

/** `target_punishment`: whom a penalty is for. */
export const targets = { user: 0, merchant: 1 } as const
export type Target = (typeof targets)[keyof typeof targets]

/** The kinds of penalties, by the code that results carry. */
export const penaltyKinds = { noSignIn: 20, noPublishing: 30, fine: 40, noWithdrawal: 50 } as const
export type PenaltyCode = (typeof penaltyKinds)[keyof typeof penaltyKinds]

/** Which of them each side can get: merchants sign in to do other things than publish, and talents have nothing to publish. */
export const penaltiesFor: Record<Target, readonly PenaltyCode[]> = {
  [targets.merchant]: [penaltyKinds.noPublishing, penaltyKinds.fine, penaltyKinds.noWithdrawal],
  [targets.user]: [penaltyKinds.noSignIn, penaltyKinds.fine, penaltyKinds.noWithdrawal],
}

/** How long staff explain a decision. */
export const longestExplanation = { agents: 150, seniors: 500 } as const

export interface DecisionRules {
  results: readonly Result[]
  /** Whom it can punish. With one of them nobody is asked. */
  targets: readonly Target[]
  longest: number
}

/** What staff can decide about each kind of work order: the forms offer it, and nothing else is taken. */
export const decisions = {
  [kinds.complaint]: {
    results: [results.solved, results.penalty, results.closed],
    targets: [targets.merchant, targets.user],
    longest: longestExplanation.agents,
  },
  [kinds.report]: {
    results: [results.penalty, results.none],
    targets: [targets.merchant],
    longest: longestExplanation.agents,
  },
  [kinds.appeal]: {
    results: [results.penalty, results.none],
    targets: [targets.merchant],
    longest: longestExplanation.seniors,
  },
  [kinds.seniorComplaint]: {
    results: [results.penalty, results.closed, results.none],
    targets: [targets.merchant, targets.user],
    longest: longestExplanation.seniors,
  },
} as const satisfies Record<DisputeKind, DecisionRules>
export type ResultOf<Kind extends DisputeKind> = (typeof decisions)[Kind]['results'][number]

interface Choice {
  value: string
  name: string
}

export interface PenaltyKind {
  id: string
  /** One of `penaltyKinds`, as text. */
  value: string
  text: string
  unit: string
  /** The amounts to choose from. */
  sub_list: { value: string; text: string }[]
}

export interface PenaltyCatalogue {
  one_list: PenaltyKind[]
  /** What merchants can have done to talents, talents to merchants, and what is reported. */
  user_complaint_list: Choice[]
  merchant_complaint_list: Choice[]
  report_list: Choice[]
}

/** What somebody can be punished for. The lists are named after who complains, not after who is punished. */
export function violationsFor(kind: DisputeKind, target: Target, catalogue: PenaltyCatalogue) {
  if (kind === kinds.report || kind === kinds.appeal) return catalogue.report_list
  return target === targets.merchant ? catalogue.user_complaint_list : catalogue.merchant_complaint_list
}

/** One penalty as a result sends it. */
export interface PenaltyEntry {
  target_punishment: string
  punishment_type: string
  penalty_value: string
  violation_type: string
}

/** One penalty as it was decided. A result without any is one record without a `punishment_type`. */
export interface PenaltyRecord {
  target_punishment: Target
  punishment_type: string
  value: string
  /** The kind of violation. */
  punishType: string
  /** What the agent has said about it. */
  describes: string
  complaintType: number
  name: string
  penalty_value: string
  unit: string
  /** What the platform has given to the filing side, for this side and staff. */
  compensation: Yuan | ''
}

interface Decision {
  task_complaint_form_id: string
  customer_service_attributes: string
  customer_service_id: string
  describes: string
  punishment_type: string
  punishment_list?: PenaltyEntry[]
}

export interface ResultsApi {
  'POST /customer/service/dist/list': Endpoint<Nothing, PenaltyCatalogue>
  'POST /complaints/punishData': Endpoint<{ complaint_form_id: string; in_the_end?: boolean }, PenaltyRecord[]>
  'POST /customer/service/report/result': Endpoint<Decision, null>
  /** Senior staff can have the platform make good what the filing side has lost. */
  'POST /operation/task/report/result': Endpoint<Decision & { amountCompensation?: string | number }, null>
}

declare module '../envelope' {
  interface Api extends ResultsApi {}
}
