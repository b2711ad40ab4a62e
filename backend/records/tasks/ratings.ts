/*
 * Stores the stars and the text a merchant gives for a take, and reads them back in the typed
 * entries of the contract. `aspects` joins each rated aspect with its column, and the insert, the
 * list for one take and the averages all go through it, so a new aspect needs an entry in
 * `columns` as well as a column in the table. Stars are checked before anything is written; the
 * table repeats the range as its own constraint.
 */
import { longestEvaluation, ratedAspects, ratingText, type GivenEvaluation } from '../../../contract/tasks/reviews'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { fields, list, text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import type { Take } from './takes'

/** What merchants think of talents, once for each take. What talents think of merchants are the evaluations. */
schema('ratings', [
  `CREATE TABLE ratings (
    take_id TEXT PRIMARY KEY REFERENCES takes (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    skill INTEGER NOT NULL CHECK (skill BETWEEN 1 AND 5),
    overall INTEGER NOT NULL CHECK (overall BETWEEN 1 AND 5),
    delivery INTEGER NOT NULL CHECK (delivery BETWEEN 1 AND 5),
    communication INTEGER NOT NULL CHECK (communication BETWEEN 1 AND 5),
    content TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX ratings_of_user ON ratings (user_id, create_time)`,
])

const columns = { 2: 'overall', 3: 'delivery', 0: 'skill', 4: 'communication' } as const
const aspects = ratedAspects.map((aspect) => ({ ...aspect, column: columns[aspect.type] }))
const longest = longestEvaluation.alone

/** Stars, texts and pictures travel in one field. */
export const evaluationTexts: Record<string, number> = { typeInfo: Math.max(longest, 2000) }

interface Rating extends Record<(typeof aspects)[number]['column'], number> {
  content: string
}

/**
 * Empty text counts as five, but anything else must be a whole number: '3' gives 3, while '0',
 * '2.5' and 'abc' (NaN) are refused.
 */
export const starsOf = (value: unknown) => {
  const stars = text(value) ? Number(value) : 5
  return Number.isInteger(stars) && stars >= 1 && stars <= 5 ? stars : refuse('请选择一到五颗星。')
}

/** What was sent under each `type`. */
export function givenIn(evaluateList: unknown) {
  const items = list(evaluateList).map(fields)
  // If a type was sent twice, the first entry counts. An absent one gives undefined, which `rate`
  // passes on to `starsOf`.
  return (type: number) => items.find((item) => text(item.type) === `${type}`)?.typeInfo
}

/** Stars that nobody has touched are five. */
export function rate(take: Take, evaluateList: unknown) {
  const given = givenIn(evaluateList)
  const stars = Object.fromEntries(aspects.map(({ type, column }) => [column, starsOf(given(type))]))
  const content = text(given(ratingText)).trim()
  if (content.length > longest) refuse(`评价最多${longest}个字。`)
  // `take_id` is the primary key, so a second rating of the same take fails here. The talent's id
  // is copied from the take, which lets the averages do without a join.
  db.insert('ratings', { take_id: take.id, user_id: take.user_id, ...stars, content, create_time: now() })
}

export function ratingOf(takeId: string): GivenEvaluation[] {
  const rating = db.one<Rating>('SELECT * FROM ratings WHERE take_id = ?', takeId)
  if (!rating) return []
  const stars = aspects.map(({ type, column, name }) => ({ type, type_name: name, type_info: `${rating[column]}` }))
  return [...stars, { type: ratingText, type_name: '评价内容', type_info: rating.content }]
}

/** The average of each aspect, for who thinks of hiring the talent; for one kind of work or for all of it. */
export function averagesOf(userId: string, taskType?: number) {
  // An aggregate without GROUP BY gives one row even if there are no ratings, with null in each
  // column. That is why the `!` below holds.
  const columns = aspects.map(({ column }) => `round(avg(${column}), 1) AS ${column}`).join(', ')
  const ofKind =
    'AND take_id IN (SELECT takes.id FROM takes JOIN tasks ON tasks.id = task_id WHERE user_id = ? AND task_type = ?)'
  const averages = db.one<Record<string, number | null>>(
    `SELECT ${columns} FROM ratings WHERE user_id = ? ${taskType === undefined ? '' : ofKind}`,
    userId,
    ...(taskType === undefined ? [] : [userId, taskType]),
  )!
  return aspects.flatMap(({ type, column, name }) => {
    // No stored star is below 1, so an average is never 0 and this test drops only null. Stars of
    // 5, 4 and 4 give 4.3.
    const average = averages[column]
    return average ? [{ type, name, avg_num: average }] : []
  })
}
