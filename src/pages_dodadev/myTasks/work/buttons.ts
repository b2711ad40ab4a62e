import { takeStates as states, type TakeState } from '@contract/tasks/takes'

export const payNames = { expected: '预计待结算金额', paid: '实际结算金额', part: '结算金额' }

/** What lies at the foot of a talent's work. */
export interface Bar {
  /** The merchant can still be asked. */
  contact?: boolean
  /** Hands everything in. */
  submit?: 'first' | 'again'
  /** Stands where a button would. */
  label?: '请按步骤提交' | '已反馈' | '已结算'
  /** What the amount is. */
  pay?: keyof typeof payNames
  evaluate?: boolean
}

const bars: Record<TakeState, Bar | undefined> = {
  [states.applied]: undefined,
  [states.accepted]: { contact: true, submit: 'first' },
  [states.rejected]: undefined,
  [states.failed]: undefined,
  [states.submitted]: { contact: true, label: '已反馈' },
  [states.underReview]: { contact: true, label: '请按步骤提交' },
  [states.returned]: { contact: true, submit: 'again' },
  [states.instalments]: { pay: 'part' },
  [states.settling]: undefined,
  [states.settled]: { pay: 'expected', evaluate: true },
  [states.merchantEvaluated]: { pay: 'paid', evaluate: true },
  // Nothing is paid before the merchant has evaluated the work, or the time for it is over.
  [states.talentEvaluated]: { pay: 'expected' },
  [states.completed]: { pay: 'paid', label: '已结算' },
  [states.underComplaint]: undefined,
}

/**
 * With `stepConfirm` the merchant looks at the work step by step before all of it can be handed in. Pays for open work
 * may have arrived before the merchant evaluates it.
 */
export function barOf(status: TakeState, stepConfirm: boolean, hasArrived = false): Bar | undefined {
  const { submit, ...bar } = bars[status] ?? {}
  if (bar.pay === 'expected' && hasArrived) return { ...bar, pay: 'paid' }
  if (submit) return stepConfirm ? { ...bar, label: '请按步骤提交' } : { ...bar, submit }
  return bars[status]
}
