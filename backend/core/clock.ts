/**
 * The back end's one clock. Every deadline, date and expiry is worked out from it, so a test (or
 * the operator) moves it and sees what time alone does. Moments are texts "YYYY-MM-DD HH:mm:ss" in
 * China's time wherever the machine stands; such texts sort and compare like the moments they name.
 */
const chinaOffset = 8 * 3_600_000
const units = { s: 1_000, m: 60_000, h: 3_600_000, d: 86_400_000 }

/** A length of time: "90s", "30m", "25h", "7d". */
export type Duration = `${number}${keyof typeof units}`

let moved = 0

/** A later year has more digits, and its moments would sort before all others. */
const lastMoment = Date.parse('9999-12-31T23:59:59Z')

const textOf = (ms: number) =>
  new Date(Math.min(ms + chinaOffset, lastMoment)).toISOString().slice(0, 19).replace('T', ' ')

export function msOf(duration: string) {
  const [, count, unit] = /^(\d+(?:\.\d+)?)([smhd])$/.exec(duration.trim()) ?? []
  return count ? Number(count) * units[unit as keyof typeof units] : NaN
}

/** NaN for a text that names no moment. A date alone is its first second. */
export const msAt = (moment: string) =>
  Date.parse(`${moment.trim().replace(' ', 'T')}${moment.trim().length === 10 ? 'T00:00:00' : ''}+08:00`)

/** Whether a text is a day of the calendar: "YYYY-MM-DD". "2027-02-31" would pass for the third of March. */
export const isDay = (text: string) =>
  /^\d{4}-\d\d-\d\d$/.test(text) && !Number.isNaN(msAt(text)) && textOf(msAt(text)).startsWith(text)

export const nowMs = () => Date.now() + moved
export const now = () => textOf(nowMs())
export const today = () => now().slice(0, 10)

export const after = (duration: Duration, moment = now()) => textOf(msAt(moment) + msOf(duration))
export const before = (duration: Duration, moment = now()) => textOf(msAt(moment) - msOf(duration))

/** A working day later: the hours of weekends don't count. */
export function afterWorkingDay(moment = now()) {
  const [friday, saturday] = [5, 6]
  const weekday = new Date(`${moment.slice(0, 10)}T00:00:00Z`).getUTCDay()
  if (weekday === friday) return after('3d', moment)
  if (weekday === saturday) return after('3d', moment.slice(0, 10))
  return weekday ? after('1d', moment) : after('2d', moment.slice(0, 10))
}

/** The first day of this week. */
export const monday = () => before(`${(new Date(`${today()}T00:00:00Z`).getUTCDay() + 6) % 7}d`).slice(0, 10)

export const advanceClock = (ms: number) => void (moved += ms)
export const setClock = (moment: string) => void (moved = msAt(moment) - Date.now())
export const resetClock = () => void (moved = 0)
export const clockAhead = () => moved
export const setClockAhead = (ms: number) => void (moved = ms)
