import { randomBytes } from 'node:crypto'
import { after, now, type Duration } from './clock'

/** What counts for a short while, each thing under a ticket. They are kept in memory only. */
export function tickets<Thing>(lifetime: Duration) {
  /** The oldest first. */
  const issued = new Map<string, { thing: Thing; until: string }>()

  function sweep() {
    for (const [ticket, { until }] of issued) {
      if (until >= now()) return
      issued.delete(ticket)
    }
  }
  function keep(ticket: string, thing: Thing) {
    sweep()
    issued.delete(ticket)
    issued.set(ticket, { thing, until: after(lifetime) })
  }
  function find(ticket: string) {
    const found = issued.get(ticket)
    return found && found.until >= now() ? found.thing : undefined
  }
  return {
    /** Under a name that is known already. */
    keep,
    /** Under a secret text, which it answers. */
    issue(thing: Thing) {
      const ticket = randomBytes(24).toString('hex')
      keep(ticket, thing)
      return ticket
    },
    find,
    /** Finds it for the last time. */
    take(ticket: string) {
      const thing = find(ticket)
      issued.delete(ticket)
      return thing
    },
  }
}
