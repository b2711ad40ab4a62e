import { takeStates as states, type TakeState } from '@contract/tasks/takes'

/** What lies at the foot of a talent's work. */
export interface Bar {
  /** The merchant can still be asked. */
  contact?: boolean
  /** Hands everything in. */
  submit?: '提交' | '重新提交'
  /** Stands where a button would. */
  label?: '请按步骤提交' | '已反馈' | '已结算'
  /** What the amount is. */
  pay?: '预计待结算金额' | '实际结算金额' | '结算金额'
  evaluate?: boolean
}

const bars: Record<TakeState, Bar | undefined> = {
  [states.applied]: undefined,
  [states.accepted]: { contact: true, submit: '提交' },
  [states.rejected]: undefined,
  [states.failed]: undefined,
  [states.submitted]: { contact: true, label: '已反馈' },
  [states.underReview]: { contact: true, label: '请按步骤提交' },
  [states.returned]: { contact: true, submit: '重新提交' },
  [states.instalments]: { pay: '结算金额' },
  [states.settling]: undefined,
  [states.settled]: { pay: '预计待结算金额', evaluate: true },
  [states.merchantEvaluated]: { pay: '实际结算金额', evaluate: true },
  // Nothing is paid before the merchant has evaluated the work, or the time for it is over.
  [states.talentEvaluated]: { pay: '预计待结算金额' },
  [states.completed]: { pay: '实际结算金额', label: '已结算' },
  [states.underComplaint]: undefined,
}

/** With `stepConfirm` the merchant looks at the work step by step before all of it can be handed in. */
export function barOf(status: TakeState, stepConfirm: boolean): Bar | undefined {
  const { submit, ...bar } = bars[status] ?? {}
  if (submit) return stepConfirm ? { ...bar, label: '请按步骤提交' } : { ...bar, submit }
  return bars[status]
}
