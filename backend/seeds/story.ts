import { advanceClock, msAt, msOf, nowMs, type Duration } from '../core/clock'

const stories: (() => void)[] = []
const events: { ago: Duration; happens: () => unknown }[] = []

/**
 * Part of what a new database begins with. A story that builds on another one imports something of it, and is
 * told after it.
 */
export const story = (tell: () => void) => void stories.push(tell)

/**
 * Something that happened so long ago. After the stories are told, all of it takes place in its order, at its own
 * time and by the same rules as today.
 */
export const happened = (ago: Duration, happens: () => unknown) => void events.push({ ago, happens })

/** The same at a moment, for stories that are told by the calendar. */
export const happenedAt = (moment: string, happens: () => unknown) =>
  happened(`${Math.max(0, Math.floor((nowMs() - msAt(moment)) / 1000))}s`, happens)

function replay({ ago, happens }: (typeof events)[number]) {
  advanceClock(-msOf(ago))
  try {
    happens()
  } finally {
    advanceClock(msOf(ago))
  }
}

export function tellStories() {
  const known = events.length
  try {
    stories.forEach((tell) => tell())
    events.toSorted((one, other) => msOf(other.ago) - msOf(one.ago)).forEach(replay)
  } finally {
    // What the stories have added they add again when they are told again.
    events.length = known
  }
}
