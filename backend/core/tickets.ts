import { randomBytes } from 'node:crypto'
import { after, now, type Duration } from './clock'

/** Secret texts that stand for something for a short while. They are kept in memory only. */
export function tickets<Thing>(lifetime: Duration) {
  const issued = new Map<string, { thing: Thing; until: string }>()

  const find = (ticket: string) => {
    issued.forEach(({ until }, old) => until < now() && issued.delete(old))
    return issued.get(ticket)?.thing
  }
  return {
    issue(thing: Thing) {
      const ticket = randomBytes(24).toString('hex')
      issued.set(ticket, { thing, until: after(lifetime) })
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
