import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { roles } from '../contract/people/roles'
import { callerOf, openSession } from './core/caller'
import { db, name, type Row } from './core/database'
import { endpoint, endpointNames, respond } from './core/endpoint'
import { letTimePass } from './core/ledger'
import { letTimeAct } from './core/passing'
import { text } from './core/read'
import { unseal } from './core/secrets'
import { createUser, grantRole } from './records/people/users'
import { tableCodes } from './records/forms/tables'
import { newIntention, people, startBackend } from './testing'

// Whoever walks everywhere asks more than any user.
vi.mock('./core/rates', async (original) => ({ ...(await original<object>()), isTooOften: () => false }))

// No two requests are one here, and keeping thousands of answers takes long.
vi.mock('./core/intentions', async (original) => ({
  ...(await original<object>()),
  once: (_caller: unknown, _name: string, _sent: object, act: () => object) => act(),
}))

// How quick the statements are is for the tests of their own subjects.
vi.mock('./testing/wholeReads', () => ({ wholeReads: () => undefined }))

/**
 * Asks every endpoint there is for records of all kinds that belong to others, as a guest and as a stranger who
 * publishes tasks as well. A new endpoint, and a new table, is in it by itself.
 */
let backend: Awaited<ReturnType<typeof startBackend>>
let stranger: { id: string; staffId: string; phone: string }
beforeAll(async () => {
  backend = await startBackend()
  // Others may know somebody by a name that is on no papers; only in the seeds both are the same.
  db.run("UPDATE staff SET real_name = '真实姓名' || id")
  db.run("UPDATE merchants SET name = '证件姓名' || id")
  const id = createUser({ phone: '13900000000', realname: '路人' })
  grantRole(id, roles.merchant)
  stranger = callerOf(openSession(id))!
  db.insert('merchants', { id, create_time: '2026-01-01 00:00:00', entry_type: 0, state: 2, name: '路人' })
})
afterAll(() => backend.stop())

const tables = () =>
  db
    .all<{ name: string }>(
      "SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%' AND name <> 'layout'",
    )
    .map((table) => ({
      table: table.name,
      columns: db.all<{ name: string }>(`PRAGMA table_info(${name(table.name)})`).map((column) => column.name),
    }))

const isTheirs = (row: Row) => [stranger.id, stranger.staffId].some((id) => Object.values(row).includes(id))

/** Notes each row that is changed or removed, as it was. */
function watchChanges() {
  db.layOut('CREATE TEMP TABLE changed (place TEXT, old TEXT)')
  for (const { table, columns } of tables()) {
    const old = columns.map((column) => `'${column}', OLD.${name(column)}`).join(', ')
    const differs = columns.map((column) => `OLD.${name(column)} IS NOT NEW.${name(column)}`).join(' OR ')
    const note = `BEGIN INSERT INTO changed VALUES ('${table}', json_object(${old})); END`
    db.layOut(`CREATE TEMP TRIGGER changes_${table} AFTER UPDATE ON main.${name(table)} WHEN ${differs} ${note}`)
    db.layOut(`CREATE TEMP TRIGGER removes_${table} AFTER DELETE ON main.${name(table)} ${note}`)
  }
}

function changesOfOthers() {
  const changed = db.all<{ place: string; old: string }>('SELECT * FROM changed')
  if (changed.length) db.run('DELETE FROM changed')
  return changed.filter(({ old }) => !isTheirs(JSON.parse(old) as Row)).map(({ place }) => place)
}

/** Records that others may come upon. Those of any other table are their owners' alone. */
const open = new Set([
  'announcements',
  'app_versions',
  'commission_goods',
  'configuration',
  'courses',
  'divisions',
  'customer_tags',
  'evaluation_replies',
  'evaluations',
  'expert_profiles',
  'goods_materials',
  'goods_notes',
  'goods_specs',
  'goods_suites',
  'mall_deals',
  'mall_goods',
  'material_products',
  'medals',
  'merchants',
  'moments_materials',
  'new_user_goods',
  'points_tasks',
  'recommended_goods',
  'sample_goods',
  'science_articles',
  'shop_goods',
  'single_items',
  'skills',
  'square_videos',
  'staff',
  'tasks',
  'tracks',
  'users',
])

/** What nobody else may read, wherever it is stored: the table and the column. */
const isPrivate =
  /phone|mobile(?!_phone_code)|card_number|identity_number|\.id_number|openid|alipay|password|secret|_hash$|wechat_number|payee|holder|real_name|merchants\.name|details_address|receiving_address|company_address|linkman/

/** Each text that only its owner may read, with the place where it lies. */
function privateTexts() {
  const found = new Map<string, string>()
  const shared = new Set<unknown>()
  for (const { table } of tables()) {
    for (const row of db.all(`SELECT * FROM ${name(table)}`)) {
      if (open.has(table)) Object.values(row).forEach((value) => shared.add(value))
      if (isTheirs(row)) continue
      for (const [column, value] of Object.entries(row)) {
        if (typeof value !== 'string' || value.length < 6) continue
        if (isPrivate.test(`${table}.${column}`))
          [value, unseal(value)].forEach((text) => text && found.set(text, `${table}.${column}`))
        else if (column === 'id' && !open.has(table) && !found.has(value)) found.set(value, `${table}.id`)
      }
    }
  }
  found.forEach((place, text) => place.endsWith('.id') && shared.has(text) && found.delete(text))
  return found
}

function* leaves(value: unknown): Generator<string> {
  if (typeof value === 'object' && value) for (const inner of Object.values(value)) yield* leaves(inner)
  else yield `${value as string}`
}

const snake = (field: string) => field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)
const guesses: [RegExp, unknown][] = [
  [/money|amount|price|salary/i, '10'],
  [/phone|mobile/i, people.merchant.phone],
  [/content|reason|remark|explain|describe|message/i, '一句话'],
  [/type|state|status|page|size|num|stars/i, 1],
  [/s$|list$/i, undefined],
]

/** Whatever an endpoint reads, it finds something of this record there; `told` notes what. */
const sentFrom = (row: Row, fixed: Row, told: Set<unknown>) =>
  new Proxy(fixed, {
    has: (_, field) => typeof field === 'string' && field !== 'fields',
    get(_, field) {
      if (typeof field !== 'string' || field === 'fields' || field === 'toJSON') return undefined
      const guess = guesses.find(([names]) => names.test(field))
      const value = fixed[field] ?? row[field] ?? row[snake(field)] ?? (guess ? (guess[1] ?? [row.id]) : row.id)
      told.add(value)
      return value
    },
  })

/** The latest records of each table. */
const samplesOf = ({ table }: { table: string }) =>
  db
    .all(`SELECT * FROM ${name(table)}`)
    .filter((row) => row.id && !isTheirs(row))
    .slice(-3)

/** The statements of the request under way. */
const asked = new Set<string>()
function watchStatements() {
  const { all, one, run } = db
  db.all = (sql, ...values) => (asked.add(sql), all(sql, ...values))
  db.one = (sql, ...values) => (asked.add(sql), one(sql, ...values))
  db.run = (sql, ...values) => (asked.add(sql), run(sql, ...values))
}
/** What every request asks, whatever it wants: who is calling, and what has happened meanwhile. */
const usual = new Set<string>()

const tablesIn = (sql: string) =>
  [...sql.matchAll(/\b(?:FROM|JOIN|INTO|UPDATE)\s+"?(\w+)/gi)].map(([, table]) => table!)
const touched = () => [...asked].filter((sql) => !usual.has(sql)).flatMap(tablesIn)

/** On the walk, the stranger's own profile is filled with whatever was sent to it. */
const isOwnText = (leaf: string) =>
  Object.values(db.one('SELECT * FROM staff WHERE id = ?', stranger.staffId) ?? {}).includes(leaf)

/** Two endpoints whose author forgot everything: what the walk must find. */
endpoint('POST /test/careless/change' as 'POST /sms/read', { for: 'user' }, (_caller, sent) => {
  db.update('bank_cards', text(sent.id), { branch_information: '别处' })
  return null
})
endpoint(
  'POST /test/careless/read' as 'POST /sms/read',
  { for: 'everybody' },
  (_caller, sent) => db.one('SELECT bind_mobile_number FROM bank_cards WHERE id = ?', text(sent.id)) as never,
)
const careless = [
  'a guest reads bank_cards.bind_mobile_number by POST /test/careless/read',
  'a stranger changes bank_cards by POST /test/careless/change',
  'a stranger reads bank_cards.bind_mobile_number by POST /test/careless/read',
]

test('nobody changes what belongs to others, or reads what is private', async () => {
  db.transaction(letTimePass)
  letTimeAct()
  watchChanges()
  const secrets = privateTexts()
  const samples = new Map(tables().map((place) => [place.table, samplesOf(place)]))
  const found = new Set<string>()

  async function ask(path: string, caller: typeof stranger | undefined, row: Row, code?: string) {
    const who = caller ? 'a stranger' : 'a guest'
    const told = new Set<unknown>()
    const { status, body } = await respond(path, {
      phone: 'a strange phone',
      address: '',
      caller: () => caller && { ...caller, roles: [roles.merchant] },
      read: () => Promise.resolve(sentFrom(row, { intention_key: newIntention(), ...(code && { code }) }, told)),
    })
    for (const place of changesOfOthers()) found.add(`${who} changes ${place} by ${path}`)
    for (const leaf of leaves(body)) {
      if (secrets.has(leaf) && !told.has(leaf) && !isOwnText(leaf))
        found.add(`${who} reads ${secrets.get(leaf)} by ${path}`)
    }
    return status
  }

  /** Only rows of tables that the endpoint looks into can lead it anywhere; each of them may lead to others. */
  async function walk(path: string, caller: typeof stranger | undefined, code?: string) {
    const waiting = ['users']
    for (const table of waiting) {
      for (const row of samples.get(table) ?? []) {
        asked.clear()
        if ((await ask(path, caller, row, code)) === 401) return
        waiting.push(...touched().filter((other) => !waiting.includes(other)))
      }
    }
  }

  watchStatements()
  await ask('GET /merchantMembers/getPrivilege', stranger, {})
  asked.forEach((sql) => usual.add(sql))
  for (const path of endpointNames().answered) {
    for (const caller of [undefined, stranger]) {
      for (const code of path.includes('/application/') ? tableCodes() : [undefined]) await walk(path, caller, code)
    }
  }
  expect([...found].sort()).toEqual(careless)
}, 60_000)
