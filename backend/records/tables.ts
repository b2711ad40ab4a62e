import type { ApplicationRecord } from '../../contract/tables'
import type { Caller } from '../core/caller'
import { now } from '../core/clock'
import { db, name, type Value } from '../core/database'
import { endpoint, refuse } from '../core/endpoint'
import { isId, newId } from '../core/ids'
import { fields, list, needed, page, text } from '../core/read'
import { Refusal } from '../core/refuse'
import { dictText } from './dictionaries'

/**
 * What the generic table service may do with one table. Nothing is open that isn't named here: requests
 * choose among these names, and whatever else they hold travels as a bound value.
 */
export interface TableRules {
  table: string
  /** What may be read and asked for. */
  columns: readonly string[]
  /** Marks the caller's rows: only they are read and changed, and new rows get these values. `{}` is every row. */
  owner: (caller: Caller) => Record<string, Value>
  /** Everybody reads every row, also without signing in; the owner rule then guards changes only. */
  open?: boolean
  /** What a new row takes from the request; without it nobody adds rows. */
  add?: readonly string[]
  /** What may be changed later; without it nobody changes rows. */
  edit?: readonly string[]
  delete?: boolean
  /** Columns whose values are entries of a dictionary: `type` then has its text beside it in `type_name`. */
  texts?: Record<string, string>
  /** What a new row holds besides; `create_time` is filled in by itself. */
  defaults?: (caller: Caller) => Record<string, Value>
  /** Refuses a row that must not be stored. `row` is the whole row as it would be. */
  check?: (row: ApplicationRecord, caller: Caller) => void
}

const tables = new Map<string, TableRules>()

export function table(code: string, rules: TableRules) {
  if (tables.has(code)) throw new Error(`Two records answer the table code "${code}".`)
  tables.set(code, rules)
}

type Who = Caller | undefined
type Sent = Record<string, unknown>
/** Conditions on columns, and the values they compare with. */
type Filter = [sql: string, value: Value]

const rulesOf = (sent: Sent) => tables.get(text(sent.code)) ?? refuse('没有这张数据表。')

const signedIn = (caller: Who): Caller => {
  if (!caller) throw new Refusal('登录已失效，请重新登录。', 401, 401)
  return caller
}

function column({ columns }: TableRules, wanted: unknown) {
  const found = columns.find((one) => one === wanted)
  return found ? name(found) : refuse(`没有“${text(wanted)}”这个字段。`)
}

/** "setEmptyZor" stands for a field that the user has left empty. */
function valueOf(given: unknown, field: string): Value {
  if (given === null || given === undefined || given === 'setEmptyZor') return null
  return typeof given === 'object' ? refuse(`“${field}”的内容无法识别。`) : (given as Value)
}

const equals = (rules: TableRules, field: string, value: unknown): Filter => [
  `${column(rules, field)} IS ?`,
  valueOf(value, field),
]

const searching = (rules: TableRules, wish: Sent): Filter => {
  const field = text(wish.fieldName)
  if (wish.compareSymbols === '=') return equals(rules, field, wish.value)
  if (wish.compareSymbols !== 'like') return refuse('不支持这种查询方式。')
  return [`${column(rules, field)} LIKE ? ESCAPE '\\'`, `%${text(wish.value).replace(/[\\%_]/g, '\\$&')}%`]
}

const owned = (rules: TableRules, caller: Who): Filter[] =>
  Object.entries(rules.owner(signedIn(caller))).map(([field, value]) => [`${name(field)} IS ?`, value])

const readable = (rules: TableRules, caller: Who) => (rules.open ? [] : owned(rules, caller))

function select(rules: TableRules, filters: Filter[], wanted = rules.columns) {
  const columns = wanted.map((one) => column(rules, one)).join(', ')
  const where = filters.map(([sql]) => ` AND ${sql}`).join('')
  return {
    sql: `SELECT ${columns} FROM ${name(rules.table)} WHERE true${where} ORDER BY id DESC`,
    values: filters.map(([, value]) => value),
  }
}

const shown = ({ texts = {} }: TableRules) => (row: ApplicationRecord): ApplicationRecord => {
  const names = Object.entries(texts).map(([field, dictionary]) => [`${field}_name`, dictText(dictionary, row[field])])
  return { ...row, ...Object.fromEntries(names) }
}

function find(rules: TableRules, filters: Filter[]) {
  const { sql, values } = select(rules, filters)
  return db.all<ApplicationRecord>(sql, ...values).map(shown(rules))
}

/** Fields beside the table code filter the rows; these have a meaning of their own. */
const plainFilters = (rules: TableRules, sent: Sent) =>
  Object.entries(sent)
    .filter(([field]) => !['code', 'pageNo', 'pageSize', 'searchFields', 'listFields'].includes(field))
    .map(([field, value]) => equals(rules, field, value))

function pageList(caller: Who, sent: Sent) {
  const rules = rulesOf(sent)
  const searched = list(sent.searchFields).map((wish) => searching(rules, fields(wish)))
  const filters = [...readable(rules, caller), ...plainFilters(rules, sent), ...searched]
  const wanted = list(sent.listFields).map((field) => text(field))
  const { sql, values } = select(rules, filters, wanted.length ? wanted : undefined)
  const found = page<ApplicationRecord>(sent, sql, ...values)
  return { ...found, records: found.records.map(shown(rules)) }
}

const listAll = (caller: Who, sent: Sent) => {
  const rules = rulesOf(sent)
  return find(rules, [...readable(rules, caller), ...plainFilters(rules, sent)])
}

function rowBy(caller: Who, sent: Sent, key: string, value: unknown) {
  const rules = rulesOf(sent)
  return find(rules, [...readable(rules, caller), equals(rules, key, value)])[0] ?? null
}

/** Form sheets send the record as `fields`, pages send its fields beside the table code. */
const recordOf = (sent: Sent) => ('fields' in sent ? fields(sent.fields) : sent)

const taken = (from: Sent, allowed: readonly string[]) =>
  Object.fromEntries(allowed.filter((field) => field in from).map((field) => [field, valueOf(from[field], field)]))

function store(write: () => void) {
  try {
    write()
  } catch (error) {
    const { code = '' } = error as { code?: string }
    if (code.startsWith('SQLITE_CONSTRAINT')) refuse('提交的内容不完整，或与已有的记录重复。')
    throw error
  }
}

function add(who: Who, sent: Sent) {
  const rules = rulesOf(sent)
  const caller = signedIn(who)
  const record = recordOf(sent)
  const id = isId(text(record.id)) ? text(record.id) : newId()
  const row = {
    id,
    ...(rules.columns.includes('create_time') && { create_time: now() }),
    ...taken(record, rules.add ?? refuse('这张表不能新增记录。')),
    ...rules.defaults?.(caller),
    ...rules.owner(caller),
  }
  rules.check?.(row, caller)
  store(() => db.insert(rules.table, row))
  return find(rules, [['id = ?', id]])[0]!
}

const ownRow = (rules: TableRules, caller: Who, id: unknown) =>
  find(rules, [...owned(rules, caller), ['id = ?', text(id)]])[0] ?? refuse('这条记录不存在，或不属于您。')

function edit(who: Who, sent: Sent) {
  const rules = rulesOf(sent)
  const caller = signedIn(who)
  const record = recordOf(sent)
  const changes = taken(record, rules.edit ?? refuse('这张表的记录不能修改。'))
  const row = ownRow(rules, caller, record.id)
  rules.check?.({ ...row, ...changes }, caller)
  store(() => db.update(rules.table, row.id, changes))
  return find(rules, [['id = ?', row.id]])[0]!
}

endpoint('POST /application/pageList', { for: 'everybody' }, pageList)
endpoint('GET /application/list', { for: 'everybody' }, listAll)
endpoint('GET /application/queryById', { for: 'everybody' }, (caller, sent) => rowBy(caller, sent, 'id', sent.id))
endpoint('GET /application/queryByKey', { for: 'everybody' }, (caller, sent) =>
  rowBy(caller, sent, text(sent.key), sent.value),
)
endpoint('POST /application/add', { for: 'user' }, add)
endpoint('POST /application/edit', { for: 'user' }, edit)

endpoint('DELETE /application/delete', { for: 'user' }, (caller, sent) => {
  const rules = rulesOf(sent)
  if (!rules.delete) refuse('这张表的记录不能删除。')
  db.run(`DELETE FROM ${name(rules.table)} WHERE id = ?`, ownRow(rules, caller, sent.id).id)
  return null
})

/** A value may be taken by somebody else's row, so the answer tells no more than the ids. */
endpoint('POST /application/isOnly', { for: 'user' }, (_caller, sent) => {
  const rules = rulesOf(sent)
  const { fieldName, value } = fields(list(sent.searchFields)[0])
  const field = needed(fieldName, '请指定要检查的字段。')
  if (!rules.add?.includes(field) && !rules.edit?.includes(field)) refuse('这个字段不能检查。')
  return find(rules, [equals(rules, field, value)]).map(({ id }) => ({ id }))
})

// The partner back end offers the same service under paths of its own.
endpoint('GET /tarvoPartner/public/application/list', { for: 'everybody' }, listAll)
endpoint('POST /tarvoPartner/public/application/add', { for: 'user' }, add)
endpoint('POST /tarvoPartner/public/application/edit', { for: 'user' }, edit)
