import type { ApplicationRecord, TableCode, TableRecords } from '../../../contract/forms/tables'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { isId, newId } from '../../core/ids'
import { allOf, checkLengths, fields, list, page, text, whole } from '../../core/read'
import { signInFirst } from '../../core/refuse'
import { needSameVersion } from '../../core/sameVersion'
import {
  belongsTo,
  compares,
  editableBy,
  equals,
  mayChange,
  readableBy,
  rows,
  selection,
  valueOf,
  type Filter,
  type TableRules,
} from '../../core/tableRules'
import { dictText, hasEntry } from '../system/dictionaries'

/** The one service that many pages read and write simple records with. A record is in it once its module says so. */
const tables = new Map<string, TableRules>()
/** The longest that any table takes under each name; what this one takes is checked once the table is known. */
const long: Record<string, number> = {}

/** A column that the code's record doesn't have would be read and written by nobody. Some codes have no record. */
type ColumnOf<Code extends string> = Code extends TableCode
  ? (keyof TableRecords[Code] & string) | 'create_time'
  : string

export function table<Code extends string>(code: Code, rules: TableRules<ColumnOf<Code>>) {
  if (tables.has(code)) throw new Error(`Two records answer the table code "${code}".`)
  tables.set(code, rules)
  for (const [column, most] of Object.entries(rules.long ?? {})) long[column] = Math.max(most, long[column] ?? 0)
}

export const tableCodes = () => [...tables.keys()]

type Who = Caller | undefined
type Sent = Record<string, unknown>

const rulesOf = (sent: Sent) => tables.get(text(sent.code)) ?? refuse('没有这张数据表。')

const readable = (rules: TableRules, caller: Who) => (rules.open ? [] : readableBy(rules, caller ?? signInFirst()))

/** Several entries are stored as one text. */
function entriesText(dictionary: string, value: unknown) {
  const entries = text(value).split(',')
  return entries.every((entry) => hasEntry(dictionary, entry))
    ? entries.map((entry) => dictText(dictionary, entry)).join('、')
    : dictText(dictionary, value)
}

const shown = ({ texts = {} }: TableRules, row: ApplicationRecord): ApplicationRecord => ({
  ...row,
  ...Object.fromEntries(
    Object.entries(texts).map(([column, dictionary]) => [`${column}_name`, entriesText(dictionary, row[column])]),
  ),
})

/** Pages send the filters that a user has left open as well, with nothing in them. */
const isFilled = (value: unknown) => value !== '' && value !== null && value !== undefined

/** Fields beside these filter the rows by their value. */
const ownMeaning = ['code', 'pageNo', 'pageSize', 'searchFields', 'listFields', 'rankBy']
const plainFilters = (rules: TableRules, sent: Sent): Filter[] =>
  Object.keys(sent)
    .filter((field) => !ownMeaning.includes(field) && isFilled(sent[field]))
    .map((field) => equals(rules, field, sent[field]))

const mostFilters = 20

endpoint('POST /application/pageList', { for: 'everybody' }, (caller, sent) => {
  const rules = rulesOf(sent)
  const wishes = list(sent.searchFields).map(fields)
  if (wishes.length > mostFilters) refuse(`一次最多使用${mostFilters}个筛选条件。`)
  const searched = wishes.filter(({ value }) => isFilled(value)).map((wish) => compares(rules, wish))
  const filters = [...readable(rules, caller), ...plainFilters(rules, sent), ...searched]
  const { sql, values } = selection(rules, filters, list(sent.listFields).map(String), sent.rankBy)
  const found = page<ApplicationRecord>(rules.inFull ? allOf(sent) : sent, sql, ...values)
  return { ...found, records: found.records.map((row) => shown(rules, rules.read?.(row) ?? row)) }
})

function all(caller: Who, sent: Sent) {
  const rules = rulesOf(sent)
  return rows(rules, [...readable(rules, caller), ...plainFilters(rules, sent)]).map((row) => shown(rules, row))
}

function one(caller: Who, sent: Sent, key: string, value: unknown) {
  const rules = rulesOf(sent)
  const [row] = rows(rules, [...readable(rules, caller), equals(rules, key, value)])
  return row ? shown(rules, row) : null
}

endpoint('GET /application/list', { for: 'everybody' }, all)
endpoint('GET /application/queryById', { for: 'everybody' }, (caller, sent) => one(caller, sent, 'id', text(sent.id)))
endpoint('GET /application/queryByKey', { for: 'everybody' }, (caller, sent) =>
  one(caller, sent, text(sent.key), sent.value),
)

/** Form sheets send the record as `fields`, pages send its fields beside the table code. */
const recordOf = (sent: Sent) => ('fields' in sent ? fields(sent.fields) : sent)

/** Only what may be written is taken; sheets send whole records back, with much that isn't theirs to change. */
function taken(rules: TableRules, record: Sent, allowed: readonly string[]) {
  const columns = allowed.filter((column) => column in record)
  const values = Object.fromEntries(columns.map((column) => [column, valueOf(record[column], column)]))
  checkLengths(values, rules.long)
  return values
}

function store(write: () => unknown) {
  try {
    write()
  } catch (error) {
    if (`${(error as { code?: string }).code}`.startsWith('SQLITE_CONSTRAINT'))
      refuse('提交的内容不完整，或与已有的记录重复。')
    throw error
  }
}

const rowAmong = (rules: TableRules, whose: Filter[], id: unknown) =>
  rows(rules, [...whose, ['id = ?', text(id)]])[0] ?? refuse('没有找到这条记录，请返回后重试。')

/** The row as it lies there now, once everybody who has to know of it does. */
function told(rules: TableRules, caller: Caller, id: string, sent: Sent, whose = readableBy(rules, caller)) {
  rules.stored?.(rowAmong(rules, whose, id), caller, sent)
  return shown(rules, rowAmong(rules, whose, id))
}

function add(caller: Caller, sent: Sent) {
  const rules = rulesOf(sent)
  mayChange(rules, caller)
  const record = recordOf(sent)
  const row = {
    ...taken(rules, record, rules.add ?? refuse('这张表不能新增记录。')),
    ...(rules.columns.includes('create_time') && { create_time: now() }),
    ...rules.defaults?.(caller),
    // What staff keep belongs to the user they name.
    ...(!rules.keptBy && rules.owner(caller)),
    id: isId(text(record.id)) ? text(record.id) : newId(),
  }
  const checked = rules.check?.(row, caller)
  store(() => db.insert(rules.table, { ...row, ...checked }))
  return told(rules, caller, row.id, sent)
}

/**
 * The next `version` of a row that has one. Sheets name the one that they have read beside the record: what stands in it
 * they may have read long ago.
 */
function risen(row: ApplicationRecord, changes: Record<string, Value>, sent: Sent) {
  if (!('version' in row)) return
  const version = whole(row.version)
  needSameVersion({ version }, sent)
  return Object.entries(changes).some(([column, value]) => row[column] !== value) && { version: version + 1 }
}

function edit(caller: Caller, sent: Sent) {
  const rules = rulesOf(sent)
  mayChange(rules, caller)
  const record = recordOf(sent)
  const changes = taken(rules, record, rules.edit ?? refuse('这张表的记录不能修改。'))
  const whose = editableBy(rules, caller)
  const row = rowAmong(rules, whose, record.id)
  if (!Object.keys(changes).length) return shown(rules, row)
  const checked = rules.check?.({ ...row, ...changes }, caller)
  store(() => db.update(rules.table, row.id, { ...changes, ...checked, ...risen(row, changes, sent) }))
  return told(rules, caller, row.id, sent, whose)
}

endpoint('POST /application/add', { for: 'user', long }, add)
const prepare = async (caller: Caller, sent: Sent) => rulesOf(sent).prepare?.(recordOf(sent), caller)
endpoint('POST /application/edit', { for: 'user', long, prepare }, edit)

endpoint('DELETE /application/delete', { for: 'user' }, (caller, sent) => {
  const rules = rulesOf(sent)
  mayChange(rules, caller)
  if (!rules.delete) refuse('这张表的记录不能删除。')
  const row = rowAmong(rules, belongsTo(rules, caller), sent.id)
  db.remove(rules.table, row.id)
  rules.removed?.(row)
  return null
})

/** The value may be taken by somebody else's row, so the answer tells no more than ids. */
endpoint('POST /application/isOnly', { for: 'user' }, (_caller, sent) => {
  const rules = rulesOf(sent)
  const { fieldName, value } = fields(list(sent.searchFields)[0])
  const field = rules.unique?.find((column) => column === fieldName)
  return rows(rules, [equals(rules, field ?? refuse('这个字段不能检查。'), value)]).map(({ id }) => ({ id }))
})

// The partner back end offers the same service under paths of its own.
endpoint('GET /tarvoPartner/public/application/list', { for: 'everybody' }, all)
endpoint('POST /tarvoPartner/public/application/add', { for: 'user', long }, add)
endpoint('POST /tarvoPartner/public/application/edit', { for: 'user', long, prepare }, edit)
