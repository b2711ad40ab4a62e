import { createHash } from 'node:crypto'
import { renameSync } from 'node:fs'
import { connect, db, disconnect, isConnected, name } from './database'
import { forgetAll } from './memory'
import { fingerprint, unseal } from './secrets'
import { StartProblem } from './startProblem'

/** The file holds tables that this version doesn't know, or knows otherwise. */
class OtherTables extends StartProblem {}

const applicationId = 0x54617276
/** What SQL can't say is done by a function, under a name that never changes. */
type Step = string | { name: string; run: () => void }
const layouts = new Map<string, Step[]>()
const textOf = (step: Step) => (typeof step === 'string' ? step : step.name)

/**
 * Lays out tables. Whatever changes them later is a list of its own, which begins with the moment at which it was
 * written:
 *
 *     schema('2027-03-08 16:05 users', ['ALTER TABLE users RENAME COLUMN realname TO real_name'])
 *
 * Such lists run after all undated ones and by date, so that old and new files are laid out in the same order. A step
 * that has been in use is never edited, since existing files don't run it again, and holds no living code: `marks.txt`
 * beside this file has the mark of each, and a test tells what to do about a new one.
 */
export function schema(record: string, steps: Step[]) {
  if (layouts.has(record)) throw new Error(`Two records lay out the tables of "${record}".`)
  layouts.set(record, steps)
}

export const isDated = (record: string) => /^\d{4}-\d\d-\d\d \d\d:\d\d /.test(record)

function inOrder() {
  const all = [...layouts]
  const dated = all.filter(([record]) => isDated(record)).sort(([one], [other]) => (one < other ? -1 : 1))
  return [...all.filter(([record]) => !isDated(record)), ...dated]
}

/**
 * Files are known by the text of their steps. What only makes one quicker may be added to it between these marks:
 *
 *     WHERE other.task_id = bills.task_id /*quicker* / AND other.task_id <> '' /** /
 */
const additions = /\s*\/\*quicker\*\/.*?\/\*\*\//gs

const digest = (steps: Step[]) =>
  createHash('sha256')
    .update(steps.map(textOf).join(';').replace(additions, '').replace(/\s+/g, ' '))
    .digest('hex')
    .slice(0, 16)

/** What each step is known by. */
export const marks = () => new Map(inOrder().map(([record, steps]) => [record, steps.map((step) => digest([step]))]))

interface Version {
  record: string
  steps: number
  digest: string
}

const number = (pragma: string) => Number(Object.values(db.one(`PRAGMA ${pragma}`) ?? {})[0])

/** Reads only: a file that can't be used is left exactly as it was found. */
function inspect(path: string): Version[] {
  const problem = db.one<{ quick_check: string }>('PRAGMA quick_check(1)')?.quick_check
  if (problem !== 'ok') throw new StartProblem(`The database ${path} is damaged (${problem}). It was left as it is.`)
  const known = db.all<{ name: string }>("SELECT name FROM sqlite_schema WHERE type = 'table'")
  if (!known.length) return []
  if (number('application_id') !== applicationId) {
    throw new StartProblem(`${path} is the database of another program. It was left as it is.`)
  }
  const versions = db.all<Version>('SELECT * FROM layout')
  for (const { record, steps, digest: was } of versions) {
    const ours = layouts.get(record)
    if (!ours || ours.length < steps) {
      throw new OtherTables(
        `The database ${path} was written by a newer version of this program. It was left as it is.`,
      )
    }
    if (digest(ours.slice(0, steps)) !== was) {
      throw new OtherTables(
        `The tables of "${record}" in ${path} were laid out by an unfinished version of this program. ` +
          'Move the file away to start afresh.',
      )
    }
  }
  return versions
}

const sealed: { table: string; column: string }[] = []
/** Where something sealed lies: files that don't name their key yet are held against it. */
export const sealedIn = (table: string, column: string) => void sealed.push({ table, column })

/** Tells the key with which the file's secrets are sealed, and doesn't give it away. */
const keyMark = () => fingerprint('the key of this file')

/** With another key, whatever is sealed would be read as nothing, and be lost with the next change of its record. */
function needItsKey(path: string) {
  const has = (table: string) => !!db.one("SELECT 1 FROM sqlite_schema WHERE type = 'table' AND name = ?", table)
  const opens = ({ table, column }: (typeof sealed)[number]) => {
    const found =
      has(table) && db.one(`SELECT ${name(column)} AS text FROM ${name(table)} WHERE ${name(column)} > '' LIMIT 1`)
    return !found || unseal(found.text) !== ''
  }
  const isKnown = has('sealing') ? !!db.one('SELECT 1 FROM sealing WHERE key = ?', keyMark()) : sealed.every(opens)
  if (!isKnown) {
    throw new StartProblem(
      `The secrets in ${path} are sealed with another SECRETS_KEY. Start with the one that was set before. It was left as it is.`,
    )
  }
}

function migrate(versions: Version[]) {
  db.layOut('CREATE TABLE IF NOT EXISTS sealing (key TEXT PRIMARY KEY) STRICT')
  db.run('INSERT OR IGNORE INTO sealing VALUES (?)', keyMark())
  if (!versions.length) {
    db.layOut(`PRAGMA application_id = ${applicationId}`)
    db.layOut('CREATE TABLE layout (record TEXT PRIMARY KEY, steps INTEGER, digest TEXT) STRICT')
  }
  const done = new Map(versions.map(({ record, steps }) => [record, steps]))
  const open = inOrder().filter(([record, steps]) => done.get(record) !== steps.length)
  for (const [at, [record, steps]] of open.entries()) {
    // A large file takes minutes, and whoever waits for it must not think that nothing happens.
    if (versions.length) console.log(`Bringing the data up to date: ${record}, ${at + 1} of ${open.length}`)
    const from = done.get(record) ?? 0
    for (const step of steps.slice(from)) {
      if (typeof step === 'string') db.layOut(step)
      else step.run()
    }
    db.run('INSERT OR REPLACE INTO layout VALUES (?, ?, ?)', record, steps.length, digest(steps))
  }
}

/**
 * Opens the file, brings its tables up to date and fills it when it is new: all of that, or nothing. While the
 * tables are still being worked on, `putAside` begins afresh where the file has other ones.
 */
export function openDatabase(path: string, fill: () => void, putAside = false) {
  forgetAll()
  try {
    connect(path)
    const versions = inspect(path)
    if (versions.length) needItsKey(path)
    db.layOut('PRAGMA journal_mode = WAL; PRAGMA busy_timeout = 5000; PRAGMA foreign_keys = ON')
    db.transaction(() => {
      migrate(versions)
      if (!versions.length) fill()
    })
  } catch (error) {
    disconnect()
    if (putAside && error instanceof OtherTables) {
      console.log(`The tables have changed, so the data begins afresh. The old data is in ${path}.old`)
      renameSync(path, `${path}.old`)
      return openDatabase(path, fill)
    }
    if (error instanceof StartProblem) throw error
    const { code = '', message } = error as { code?: string; message: string }
    if (['SQLITE_NOTADB', 'SQLITE_CORRUPT'].includes(code)) {
      throw new StartProblem(`The database ${path} is damaged (${message}). It was left as it is.`)
    }
    if (/ConnectionFailed|SQLITE_(READONLY|CANTOPEN|PERM|FULL|IOERR|BUSY)/.test(`${message}${code}`)) {
      throw new StartProblem(`The database ${path} can't be opened for writing (${message}).`)
    }
    throw error
  }
}

/** Leaves everything in the one file: what the log beside it still held as well. */
export function closeDatabase() {
  try {
    if (isConnected()) db.layOut('PRAGMA wal_checkpoint(TRUNCATE)')
  } catch (error) {
    console.error('The last changes stay in the log beside the database until the next start:', error)
  }
  disconnect()
}

/** Empties every table and fills them again. */
export function refill(fill: () => void) {
  forgetAll()
  db.transaction(() => {
    db.layOut('PRAGMA defer_foreign_keys = ON')
    db.all<{ name: string }>("SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'")
      .filter((table) => !['layout', 'sealing'].includes(table.name))
      .forEach((table) => db.run(`DELETE FROM ${name(table.name)} -- reads all: to empty it`))
    fill()
  })
}
