/*
 * Checks how the back end starts, stops, resets and refuses, on real database files. Most tests
 * start it inside this process with startBackend; those about exit codes, signals and printed
 * lines run backend/main.ts as a program of its own. The first hook leaves a good database behind,
 * and later tests copy it before they spoil or change it. The db connection is shared by the whole
 * process, so each direct look into a file connects and closes again before something else opens
 * one.
 */
import { execFile, fork } from 'node:child_process'
import { appendFileSync, copyFileSync, mkdtempSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { callerOf } from './core/caller'
import { now, today } from './core/clock'
import { connect, db } from './core/database'
import { closeDatabase } from './core/schema'
import { isPassword } from './core/passwords'
import { takeTroubles } from './core/troubles'
import { happened } from './seeds/story'
import { people, startBackend } from './testing'

const { talent } = people
/**
 * Holds the good database and most of the copies made from it, so removing this one folder at the
 * end clears them as well.
 */
const folder = mkdtempSync(join(tmpdir(), 'tarvo-start-'))
const sound = join(folder, 'tarvo.db')
afterAll(() => rmSync(folder, { recursive: true }))

/**
 * Gives back a function that opens a file, runs the SQL and closes. Closing matters: the tests
 * read the file's bytes or start a back end on it right afterwards.
 */
const change = (sql: string) => (file: string) => {
  connect(file)
  db.layOut(sql)
  closeDatabase()
}

// The second start on the same folder has to keep the changed hobby, give out another token and
// count as many users as before, so the seeds weren't told twice. Stopping it leaves the file that
// the other tests copy.
beforeAll(async () => {
  const backend = await startBackend(folder)
  const token = backend.tokenOf(talent)
  await backend.call(talent, 'POST /application/edit', { code: 'STAFF', id: talent.staffId, hobby: '钓鱼' })
  const users = () => db.one('SELECT count(*) AS users FROM users')
  const seeded = users()
  await backend.stop()

  const again = await startBackend(folder)
  expect((await again.call(talent, 'GET /user/getStaff')).result.hobby).toBe('钓鱼')
  expect(again.tokenOf(talent)).not.toBe(token)
  expect(users()).toEqual(seeded)
  await again.stop()
})

test('a clock that was moved goes on from there after a restart, until it is set right', async () => {
  const place = mkdtempSync(join(tmpdir(), 'tarvo-clock-'))
  const years: string[] = []
  // The year is noted before the clock is moved, so each entry shows what the previous round left
  // behind: the present, then the later year, then the present again after the reset.
  for (const move of [{ now: '2031-06-01 08:00:00' }, { reset: true }, {}]) {
    const backend = await startBackend(place)
    years.push(now().slice(0, 4))
    await backend.operate('POST clock', move)
    // Nobody's code lies ahead of them.
    const asked = { mobile: talent.phone, smsmode: 2 }
    // In the second round the clock is back in the present while the first round's code was made
    // years ahead. Waiting for that code to grow old would refuse this request.
    expect((await backend.call(undefined, 'GET /sys/sms', asked)).success).toBe(true)
    await backend.stop()
  }
  rmSync(place, { recursive: true })
  expect(years).toEqual([today().slice(0, 4), '2031', today().slice(0, 4)])
})

/**
 * Read by the event that the next test adds, so that test can make the telling of the seeds fail
 * and then succeed.
 */
let isWell = true
test('a reset begins with the seeds again, and with nobody signed in', async () => {
  const backend = await startBackend()
  const token = backend.tokenOf(talent)
  await backend.call(talent, 'POST /application/edit', { code: 'STAFF', id: talent.staffId, hobby: '钓鱼' })
  await backend.operate('POST clock', { now: '2027-06-01 08:00:00' })
  const askForCode = () => backend.call(undefined, 'GET /sys/sms', { mobile: talent.phone, smsmode: '2' })
  // A second code straight after the first is refused. That it works again after the reset shows
  // that the first code is gone.
  expect([(await askForCode()).success, (await askForCode()).success]).toEqual([true, false])
  // In production the reset has to refuse even with the operator's commands switched on, and the
  // changed hobby proves that nothing was deleted.
  vi.stubEnv('NODE_ENV', 'production')
  vi.stubEnv('OPERATOR', 'on')
  expect(await backend.operate('POST reset')).toEqual({ error: expect.stringContaining('delete its DATA_DIR') })
  vi.unstubAllEnvs()
  expect(db.one('SELECT hobby FROM staff WHERE id = ?', talent.staffId)).toEqual({ hobby: '钓鱼' })
  // A story that can't be told to its end must not be told twice the next time.
  happened('1d', () => expect(isWell).toBe(true))
  // The added event now throws during the replay. tellStories still drops what the stories had
  // added to the list, so the next reset doesn't replay it twice. The event itself was there
  // before the telling and stays, so the flag must be true again by then.
  isWell = false
  expect(await backend.operate('POST reset').catch(() => 'failed')).toBe('failed')
  expect(takeTroubles()).toHaveLength(1)
  isWell = true
  expect(await backend.operate('POST reset')).toEqual({ done: true })

  expect((await askForCode()).success).toBe(true)
  expect(callerOf(token)).toBeUndefined()
  // The hobby is empty as in the seeds, and the record is made at the usual start of the tests and
  // not at the moved clock.
  expect(db.one('SELECT hobby, create_time FROM staff WHERE id = ?', talent.staffId)).toEqual({
    hobby: null,
    create_time: expect.stringMatching(/^2026-11-13 08:00:/),
  })
  await backend.stop()
})

// Each row names a condition, a part of the expected message and the way to bring it about.
// Writing over the middle leaves the first 8192 bytes alone, so the file still begins like an
// SQLite database and the damage lies further in.
test.each([
  ['is no database', 'damaged', (file: string) => writeFileSync(file, 'a letter to my aunt '.repeat(500))],
  ['is cut off', 'damaged', (file: string) => truncateSync(file, 40_000)],
  [
    'is written over in the middle',
    'damaged',
    (file: string) => writeFileSync(file, readFileSync(sound).fill(7, 8192, 40_000)),
  ],
  ['has a record this version lacks', 'newer version', change("INSERT INTO layout VALUES ('rockets', 1, '')")],
  [
    'has more steps than this version knows',
    'newer version',
    change("UPDATE layout SET steps = 99 WHERE record = 'users'"),
  ],
  ['was laid out otherwise', 'unfinished version', change("UPDATE layout SET digest = 'x' WHERE record = 'users'")],
  ['belongs to another program', 'another program', change('PRAGMA application_id = 5')],
  ['is sealed with another key', 'another SECRETS_KEY', change("UPDATE sealing SET key = 'x'")],
  [
    'was sealed with another key before that was noted',
    'another SECRETS_KEY',
    change("DROP TABLE sealing; UPDATE customers SET phone = 'x'"),
  ],
])('a database that %s is left as it is', async (_what, problem, spoil) => {
  const place = mkdtempSync(join(folder, 'spoilt-'))
  const file = join(place, 'tarvo.db')
  copyFileSync(sound, file)
  spoil(file)
  // Read after the spoiling, so the comparison shows that the refused start itself wrote nothing
  // to the file.
  const before = readFileSync(file)
  await expect(startBackend(place)).rejects.toThrow(problem)
  expect(readFileSync(file).equals(before)).toBe(true)
})

test('while tables are worked on, other ones are put aside and the data begins afresh', async () => {
  const place = mkdtempSync(join(folder, 'changed-'))
  const file = join(place, 'tarvo.db')
  copyFileSync(sound, file)
  // The same change that the table above expects to be refused; only TABLES_MAY_CHANGE makes the
  // difference.
  change("UPDATE layout SET digest = 'x' WHERE record = 'users'")(file)
  vi.stubEnv('TABLES_MAY_CHANGE', 'yes')
  const backend = await startBackend(place)
  vi.unstubAllEnvs()
  expect((await backend.call(talent, 'GET /user/getStaff')).result.hobby).toBeNull()
  await backend.stop()
  // Fails unless the file put aside is still a database with its staff table, so this line is a
  // check as well.
  change("UPDATE staff SET hobby = 'old'")(`${file}.old`)
})

/** Starts the program as a person does; answers what it printed and how it ended. */
const start = (env: Record<string, string>) =>
  new Promise<{ code: unknown; lines: string }>((resolve) => {
    const options = { env: { ...process.env, ...env }, timeout: 60_000 }
    // The promise resolves even when the program fails. After a good end there is no error, so
    // code is undefined and not 0. Both output streams are joined, so a stray line on either would
    // show.
    execFile(process.execPath, ['--import', 'tsx', 'backend/main.ts'], options, (error, out, lines) =>
      resolve({ code: error?.code, lines: out + lines }),
    )
  })

test('whoever starts it where it can’t run reads one line', async () => {
  // Port 0 lets the system choose a free one, which this server then keeps occupied for the first
  // program.
  const other = createServer().listen(0)
  const taken = `${(other.address() as { port: number }).port}`
  // Makes an empty file where the second program is told to find its folder.
  appendFileSync(join(folder, 'plain-file'), '')
  const [port, place, number] = await Promise.all([
    start({ PORT: taken, DATA_DIR: folder }),
    start({ PORT: '0', DATA_DIR: join(folder, 'plain-file') }),
    start({ PORT: 'eighty', DATA_DIR: folder }),
  ])
  other.close()
  const backend = await startBackend(folder)
  // Started while this process works on the folder, so the message has to name this process as the
  // one that holds it.
  const [second, beside] = [await start({ PORT: '0', DATA_DIR: folder }), `process ${process.pid}, port`]
  await backend.stop()
  // The dot doesn't match a line break, so the pattern allows one line and no stack trace behind
  // it.
  expect(second).toEqual({ code: 1, lines: expect.stringMatching(`^Another back end works on .*${beside}.*\n$`) })
  expect(port).toEqual({ code: 1, lines: `Port ${taken} is in use. Choose another one with PORT.\n` })
  expect(place).toEqual({ code: 1, lines: expect.stringMatching(/^The folder .*plain-file can't be written to .*\n$/) })
  expect(number).toEqual({ code: 1, lines: expect.stringMatching(/^PORT must be a number.*\n$/) })
}, 70_000)

/** The program once it answers. */
async function launch(env: Record<string, string>) {
  // silent pipes the output to this process; without it program.stdout would be null.
  const options = { execArgv: ['--import', 'tsx'], env: { ...process.env, PORT: '0', ...env }, silent: true }
  const program = fork('backend/main.ts', options)
  let lines = ''
  program.stdout!.on('data', (part) => (lines += part))
  // Waits for the message that the program sends its parent once it is up, so no test has to guess
  // how long a start takes.
  await new Promise((up) => program.once('message', up))
  // Gives the signal's name if a signal killed the program and its exit code otherwise. A 0
  // therefore means that it ended by itself.
  const ended = new Promise((resolve) => program.once('exit', (code, signal) => resolve(signal ?? code)))
  return { program, ended, lines: () => lines }
}

test('it announces new data, and a second signal doesn’t cut short how it puts everything into the one file', async () => {
  const place = mkdtempSync(join(folder, 'signals-'))
  // The samples have to begin where the commands are off, too.
  const { program, ended, lines } = await launch({ OPERATOR: 'off', DATA_DIR: place })
  connect(join(place, 'tarvo.db'))
  // Whoever reads what was written last keeps the program waiting at its end.
  db.layOut("UPDATE staff SET hobby = '钓鱼'; BEGIN; SELECT * FROM staff")
  // The open transaction holds the program at its end for about a second, so the second signal
  // arrives while it is still closing.
  for (let time = 0; time < 2; time++) {
    program.kill('SIGTERM')
    await new Promise((resolve) => setTimeout(resolve, 500))
  }
  // Lets go of the database, so the program can finish its work and exit.
  db.layOut('COMMIT')
  closeDatabase()
  expect(await ended).toBe(0)
  expect(lines()).toContain(`A new database was begun in ${place}.\n`)
}, 70_000)

test('where others can come, no sample account opens by what the README names, and the program ends with its parent', async () => {
  const place = mkdtempSync(join(folder, 'served-'))
  copyFileSync(sound, join(place, 'tarvo.db'))
  // Stands for somebody who signed in earlier. The session has to be gone after the first launch.
  change(`INSERT INTO sessions (token_hash, user_id, create_time) VALUES ('came in by it', '${talent.id}', '')`)(
    join(place, 'tarvo.db'),
  )
  const opensBy: Record<string, string[]> = {}
  // The three rounds use the same folder, so each start has to replace the passwords that the one
  // before left there.
  for (const SEED_PASSWORD of ['', 'Tarvo2026', 'only ours 1']) {
    const { program, ended } = await launch({ OPERATOR: 'off', DATA_DIR: place, SEED_PASSWORD })
    // Closes the channel to the parent, as the parent's own end would. No signal is sent, so the
    // wait below lasts until the program notices it.
    program.disconnect()
    await ended
    connect(join(place, 'tarvo.db'))
    const passwords = db.all<{ password: string }>('SELECT DISTINCT password FROM users')
    expect(db.one("SELECT 1 FROM sessions WHERE token_hash = 'came in by it'")).toBeUndefined()
    closeDatabase()
    // The stored passwords can't be compared as text, so what is typed is tried against each
    // different one, and one match is enough.
    const opens = async (typed: string) =>
      (await Promise.all(passwords.map(({ password }) => isPassword(typed, password)))).includes(true)
    opensBy[SEED_PASSWORD] = []
    for (const typed of ['Tarvo2026', '000006', 'only ours 1'])
      if (await opens(typed)) opensBy[SEED_PASSWORD]!.push(typed)
  }
  // An empty setting and the known password both leave the accounts shut to all three attempts;
  // only a password of one's own opens them, and only that one.
  expect(opensBy).toEqual({ '': [], Tarvo2026: [], 'only ours 1': ['only ours 1'] })
}, 70_000)
