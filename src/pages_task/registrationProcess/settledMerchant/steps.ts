import { entryStates, statesToAudit, type Merchant, type EntryState } from '@contract/merchants'

export const stepNames = ['身份入驻', '填写信息', '确认名称', '支付费用']
export const steps = { identity: 0, information: 1, name: 2, fee: 3 } as const

/** What becomes of the wizard once the user's record is known; the record counts, not what the opener believed. */
export interface Mode {
  /** A change of an entry that needs no fee any more: it ends by being sent. */
  isEdit: boolean
  /** Where the user goes on. */
  begin: number
  /** The kind of entry can still be chosen. */
  choosesType: boolean
  /** Nothing can be changed while staff look at it. */
  waits?: boolean
}

interface Opening {
  /** 0: the existing entry is to be changed. */
  status?: unknown
  completeIndex?: unknown
}

export function modeOf(record: Merchant | null, { status, completeIndex }: Opening): Mode {
  if (!record) return { isEdit: false, begin: steps.identity, choosesType: true }
  if (record.is_fee_due) return { isEdit: false, begin: steps.fee, choosesType: true }
  const state = Number(record.state) as EntryState
  const beginsAnew = Number(status) === 1 && state === entryStates.rejected
  return {
    isEdit: true,
    begin: beginsAnew ? steps.identity : Number(completeIndex) || steps.information,
    choosesType: beginsAnew,
    waits: statesToAudit.includes(state),
  }
}
