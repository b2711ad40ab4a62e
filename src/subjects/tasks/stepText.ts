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

function parse(sent: Sent, clean: (text: string) => string): unknown {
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

function steps(sent: Sent, clean: (text: string) => string) {
  const list = isEmpty(sent) ? [] : parse(sent, clean)
  return Array.isArray(list) && list.every(isRecord) ? (list as FeedbackStep[]) : undefined
}

function details<Details extends object>(sent: Sent, clean: (text: string) => string) {
  const record = isEmpty(sent) ? {} : parse(sent, clean)
  return isRecord(record) ? (record as Partial<Details>) : undefined
}

/** Texts to read are shown as HTML. */
const forReading = (text: string) => text.replace(/\r\n|[\0-\x1f]/g, '<br>')
const forEditing = (text: string) => text.replace(/[\0-\x08\x0b-\x1f]/g, '')

/** `task_requirements_content`, `feedback_requirements_content` and `feedback_content_and_attachment`, to be shown. */
export const stepsToRead = (sent: Sent) => steps(sent, forReading) ?? []

/** What stands in the place of the steps where links are spread. */
export const sharedLinks = (sent: Sent) => (steps(sent, forEditing) ?? []) as unknown as SharedLink[]

/** The same lists, to be changed. Undefined: unreadable, so nothing may be saved in its place, or the work is lost. */
export const stepsToEdit = (sent: Sent) => steps(sent, forEditing)

/** `promotion_requirements_content`, `distribution_platform_content` and `announcement_requires_conrtent`, to be shown. */
export const detailsToRead = <Details extends object>(sent: Sent): Partial<Details> =>
  details<Details>(sent, forReading) ?? {}

/** The same records, to be changed. Undefined as for the lists. */
export const detailsToEdit = <Details extends object>(sent: Sent) => details<Details>(sent, forEditing)
