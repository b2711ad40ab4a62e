import { entryStates as states, type EntryState } from '@contract/merchants'

/** What somebody who isn't a merchant yet is shown in place of the mission centre. */
export type View = 'none' | 'choose' | 'submitted' | 'failed' | 'approved'

const views: Record<EntryState | -1, View> = {
  [-1]: 'choose',
  [states.applied]: 'submitted',
  [states.rejected]: 'failed',
  [states.approved]: 'approved',
  [states.changed]: 'none',
}

/** Codes come as numbers from forms and as texts from messages. */
export const viewOf = (state: unknown): View => views[`${state}` as `${EntryState}`] ?? 'none'

const forms: Partial<Record<string, 'personalRegistration' | 'merchantRegistration'>> = {
  0: 'personalRegistration',
  1: 'merchantRegistration',
}
/** The form in which an entry of this type is corrected. */
export const formOf = (entryType: unknown) => forms[`${entryType}`]
