// Node.js 20 has no SQLite of its own. This one answers at once, as a transaction needs it, and npm brings it ready-made:
// an installation compiles nothing, and fetches nothing from elsewhere.
import Driver from 'libsql'

export type Value = string | number | bigint | boolean | null
export type Row = Record<string, unknown>

let connection: Driver.Database | undefined
const statements = new Map<string, { run: Driver.Statement; places: number }>()
let kept = 0

/** Of all kept statements together, in letters. The driver needs some thirty bytes for each. */
const mostKept = 1_000_000

export function connect(path: string) {
  connection = new Driver(path)
}

export const isConnected = () => !!connection

export function disconnect() {
  statements.clear()
  kept = 0
  connection?.close()
  connection = undefined
}

function open() {
  if (!connection) throw new Error('The database is not open.')
  return connection
}

/** The driver ends the whole process over a boolean, cuts texts at a NUL and takes whole numbers for fractions. */
function bound(value: Value | undefined) {
  if (typeof value === 'boolean') return value ? 1n : 0n
  if (typeof value === 'string') return value.replaceAll('\0', '')
  if (typeof value === 'number' && Number.isSafeInteger(value)) return BigInt(value)
  if (value === null || typeof value === 'bigint' || Number.isFinite(value)) return value
  throw new TypeError(`The database can't hold ${String(value)}.`)
}

function prepared(sql: string, values: Value[]) {
  let statement = statements.get(sql)
  if (!statement) {
    if ((kept += sql.length) > mostKept) {
      statements.clear()
      kept = sql.length
    }
    const places = sql.replace(/'[^']*'/g, '').split('?').length - 1
    statements.set(sql, (statement = { run: open().prepare(sql), places }))
  }
  // A prepared statement keeps what was bound before: a missing value would be another request's.
  if (statement.places !== values.length) {
    throw new TypeError(`${statement.places} values wanted, ${values.length} given: ${sql}`)
  }
  return statement.run
}

/** Names of tables and columns are written by us, never taken from a request; this holds even if one slips through. */
export function name(text: string) {
  if (!/^\w+$/.test(text)) throw new TypeError(`Not the name of a table or column: ${text}`)
  return `"${text}"`
}

let depth = 0

const afterwards: (() => void)[] = []
/** For what can't be undone, such as the end of a file: it happens once the transaction is stored, or not at all. */
export const onceStored = (happens: () => void) => void (depth ? afterwards.push(happens) : happens())

/**
 * A full disk, for one, ends the whole transaction. Whoever gets over a part that has failed must not go on without
 * one, or half of the work would stay.
 */
function needTransaction() {
  if (depth && !open().inTransaction) throw new Error('The transaction has ended before its time.')
}

/**
 * All of the work is kept or, when it throws, nothing of it. Inside another transaction it may fail
 * alone. The work can't wait for anything, so nobody else's request ever runs in the middle of it.
 */
function transaction<Result>(work: () => Result): Result {
  const [begin, keep, drop] = depth
    ? [`SAVEPOINT s${depth}`, `RELEASE s${depth}`, `ROLLBACK TO s${depth}; RELEASE s${depth}`]
    : ['BEGIN IMMEDIATE', 'COMMIT', 'ROLLBACK']
  needTransaction()
  open().exec(begin)
  const known = afterwards.length
  depth++
  try {
    const result = work()
    if (result instanceof Promise) throw new TypeError('A transaction can’t wait for a promise.')
    open().exec(keep)
    return result
  } catch (error) {
    afterwards.length = known
    // A full disk, for one, has ended the transaction already.
    if (open().inTransaction) open().exec(drop)
    throw error
  } finally {
    depth--
    if (!depth) afterwards.splice(0).forEach((happens) => happens())
  }
}

const guards = new Map<string, (row: Record<string, Value>) => void>()
/** Asked before a row is added, and may refuse it. */
export const guardInserts = (table: string, guard: (row: Record<string, Value>) => void) =>
  void guards.set(table, guard)

/** How many rows were ever changed on this connection, by whatever has stayed or was undone. */
export const changesMade = () => db.one<{ count: number }>('SELECT total_changes() AS count')!.count

let added = 0
/** Roughly how many bytes all new rows had so far. */
export const bytesAdded = () => added
const bytesOf = (row: Record<string, Value>) =>
  Object.values(row).reduce<number>((sum, value) => sum + (typeof value === 'string' ? Buffer.byteLength(value) : 8), 0)

/** The database. Values always travel beside the SQL text, as "?". */
export const db = {
  all: <R = Row>(sql: string, ...values: Value[]) => prepared(sql, values).all(values.map(bound)) as R[],

  /** The first row; those after it aren't read. */
  one<R = Row>(sql: string, ...values: Value[]) {
    const row = prepared(sql, values).get(values.map(bound)) as (R & { _metadata?: object }) | undefined
    // The driver's own, about how long it took.
    if (row) delete row._metadata
    return row as R | undefined
  },

  /** Answers how many rows it changed. */
  run(sql: string, ...values: Value[]) {
    needTransaction()
    return prepared(sql, values).run(values.map(bound)).changes
  },

  insert(table: string, row: Record<string, Value>) {
    guards.get(table)?.(row)
    added += bytesOf(row)
    const columns = Object.keys(row)
    const places = columns.map(() => '?').join(', ')
    db.run(`INSERT INTO ${name(table)} (${columns.map(name).join(', ')}) VALUES (${places})`, ...Object.values(row))
  },

  /** Changes the given columns of one row. */
  update(table: string, id: string, changes: Record<string, Value>) {
    const columns = Object.keys(changes)
    if (!columns.length) return 0
    const set = columns.map((column) => `${name(column)} = ?`).join(', ')
    return db.run(`UPDATE ${name(table)} SET ${set} WHERE id = ?`, ...Object.values(changes), id)
  },

  remove: (table: string, id: string) => db.run(`DELETE FROM ${name(table)} WHERE id = ?`, id),

  /** Several statements without values: the layout of tables and the like. */
  layOut: (sql: string) => void open().exec(sql),

  transaction,
}
