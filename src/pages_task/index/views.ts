/** What somebody who isn't a merchant yet is shown in place of the mission centre. */
export type View = 'none' | 'choose' | 'submitted' | 'failed' | 'approved'

const views: Partial<Record<string, View>> = { '-1': 'choose', 0: 'submitted', 1: 'failed', 2: 'approved' }

/** Codes come as numbers from forms and as texts from messages. */
export const viewOf = (state: unknown): View => views[`${state}`] ?? 'none'

const forms: Partial<Record<string, 'personalRegistration' | 'merchantRegistration'>> = {
  0: 'personalRegistration',
  1: 'merchantRegistration',
}
/** The form in which an entry of this type is corrected. */
export const formOf = (entryType: unknown) => forms[`${entryType}`]
