import { complaintStates, reportStates, type WorkOrder } from '@contract/disputes/workOrders'
import {
  penaltiesFor,
  results,
  targets,
  type PenaltyCatalogue,
  type PenaltyEntry,
  type PenaltyKind,
  type PenaltyRecord,
  type Result,
  type Target,
} from '@contract/disputes/results'
import { isIn } from '@contract/states'

/** What tells the four forms apart on which staff decide; `ResultForm` draws them all. */
export interface ResultForm {
  choices: { value: Result; text: string }[]
  /** Whether the work order still waits for this decision. */
  isOpen: (order: WorkOrder) => boolean
  /** Whom it can punish. With one of them nobody is asked. */
  targets: Target[]
  placeholder: string
  max: number
  /** The senior form begins with the first decision, and can compensate the filing side. */
  isSenior?: boolean
  compensates?: boolean
}

const agentsText = 150
const seniorsText = 500
const bothSides = [targets.merchant, targets.user]

const isUnproposed = ({ complaint_status }: WorkOrder) => Number(complaint_status) < complaintStates.proposed
const isUndecided = ({ state }: WorkOrder) => Number(state) < reportStates.decided
const isUnsettled = ({ state }: WorkOrder) => Number(state) !== reportStates.done

export const resultForms = {
  complaint: {
    choices: [
      { value: results.solved, text: '已解决（本次投诉将处理完成）' },
      { value: results.penalty, text: '处罚结果（本处罚将转至高级客服确认后执行）' },
      { value: results.closed, text: '申请关闭该投诉' },
    ],
    isOpen: isUnproposed,
    targets: bothSides,
    placeholder: '请输入内容',
    max: agentsText,
  },
  seniorComplaint: {
    choices: [
      { value: results.penalty, text: '处罚结果' },
      { value: results.closed, text: '强制关闭' },
      { value: results.none, text: '暂不处罚' },
    ],
    isOpen: isUnsettled,
    targets: bothSides,
    placeholder: '请输入内容',
    max: seniorsText,
    isSenior: true,
    compensates: true,
  },
  report: {
    choices: [
      { value: results.penalty, text: '处罚结果' },
      { value: results.none, text: '暂不处罚' },
    ],
    isOpen: isUndecided,
    targets: [targets.merchant],
    placeholder: '*说明原因',
    max: agentsText,
  },
  appeal: {
    choices: [
      { value: results.penalty, text: '处罚结果' },
      { value: results.none, text: '暂不处罚' },
    ],
    isOpen: isUnsettled,
    targets: [targets.merchant],
    placeholder: '*说明原因',
    max: seniorsText,
    isSenior: true,
  },
} satisfies Record<string, ResultForm>

/** What is chosen for one side. Amounts meant for the merchant must not reach the talent. */
interface Chosen {
  /** By the code of the kind. */
  amounts: Record<string, string>
  violation: string
}

export const chosenFor = (target?: Target, chosen?: Chosen): Record<Target, Chosen> => {
  const of = (side: Target) => (side === target && chosen) || { amounts: {}, violation: '' }
  return { [targets.user]: of(targets.user), [targets.merchant]: of(targets.merchant) }
}

export interface Decision {
  result: Result | null
  target: Target | null
  /** The codes of the kinds that are ticked. */
  kinds: string[]
  chosen: Record<Target, Chosen>
  describes: string
  compensates: boolean
  compensation: string
}

export const noDecision = ({ targets }: ResultForm): Decision => ({
  result: null,
  target: targets.length > 1 ? null : targets[0]!,
  kinds: [],
  chosen: chosenFor(),
  describes: '',
  compensates: false,
  compensation: '',
})

const canGet = (target: Target, code: string) => isIn(penaltiesFor[target], Number(code))
export const kindsFor = (target: Target, { one_list }: Pick<PenaltyCatalogue, 'one_list'>): PenaltyKind[] =>
  one_list.filter(({ value }) => canGet(target, value))

/** The lists are named after who complains, not after who is punished. */
export function violationsFor(target: Target, { targets: all }: ResultForm, catalogue: PenaltyCatalogue) {
  if (all.length === 1) return catalogue.report_list
  return target === targets.merchant ? catalogue.user_complaint_list : catalogue.merchant_complaint_list
}

export function penaltiesOf({ target, kinds, chosen }: Decision): PenaltyEntry[] {
  if (target === null) return []
  const { amounts, violation } = chosen[target]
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
  const penalties = records.filter(({ punishment_type }) => punishment_type)
  const [first] = penalties
  if (!first) return {}
  const target = Number(first.target_punishment) === targets.merchant ? targets.merchant : targets.user
  const amounts = Object.fromEntries(penalties.map(({ punishment_type, value }) => [punishment_type, `${value}`]))
  return {
    result: results.penalty,
    target,
    kinds: penalties.map(({ punishment_type }) => `${punishment_type}`),
    chosen: chosenFor(target, { amounts, violation: first.punishType }),
  }
}
