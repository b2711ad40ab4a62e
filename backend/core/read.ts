import type { PageResult, StatsList } from '../../contract/envelope'
import { db, type Row, type Value } from './database'
import { refuse } from './refuse'

/**
 * Readers for what a request has sent. Whatever the contract promises, anything may arrive: fields of
 * GET and DELETE as text, those of a JSON body as any value, and each of them may be missing.
 */
export const text = (value: unknown, otherwise = '') =>
  typeof value === 'string' ? value : typeof value === 'number' ? `${value}` : otherwise

/** A text that must be there; `missing` tells the user what to fill in. */
export const needed = (value: unknown, missing: string, code?: number) => text(value).trim() || refuse(missing, code)

function number(value: unknown, otherwise = 0) {
  const read = text(value).trim() ? Number(value) : NaN
  return Number.isFinite(read) ? read : otherwise
}

export const whole = (value: unknown, otherwise = 0) => {
  const read = number(value, otherwise)
  return Number.isSafeInteger(read) ? read : otherwise
}

export const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

export const fields = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value && !Array.isArray(value) ? (value as Record<string, unknown>) : {}

/** So long any text may be. What may be longer says its limit in the contract, where the page reads it too. */
export const shortText = 200

/** Looks into records and lists too; a text in them goes by the nearest name above it. */
export function checkLengths(value: unknown, long: Readonly<Record<string, number>> = {}, most = shortText) {
  if (typeof value === 'string' && value.length > most) refuse(`填写的内容太长，这一项最多${most}个字。`)
  if (typeof value !== 'object' || !value) return
  for (const [field, inner] of Object.entries(value)) {
    const own = Object.hasOwn(long, field) ? Math.max(long[field]!, shortText) : shortText
    checkLengths(inner, long, Array.isArray(value) ? most : own)
  }
}

const longestSearch = 100

/** What finds the text anywhere in a column: `LIKE ? ESCAPE '\\'`. */
export function containing(value: unknown) {
  const wanted = text(value).trim()
  if (wanted.length > longestSearch) refuse(`搜索内容最多${longestSearch}个字。`)
  return `%${wanted.replace(/[\\%_]/g, '\\$&')}%`
}

const inFull = Symbol('in full')
interface PageWish {
  pageNo?: unknown
  pageSize?: unknown
  [inFull]?: true
}

/** For lists that the app shows as a whole, as the bills of a month. How much users can add to them has a limit. */
export const allOf = <Sent extends PageWish>(sent: Sent) => ({ ...sent, [inFull]: true as const })

/** Beyond it, the rows before a page are more than the database can count. */
const lastPage = 1_000_000_000

/** Whoever reads page by page needs no more at once, and each row costs time in which everybody else waits. */
const mostOnPage = 100
const mostInFull = 9999

const wished = (sent: PageWish) => ({
  size: Math.min(Math.max(whole(sent.pageSize, 10), 1), sent[inFull] ? mostInFull : mostOnPage),
  current: Math.min(Math.max(whole(sent.pageNo, 1), 1), lastPage),
})

/** Counts what a statement selects. Its order stands at its end, and to count rows nobody has to sort them. */
function countOf(sql: string, values: Value[]) {
  const [order = ''] = /ORDER BY (?:[^()]|\((?:[^()]|\([^()]*\))*\))*$/.exec(sql) ?? []
  const unsorted = sql.slice(0, sql.length - order.length)
  const places = order.replace(/'[^']*'/g, '').split('?').length - 1
  const counted = db.one<{ total: number }>(
    `SELECT count(*) AS total FROM (${unsorted})`,
    ...values.slice(0, values.length - places),
  )
  return counted!.total
}

/** One page of what the statement selects. It names its own order. */
export function page<R = Row>(sent: PageWish, sql: string, ...values: Value[]): PageResult<R> {
  const { size, current } = wished(sent)
  const total = countOf(sql, values)
  const records = db.all<R>(`${sql} LIMIT ? OFFSET ?`, ...values, size, (current - 1) * size)
  return { records, total, pages: Math.ceil(total / size), current, size }
}

/**
 * The same for a list that everybody reads and nobody is told the length of: it isn't counted for each of them.
 * `total` and `pages` only go as far as the next page.
 */
export function openPage<R = Row>(sent: PageWish, sql: string, ...values: Value[]): PageResult<R> {
  const { size, current } = wished(sent)
  const before = (current - 1) * size
  const found = db.all<R>(`${sql} LIMIT ? OFFSET ?`, ...values, size + 1, before)
  const total = found.length && before + found.length
  return { records: found.slice(0, size), total, pages: Math.ceil(total / size), current, size }
}

/** One page of rows that are at hand. */
export function pageOf<R>(sent: PageWish, rows: readonly R[]): PageResult<R> {
  const { size, current } = wished(sent)
  const records = rows.slice((current - 1) * size, current * size)
  return { records, total: rows.length, pages: Math.ceil(rows.length / size), current, size }
}

/** The same as the statistics back end asks and answers. */
export function statsPage<R = Row>(
  sent: { page?: unknown; limit?: unknown },
  sql: string,
  ...values: Value[]
): StatsList<R> {
  const { records, total } = page<R>({ pageNo: sent.page, pageSize: sent.limit }, sql, ...values)
  return { list: records, total }
}
