import Driver from 'libsql'

/**
 * Finds statements that read a whole table although it grows, or a part that grows with it, such as all bills of one
 * kind: quick with the seeds, and with a million rows everybody waits for them. It looks at each statement that tests
 * make the back end run, so nobody has to add theirs. One that really has to read so much says why, as one does that
 * reads less than it seems to:
 *
 *     DELETE FROM jobs -- reads all: a reset begins anew
 *     SELECT * FROM (SELECT * FROM jobs ORDER BY id LIMIT 9) … -- reads few: the first ones
 */
const excuse = /(--|\/\*) reads (all|few): \w/

/** Columns that tell rows apart: few have the same value, however many there are. All others only sort them roughly. */
const tellsApart =
  /(^|_)(id|userid|uid|key|no|sn|number|phone|code|hash|mark|print|src|order|by|about|openid|distributor)$|_account$|^(receiver|writer|who|title)$/

/** Indexes of what waits for somebody, or for its time. Rows leave them, so they stay short. */
const waiting = /_(due|open|to_\w+)$/

/** Tables that stay short however many people use the app: only the platform's staff write them, or they hold sums. */
export const short = new Set([
  'sqlite_schema',
  'layout',
  'agent_grants',
  'agents',
  'announcements',
  'app_versions',
  'articles',
  'commission_goods',
  'configuration',
  'courses',
  'goods_categories',
  'goods_clips',
  'goods_specs',
  'mall_deals',
  'mall_goods',
  'partner_goods',
  'moments_materials',
  'new_user_goods',
  'points_tasks',
  'promotion_pictures',
  'recommended_goods',
  'sample_goods',
  'sample_merchants',
  'sample_talents',
  'science_articles',
  'shop_brands',
  'shop_goods',
  'shop_totals',
  'single_items',
  'skills',
  'square_videos',
  'task_templates',
  'tracks',
])

const advice = `Each of these statements reads a whole table, or a large part of it, whenever it runs, and the table grows with every user.
- Give the table an index that begins with the columns compared by "=": a new step at the end of its \`schema\`.
- Or compare a column that has an index too. EXPLAIN QUERY PLAN should say SEARCH instead of SCAN.
- Where it says SEARCH by a mere kind or state, a better index is there and isn't taken: write "+kind = …", or "INDEXED BY" its name.
- What needs only some of the rows says so: LIMIT, in the order of the index.
- A table that only staff fill belongs to \`short\` in backend/testing/wholeReads.ts.
- A statement that has to read everything says "-- reads all: " and the reason; one that only seems to, "-- reads few: ".`

/** What has been prepared, with the file that asked for it. */
const statements = new Map<string, string>()
let database: Driver.Database | undefined

/** The file that asks, not the road it takes to the driver; undefined when it is a test's own question. */
function asker() {
  const stack = new Error().stack?.match(/backend\/[^\s():]+\.ts/g) ?? []
  const files = stack.filter((file) => !/(wholeReads|core\/database)\.ts$/.test(file))
  return files[0]?.endsWith('.test.ts')
    ? undefined
    : (files.find((file) => !file.startsWith('backend/core/')) ?? files[0])
}

function note(asked: Driver.Database, sql: string) {
  // What an earlier database was asked may name tables that this one lacks.
  if (asked !== database) statements.clear()
  database = asked
  const file = asker()
  if (file && /^\s*(SELECT|WITH|INSERT|UPDATE|DELETE)/i.test(sql) && !excuse.test(sql)) statements.set(sql, file)
}

const prepare = Driver.prototype.prepare as (this: Driver.Database, sql: string) => Driver.Statement
Driver.prototype.prepare = function (this: Driver.Database, sql: string) {
  note(this, sql)
  return prepare.call(this, sql)
} as typeof Driver.prototype.prepare

const read = <Row>(sql: string) => prepare.call(database!, sql).all([]) as Row[]

/** Whether the rows that a step of a plan looks for are told apart. Its columns stand at its end: "(kind=? AND time>?)". */
const findsFew = (step: string) =>
  !step.endsWith(')') ||
  step.split(/ AND |[()]/).some((term) => term.endsWith('=?') && tellsApart.test(term.slice(0, -2)))

/** The first rows in the order of an index are found without the others. */
const needsFirstOnly = (sql: string, steps: string[]) =>
  /\bLIMIT (\?|\d+)( OFFSET \?)?\s*$/.test(sql) &&
  !/\bOVER \(/.test(sql) &&
  !steps.some((step) => /^USE TEMP B-TREE FOR (ORDER|GROUP) BY/.test(step))

/** The growing tables of which a statement reads too much. A plan names them as the statement does, which may be shorter. */
function readWhole(sql: string, growing: Set<string>, views: string) {
  const steps = read<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`).map(({ detail }) => detail)
  const isShort = needsFirstOnly(sql, steps)
  const named = steps.flatMap((step) => {
    const [, way, name, index = ''] = /^(SCAN|SEARCH) (\w+)(?: USING (?:COVERING )?INDEX (\w+))?/.exec(step) ?? []
    if (!name || waiting.test(index)) return []
    return way === 'SCAN' || step.includes('USING AUTOMATIC') || !(isShort || findsFew(step)) ? name : []
  })
  const tables = named.flatMap((name) => {
    const aliased = `${sql} ${views}`.matchAll(new RegExp(`(\\w+)"?\\s+(?:AS\\s+)?"?${name}\\b`, 'gi'))
    return [name, ...[...aliased].map(([, table]) => table!)].find((table) => growing.has(table)) ?? []
  })
  return [...new Set(tables)]
}

/** What is wrong with the statements since the last call; undefined when nothing is. Ask before the database closes. */
export function wholeReads() {
  const layout = read<{ name: string; type: string; sql: string }>('SELECT name, type, sql FROM sqlite_schema')
  const growing = new Set(
    layout.filter(({ type, name }) => type === 'table' && !short.has(name)).map(({ name }) => name),
  )
  const views = layout.filter(({ type }) => type === 'view').map(({ sql }) => sql)

  const found = [...statements]
    .map(([sql, file]) => ({ sql, file, tables: readWhole(sql, growing, views.join(' ')) }))
    .filter(({ tables }) => tables.length)
    .map(({ sql, file, tables }) => `${file} reads all of ${tables.join(', ')}:\n    ${sql.replace(/\s+/g, ' ')}`)
  statements.clear()
  return found.length ? `${found.join('\n')}\n\n${advice}` : undefined
}
