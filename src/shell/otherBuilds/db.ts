import { isEmpty } from '@/common/util/empty'
import { openDatabase, type Database, type Row } from '@/platform/database'

type Fields = Record<string, string | number | null | undefined>

const dbName = 'uni'

/** Every field is a text that may not be null; `id` is the primary key. */
const dbTableFields = [
  { name: 'sms', fields: 'id,code,img_url,type,classify,title,content,param,is_have_read,buttons,create_time' },
]

/** Names can't travel as parameters, so only those listed here ever stand in a statement. */
const fieldsOf = (table: string) => dbTableFields.find(({ name }) => name === table)?.fields.split(',') ?? []

const asText = (value: Fields[string]) => (isEmpty(value) ? '' : `${value}`)

let database: Database | undefined

const isOpen = () => database?.isOpen() ?? false

async function openSqlite() {
  database = await openDatabase(dbName, `_doc/${dbName}.db`)
}

async function closeSQL() {
  await database?.close()
}

/** The database is open only while a statement runs, so statements wait for each other. */
let last: Promise<unknown> = Promise.resolve()

function run<Result>(statement: string, work: (open: Database) => Promise<Result>) {
  const result = last.then(async () => {
    try {
      if (!isOpen()) await openSqlite()
      return await work(database!)
    } catch (error) {
      console.error('sqlFail', statement, error)
      return error as Error
    } finally {
      await closeSQL().catch(() => {})
    }
  })
  last = result
  return result
}

/** Both resolve with the error when the statement fails. */
const executeSql = (statement: string, values?: string[]) => run(statement, (open) => open.execute(statement, values))
const selectSql = (statement: string, values?: string[]) => run(statement, (open) => open.select(statement, values))

async function initTable() {
  for (const { name } of dbTableFields) {
    const columns = fieldsOf(name).map((field) => `${field} text not null${field === 'id' ? ' primary key' : ''}`)
    await executeSql(`create table if not exists ${name} (${columns.join(', ')})`)
  }
  return executeSql('create index if not exists index_code_create_time on sms (code, create_time)')
}

async function update(table: string, record: Fields) {
  const names = fieldsOf(table).filter((name) => name !== 'id' && record[name] !== undefined)
  if (isEmpty(record.id) || !names.length) return
  await executeSql(
    `update ${table} set ${names.map((name) => `${name} = ?`).join(', ')} where id = ?`,
    [...names, 'id'].map((name) => asText(record[name])),
  )
}

/** Adds the records; one whose id is there already brings that row up to date. */
async function insert(table: string, records: Fields[]) {
  const names = fieldsOf(table)
  if (!names.length) return
  for (const record of records) {
    await executeSql(
      `insert or ignore into ${table} (${names.join(', ')}) values (${names.map(() => '?').join(', ')})`,
      names.map((name) => asText(record[name])),
    )
    await update(table, record)
  }
}

/** Rows that match every condition. A condition on a field that the table lacks matches none. */
async function select(table: string, conditions: Fields = {}, order?: string, page?: number, size?: number) {
  const fields = fieldsOf(table)
  const names = Object.keys(conditions)
  if (!fields.length || names.some((name) => !fields.includes(name))) return [] as Row[]
  const rows = isEmpty(size, 10)
  const where = names.length ? ` where ${names.map((name) => `${name} = ?`).join(' and ')}` : ''
  const sorted = order && fields.includes(order) ? ` order by ${order}` : ''
  return selectSql(`select * from ${table}${where}${sorted} limit ? offset ?`, [
    ...names.map((name) => asText(conditions[name])),
    `${rows}`,
    `${(isEmpty(page, 1) - 1) * rows}`,
  ])
}

/** Keeps the user's messages on the phone. */
export const $db = {
  dbName,
  dbTableFields,
  initTable,
  insert,
  update,
  async delete(table: string, id: string | number) {
    if (fieldsOf(table).length) await executeSql(`delete from ${table} where id = ?`, [asText(id)])
  },
  queryById: (table: string, id: string | number) => select(table, { id }),
  select,
  executeSql,
  selectSql,
  closeSQL,
  isOpen,
  openSqlite,
}
