import { before, type Duration } from './clock'
import { db, guardInserts, name, type Value } from './database'
import { refuse } from './refuse'

interface Limit {
  /** The columns that name whose rows these are: where several write, nobody uses up the room of the others. */
  of: string | string[]
  /** Far above what anybody needs, so that whoever comes here plays with the app or fills its disk. */
  most: number
  /** Told to whoever has reached it. */
  full: string
  /** Which rows count; an index should find them. */
  where?: string
  /** Only rows of this time count, by their `create_time`. */
  within?: Duration
}

/** Refuses when somebody has as many rows as they may have. */
export function needRoom(table: string, { of, most, full, where = 'true', within }: Limit, ...owner: Value[]) {
  const whose = [of].flat().map((column) => `${name(column)} = ?`)
  const recent = within ? `AND create_time > '${before(within)}'` : ''
  const rows = `SELECT 1 FROM ${name(table)} WHERE ${whose.join(' AND ')} AND ${where} ${recent} LIMIT ${most}`
  if (db.one<{ count: number }>(`SELECT count(*) AS count FROM (${rows})`, ...owner)!.count >= most) refuse(full)
}

/** How much one user can add to a table: what has no limit lets one of them fill the disk, or slow down all others. */
export const limited = (table: string, limit: Limit) =>
  guardInserts(table, (row) => {
    const owner = [limit.of].flat().map((column) => row[column] ?? null)
    if (!owner.includes(null)) needRoom(table, limit, ...owner)
  })
