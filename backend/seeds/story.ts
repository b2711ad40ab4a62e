import { advanceClock, msOf, type Duration } from '../core/clock'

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
  stories.forEach((tell) => tell())
  events.toSorted((one, other) => msOf(other.ago) - msOf(one.ago)).forEach(replay)
  // What the stories have added they add again when they are told again.
  events.length = known
}
