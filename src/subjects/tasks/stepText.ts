import type { FeedbackStep, SharedLink } from '@contract/tasks/steps'
import { isEmpty } from '@/common/util/empty'

/**
 * Requirements and handed-in work travel as JSON text within other records. On the way some servers turn
 * "\n" into a real line break and lose the backslashes before quotes; then it is no JSON any more.
 */
type Sent = string | object | null | undefined

const valueStart = /"\w+"\s*:\s*"/g
/** A quote ends a text where the next field begins or the record ends; any other is part of the text. */
const valueEnd = /"(?=\s*(?:,\s*"\w+"\s*:|\}\s*(?:[,\]}]|$)))/g

const escapeText = (text: string) =>
  text.replace(/\\(?:["\\/bfnrt]|u[\da-f]{4})|["\\\0-\x1f]/gi, (found) =>
    found.length > 1 ? found : JSON.stringify(found).slice(1, -1),
  )

function endOf(pattern: RegExp, text: string, from: number) {
  pattern.lastIndex = from
  return pattern.test(text) ? pattern.lastIndex : undefined
}

function mend(text: string) {
  let mended = ''
  let done = 0
  for (let start; (start = endOf(valueStart, text, done));) {
    const end = endOf(valueEnd, text, start)
    if (!end) break
    mended += `${text.slice(done, start)}${escapeText(text.slice(start, end - 1))}"`
    done = end
  }
  return mended + text.slice(done)
}

/** Word processors end lines by signs of their own. */
const clean = (text: string) => text.replace(/\r\n?|[\v\f]/g, '\n').replace(/[\0-\x08\x0e-\x1f]/g, '')

function parse(sent: Sent): unknown {
  if (typeof sent !== 'string') return sent
  const cleanTexts = (_: string, value: unknown) => (typeof value === 'string' ? clean(value) : value)
  for (const text of [sent, mend(sent)]) {
    try {
      return JSON.parse(text, cleanTexts)
    } catch {
      // The mended text is next.
    }
  }
  return undefined
}

const isRecord = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * `task_requirements_content`, `feedback_requirements_content` and `feedback_content_and_attachment`, to be changed.
 * Undefined: unreadable, so nothing may be saved in its place, or the work is lost.
 */
export function stepsToEdit(sent: Sent) {
  const list = isEmpty(sent) ? [] : parse(sent)
  return Array.isArray(list) && list.every(isRecord) ? (list as FeedbackStep[]) : undefined
}

/** `promotion_requirements_content`, `distribution_platform_content` and `announcement_requires_conrtent`, likewise. */
export function detailsToEdit<Details extends object>(sent: Sent) {
  const record = isEmpty(sent) ? {} : parse(sent)
  return isRecord(record) ? (record as Partial<Details>) : undefined
}

/** The same lists, to be shown. */
export const stepsToRead = (sent: Sent) => stepsToEdit(sent) ?? []

/** What stands in the place of the steps where links are spread. */
export const sharedLinks = (sent: Sent) => stepsToRead(sent) as unknown as SharedLink[]

/** The same records, to be shown. */
export const detailsToRead = <Details extends object>(sent: Sent): Partial<Details> =>
  detailsToEdit<Details>(sent) ?? {}
