/**
 * Whenever tests run, it is noon of a working day, a week before a month ends: their calls that count days from now
 * would fail in the evening, at month ends, and for good once a date they name has passed. Whoever tests midnights and
 * paydays moves the clock there. Programs that a test starts are in the same hour.
 */
const begin = Date.parse('2026-12-24T13:30:00+08:00')

process.env.TEST_CLOCK_AHEAD ??= `${begin - Date.now()}`
process.env.NODE_OPTIONS = `--import=${import.meta.url}`

// Files that share a process would move it once each.
if (!globalThis.hasTestClock) {
  globalThis.hasTestClock = true
  const ahead = Number(process.env.TEST_CLOCK_AHEAD)
  const { now } = Date
  globalThis.Date = new Proxy(Date, {
    construct: (target, sent, made) => Reflect.construct(target, sent.length ? sent : [now() + ahead], made),
    apply: () => `${new Date()}`,
    get: (target, name) => (name === 'now' ? () => now() + ahead : Reflect.get(target, name)),
  })
}
