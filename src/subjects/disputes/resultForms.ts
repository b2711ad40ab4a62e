/*
 * Defines the four forms in which staff decide about a dispute and the decision they fill in. A
 * form spreads the `decisions` rules of its kind and adds texts and a test on the work order. A
 * `Decision` begins as `noDecision`, can be filled from earlier records by `proposed`, is checked
 * by `problemOf` and becomes entries through `penaltiesOf`. Amounts and violation are kept apart
 * per side throughout, so reading them takes a target first.
 */
import { disputeKinds as kinds, type DisputeKind } from '@contract/disputes/complaints'
import { complaintStates, reportStates, type WorkOrder } from '@contract/disputes/workOrders'
import {
  decisions,
  penaltiesFor,
  results,
  targets,
  type DecisionRules,
  type PenaltyCatalogue,
  type PenaltyEntry,
  type PenaltyKind,
  type PenaltyRecord,
  type Result,
  type ResultOf,
  type Target,
} from '@contract/disputes/results'
import { isIn } from '@contract/states'

/** What tells the four forms apart on which staff decide; `ResultForm` draws them all. */
export interface ResultForm extends DecisionRules {
  kind: DisputeKind
  /**
   * Optional per code, since no form has a text for each result; `Forms` below demands those that
   * its own kind allows.
   */
  texts: { readonly [Code in Result]?: string }
  /** Whether the work order still waits for this decision. */
  isOpen: (order: WorkOrder) => boolean
  placeholder: string
  /** The senior form begins with the first decision, and can compensate the filing side. */
  isSenior?: boolean
  compensates?: boolean
}

/** Whatever staff can decide has a text. */
type Forms = {
  [Name in keyof typeof kinds]: ResultForm & { texts: Record<ResultOf<(typeof kinds)[Name]>, string> }
}

/**
 * The status goes through `Number` before it is compared. An undefined one becomes NaN, for which
 * `<` is false, so the form counts as closed.
 */
const isUnproposed = ({ complaint_status }: WorkOrder) => Number(complaint_status) < complaintStates.proposed
const isUndecided = ({ state }: WorkOrder) => Number(state) < reportStates.decided
/**
 * Here a state that is no number counts as open, because NaN differs from everything;
 * `isUndecided` answers the opposite for it.
 */
const isUnsettled = ({ state }: WorkOrder) => Number(state) !== reportStates.done

/**
 * `satisfies` checks that no required text is absent, yet keeps the exact type of each entry.
 */
export const resultForms = {
  complaint: {
    kind: kinds.complaint,
    ...decisions[kinds.complaint],
    texts: {
      [results.solved]: '已解决（本次投诉将处理完成）',
      [results.penalty]: '处罚结果（本处罚将转至高级客服确认后执行）',
      [results.closed]: '申请关闭该投诉',
    },
    isOpen: isUnproposed,
    placeholder: '请输入内容',
  },
  seniorComplaint: {
    kind: kinds.seniorComplaint,
    ...decisions[kinds.seniorComplaint],
    texts: { [results.penalty]: '处罚结果', [results.closed]: '强制关闭', [results.none]: '暂不处罚' },
    isOpen: isUnsettled,
    placeholder: '请输入内容',
    isSenior: true,
    compensates: true,
  },
  report: {
    kind: kinds.report,
    ...decisions[kinds.report],
    texts: { [results.penalty]: '处罚结果', [results.none]: '暂不处罚' },
    isOpen: isUndecided,
    placeholder: '*说明原因',
  },
  appeal: {
    kind: kinds.appeal,
    ...decisions[kinds.appeal],
    texts: { [results.penalty]: '处罚结果', [results.none]: '暂不处罚' },
    isOpen: isUnsettled,
    placeholder: '*说明原因',
    isSenior: true,
  },
} satisfies Forms

/** What is chosen for one side. Amounts meant for the merchant must not reach the talent. */
interface Chosen {
  /** By the code of the kind. */
  amounts: Record<string, string>
  /**
   * One for the whole side: `penaltiesOf` copies it into each of its entries.
   */
  violation: string
}

export const chosenFor = (target?: Target, chosen?: Chosen): Record<Target, Chosen> => {
  // Only the side that equals `target` gets `chosen`; the other gets an empty object made anew, so
  // the two never share amounts. Without arguments both sides are empty.
  const of = (side: Target) => (side === target && chosen) || { amounts: {}, violation: '' }
  return { [targets.user]: of(targets.user), [targets.merchant]: of(targets.merchant) }
}

export interface Decision {
  result: Result | null
  /**
   * Null until a side is picked; `problemOf` asks for it only when the result is a penalty.
   */
  target: Target | null
  /** The codes of the kinds that are ticked. */
  kinds: string[]
  chosen: Record<Target, Chosen>
  describes: string
  compensates: boolean
  compensation: string
}

/**
 * A form with a single target has it set from the start, so nobody is asked for it. This needs at
 * least one entry in `targets`, which here is the form's own list and not the imported codes.
 */
export const noDecision = ({ targets }: ResultForm): Decision => ({
  result: null,
  target: targets.length > 1 ? null : targets[0]!,
  kinds: [],
  chosen: chosenFor(),
  describes: '',
  compensates: false,
  compensation: '',
})

/**
 * Codes arrive as text, hence the conversion before the lookup in the side's list.
 */
const canGet = (target: Target, code: string) => isIn(penaltiesFor[target], Number(code))
export const kindsFor = (target: Target, { one_list }: Pick<PenaltyCatalogue, 'one_list'>): PenaltyKind[] =>
  one_list.filter(({ value }) => canGet(target, value))

export function penaltiesOf({ target, kinds, chosen }: Decision): PenaltyEntry[] {
  if (target === null) return []
  const { amounts, violation } = chosen[target]
  // A ticked kind that this side can't get is dropped, so ticks left over after a change of target
  // don't become entries. A kind without an amount stays, with an empty value that `problemOf`
  // reports.
  return kinds
    .filter((code) => canGet(target, code))
    .map((code) => ({
      target_punishment: `${target}`,
      punishment_type: code,
      penalty_value: amounts[code] ?? '',
      violation_type: violation,
    }))
}

/** What is missing first. */
export function problemOf(decision: Decision) {
  const { result, target, describes, chosen } = decision
  if (result === null) return '请选择是否处罚'
  // Stays empty for any other result, so the check of amounts at the end passes and only the
  // description is required. With a penalty of two kinds and amounts for one, everything else
  // filled in, that last check returns its message; an empty string means that nothing is missing.
  const penalties = result === results.penalty ? penaltiesOf(decision) : []
  if (result === results.penalty) {
    if (target === null) return '请选择处罚对象'
    if (!penalties.length) return '请选择具体处罚'
    if (!chosen[target].violation) return `${target === targets.merchant ? '商家' : '用户'}违规类型不能为空`
  }
  if (!describes) return '说明内容不能为空'
  return penalties.some(({ penalty_value }) => !penalty_value) ? '请选择具体处罚数据' : ''
}

/** The first decision, as the senior form begins with it. One without a penalty fills in nothing. */
export function proposed(records: PenaltyRecord[]): Partial<Decision> {
  // Records of a decision without a penalty have no kind and fall out here. Target and violation
  // are then taken from the first one left.
  const penalties = records.filter(({ punishment_type }) => punishment_type)
  const [first] = penalties
  if (!first) return {}
  const target = Number(first.target_punishment) === targets.merchant ? targets.merchant : targets.user
  // Kinds "2" and "3" with values 5 and 10 give { 2: "5", 3: "10" }, as text like what
  // `penaltiesOf` looks up. If a kind comes twice, the later value wins.
  const amounts = Object.fromEntries(penalties.map(({ punishment_type, value }) => [punishment_type, `${value}`]))
  return {
    result: results.penalty,
    target,
    kinds: penalties.map(({ punishment_type }) => `${punishment_type}`),
    chosen: chosenFor(target, { amounts, violation: first.punishType }),
  }
}
