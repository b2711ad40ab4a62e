import type { ApplicationRecord } from '../../contract/forms/tables'
import type { RoleId } from '../../contract/people/roles'
import type { Caller } from './caller'
import { db, name, type Value } from './database'
import { containing, text } from './read'
import { refuse } from './refuse'

/**
 * What the generic table service may do with one table. Nothing is open that isn't named here: requests
 * choose among these names, and whatever else they hold travels as a bound value.
 */
export interface TableRules<Column extends string = string> {
  table: string
  /** What may be read and searched. The id always is. A `version` counts the changes of a row that several people write. */
  columns: readonly Column[]
  /** Marks the caller's rows: only they are read and changed, and new rows get these values. `{}` is every row. */
  owner: (caller: Caller) => Record<string, Value>
  /** Staff with these roles read and change every row, whoever owns it; its owner only reads it. */
  keptBy?: readonly RoleId[]
  /** Staff with these roles change every row, and nobody else any; each reads their own. */
  editedBy?: readonly RoleId[]
  /** A statement for the ids of further rows that the caller may read, as those that wait for an approver. */
  alsoReads?: (caller: Caller) => Filter
  /** Everybody reads every row, also without signing in; the owner rule then guards changes only. */
  open?: boolean
  /** The app shows a user's rows as a whole, not page by page. */
  inFull?: true
  /** By which columns a list may be ranked, the highest first. Lists are the newest first otherwise. */
  ranks?: readonly Column[]
  /** What a new row takes from the request; without it nobody adds rows. */
  add?: readonly Column[]
  /** What may be changed later; without it nobody changes rows. */
  edit?: readonly Column[]
  /** How many characters the texts of some columns may have, as endpoints say it. */
  long?: Readonly<Record<string, number>>
  delete?: boolean
  /** Of which columns a page has to ask whether a value is taken by anybody. */
  unique?: readonly Column[]
  /** Columns that hold entries of a dictionary, with its name: `type` then has its text beside it, in `type_name`. */
  texts?: Record<string, string>
  /** What a new row holds besides; `create_time` is filled in by itself. */
  defaults?: (caller: Caller) => Record<string, Value>
  /** Slow checks of what is sent, before the transaction: it may refuse, and writes nothing. */
  prepare?: (sent: Record<string, unknown>, caller: Caller) => Promise<void>
  /** Refuses a row that must not be stored. `row` is the whole row as it would be; columns it answers are stored instead. */
  check?: (row: ApplicationRecord, caller: Caller) => Record<string, Value> | void
  /** What happens besides, once a row has been added or changed, or is gone. A refusal undoes it. */
  stored?: (row: ApplicationRecord, caller: Caller, sent: Record<string, unknown>) => void
  removed?: (row: ApplicationRecord) => void
  /** The row as it is read, where something else is stored. */
  read?: (row: ApplicationRecord) => ApplicationRecord
}

/** A condition with the values that it compares with. */
export type Filter = readonly [sql: string, ...values: Value[]]

function columnOf({ columns }: TableRules, wanted: unknown) {
  const found = ['id', ...columns].find((column) => column === wanted)
  return found ? name(found) : refuse(`没有“${text(wanted)}”这个字段。`)
}

/** "setEmptyZor" stands for a field that the user has left empty. */
export function valueOf(given: unknown, field: string): Value {
  if (given === null || given === undefined || given === 'setEmptyZor') return null
  return typeof given === 'object' ? refuse(`“${field}”的内容无法识别。`) : (given as Value)
}

export const equals = (rules: TableRules, field: string, value: unknown): Filter => [
  `${columnOf(rules, field)} IS ?`,
  valueOf(value, field),
]

export function compares(rules: TableRules, { fieldName, compareSymbols, value }: Record<string, unknown>): Filter {
  if (compareSymbols === '=') return equals(rules, text(fieldName), value)
  if (compareSymbols !== 'like') return refuse('不支持这种查询方式。')
  return [`${columnOf(rules, fieldName)} LIKE ? ESCAPE '\\'`, containing(value)]
}

const keeps = ({ keptBy = [] }: TableRules, { roles }: Caller) => keptBy.some((role) => roles.includes(role))

export const belongsTo = (rules: TableRules, caller: Caller): Filter[] =>
  keeps(rules, caller)
    ? []
    : Object.entries(rules.owner(caller)).map(([column, value]) => [`${name(column)} IS ?`, value])

/** The same, and what the caller may read of others. */
export function readableBy(rules: TableRules, caller: Caller): Filter[] {
  const own = belongsTo(rules, caller)
  if (!rules.alsoReads || !own.length) return own
  const [others, ...values] = rules.alsoReads(caller)
  const { sql, values: ownValues } = among(rules, own)
  return [[`id IN (SELECT id ${sql} UNION ALL ${others})`, ...ownValues, ...values]]
}

/** The rows that the caller may change. Whoever a record waits for may correct it as well. */
export function editableBy(rules: TableRules, caller: Caller): Filter[] {
  if (!rules.editedBy) return readableBy(rules, caller)
  return rules.editedBy.some((role) => caller.roles.includes(role)) ? [] : refuse('这条记录只能由工作人员修改。')
}

/** Refuses whoever may read rows at most. */
export const mayChange = (rules: TableRules, caller: Caller) =>
  void (!rules.keptBy || keeps(rules, caller) || refuse('这条记录只能由工作人员修改。'))

const among = ({ table }: TableRules, filters: Filter[]) => ({
  sql: `FROM ${name(table)} WHERE ${['true', ...filters.map(([sql]) => sql)].join(' AND ')}`,
  values: filters.flatMap(([, ...values]) => values),
})

function rankedBy({ ranks = [] }: TableRules, wanted: unknown) {
  const found = ranks.find((column) => column === wanted)
  return found ? `${name(found)} DESC, ` : ''
}

/** The statement for all rows that pass the filters, the newest first, or those that rank highest. */
export function selection(rules: TableRules, filters: Filter[], wanted: readonly string[] = [], rank?: unknown) {
  const columns = new Set(['id', ...(wanted.length ? wanted : rules.columns)])
  const { sql, values } = among(rules, filters)
  return {
    sql: `SELECT ${[...columns].map((column) => columnOf(rules, column)).join(', ')} ${sql} ORDER BY ${rankedBy(rules, rank)}id DESC`,
    values,
  }
}

/** Longer lists are asked for in pages. */
const mostRows = 1000

export function rows(rules: TableRules, filters: Filter[]) {
  const { sql, values } = selection(rules, filters)
  return db.all<ApplicationRecord>(`${sql} LIMIT ?`, ...values, mostRows).map((row) => rules.read?.(row) ?? row)
}
