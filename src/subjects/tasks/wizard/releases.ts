import { giftPart, is, taskBudget } from '@contract/tasks/budget'
import { publicationTypes } from '@contract/tasks/tasks'
import type { WrittenTask } from './record'

/** Days on which the task goes live at one time of day. Two calendars may hold the same day: then it does so twice. */
export interface ReleaseCalendar {
  /** "HH:mm". */
  time: string
  days: string[]
}

export const newCalendar = (time = '01:00'): ReleaseCalendar => ({ time, days: [] })

interface Release {
  release_time: string
}

const releaseTimes = (publicationJson = '') =>
  (JSON.parse(publicationJson || '[]') as Release[]).map(({ release_time }) => release_time)

/** The stored moments that `fit`, by their time of day, and whether some had to go. */
export function calendarsOf(publicationJson: string | undefined, fits: (moment: string) => boolean, time?: string) {
  const stored = releaseTimes(publicationJson)
  const fitting = stored.filter(fits)
  const calendars: ReleaseCalendar[] = []
  for (const moment of fitting) {
    const [day = '', time = ''] = moment.slice(0, 16).split(' ')
    const free = calendars.find((calendar) => calendar.time === time && !calendar.days.includes(day))
    if (free) free.days.push(day)
    else calendars.push({ time, days: [day] })
  }
  return { calendars: calendars.length ? calendars : [newCalendar(time)], lostSome: fitting.length < stored.length }
}

export const releasesOf = (calendars: ReleaseCalendar[]): Release[] =>
  calendars.flatMap(({ time, days }) => days.map((day) => ({ release_time: `${day} ${time}:00` })))

const isScheduled = (task: WrittenTask) => is(task.publication_type, publicationTypes.scheduled)
const releaseCount = (task: WrittenTask) => (isScheduled(task) ? releaseTimes(task.publication_json).length : 1)

interface Account {
  balance: number
  gift: number
  /** It is taken first from whatever is paid in. */
  debt?: number
}

/** What submitting takes from the merchant, in cents. */
export function costsOf(task: WrittenTask, { balance, gift, debt = 0 }: Account) {
  const total = taskBudget(task) * releaseCount(task)
  const gifted = giftPart(total, gift)
  const own = total - gifted
  return { total, gifted, own, short: own && Math.max(0, own + debt - balance) }
}
