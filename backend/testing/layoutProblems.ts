/*
 * Compares the marks of layout steps on record with those found now, and words each difference as
 * a problem for whoever changed them. Both maps lead from a list's name to its marks in order. The
 * known lists are checked among themselves, then against their found counterparts, and last come
 * the lists that only `found` has.
 */
import { isDated } from '../core/schema'

/** One list of steps in each line: its name, and the mark of each step. */
export const readMarks = (text: string) =>
  new Map(
    text
      .split('\n')
      .filter(Boolean)
      .map((line) => {
        const [record = '', known = ''] = line.split(': ')
        return [record, known.split(' ')]
      }),
  )

const momentOf = (record: string) => record.slice(0, 'YYYY-MM-DD HH:mm'.length)

/** What would keep the files of existing installations from opening, or lay them out otherwise than new ones. */
export function layoutProblems(known: Map<string, string[]>, found: Map<string, string[]>) {
  const dated = [...known.keys()].filter(isDated)
  // Without dated lists this is '', which sorts before every moment, so a first dated list isn't
  // called too early.
  const last = dated.map(momentOf).sort().at(-1) ?? ''
  const problems = dated
    .filter((record, at) => at && momentOf(record) <= momentOf(dated[at - 1]!))
    .map((record) => `"${record}" has to be later than the list whose marks stand before its own.`)

  for (const [record, steps] of known) {
    const now = found.get(record)
    // A list missing from `found` differs at its first mark, as readMarks gives every list at
    // least one entry. So `now` exists where its length is read.
    const changed = steps.findIndex((mark, at) => mark !== now?.[at])
    if (changed >= 0) {
      problems.push(
        `Step ${changed + 1} of "${record}" has changed: no installation would start any more. Leave it, and write a new step.`,
      )
    } else if (now!.length > steps.length) {
      problems.push(
        `"${record}" is in use and can't grow. Write a list that begins with today's date, hour and minute.`,
      )
    }
  }
  for (const [record, steps] of found) {
    if (known.has(record)) continue
    if (!isDated(record)) problems.push(`"${record}" is new: let its name begin with today's date, hour and minute.`)
    else if (momentOf(record) <= last) problems.push(`"${record}" has to be later than the last list, of ${last}.`)
    else problems.push(`"${record}" is new: add its marks to backend/core/marks.txt:\n${record}: ${steps.join(' ')}`)
  }
  return problems
}
