import type { TeamGroup } from '@contract/partners/divisions'

/** The division that the opener has handed over, as a record or as its text. Anything else is none. */
export function readDivision(data: unknown): TeamGroup | undefined {
  try {
    const division = (typeof data === 'string' ? JSON.parse(data) : data) as TeamGroup | undefined
    return typeof division === 'object' && division?.id ? division : undefined
  } catch {
    return undefined
  }
}
