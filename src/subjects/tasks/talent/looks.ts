/*
 * Gives each take state the colour and text of its status tag: colours come from the table here,
 * texts from the contract's `takeNames`.
 */
import { takeNames, takeStates as states, type TakeState } from '@contract/tasks/takes'
import type { StatusLook } from '../StatusTag.vue'

const colors = { orange: 'var(--orange)', blue: 'var(--blue)', grey: '#888', red: 'var(--red)', green: '#2fa800' }

/**
 * As a Record over TakeState, this doesn't compile while a state of that type lacks a colour.
 */
const looks: Record<TakeState, Omit<StatusLook, 'text'>> = {
  [states.applied]: { color: colors.orange },
  [states.accepted]: { color: colors.blue },
  [states.rejected]: { color: colors.grey },
  [states.failed]: { color: colors.red },
  [states.submitted]: { color: colors.green },
  [states.underReview]: { color: colors.green },
  [states.returned]: { color: colors.orange },
  [states.instalments]: { color: colors.green },
  [states.settling]: { color: colors.green },
  [states.settled]: { color: colors.blue },
  [states.merchantEvaluated]: { color: colors.blue },
  [states.talentEvaluated]: { color: colors.green },
  [states.completed]: { color: colors.green },
  [states.underComplaint]: { color: colors.red },
}

/** How a take stands, for its talent; nothing for a state that an older app doesn't know yet. */
export function lookOf(status: TakeState): StatusLook | undefined {
  // The status is data at run time, so either lookup can miss; without both a colour and a text
  // the result is undefined.
  const [look, text] = [looks[status], takeNames[status]]
  return look && text ? { ...look, text } : undefined
}
