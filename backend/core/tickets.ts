import { randomBytes } from 'node:crypto'
import { after, now, type Duration } from './clock'

/** What counts for a short while, each thing under a ticket. They are kept in memory only. */
export function tickets<Thing>(lifetime: Duration) {
  const issued = new Map<string, { thing: Thing; until: string }>()

  const find = (ticket: string) => {
    issued.forEach(({ until }, old) => until < now() && issued.delete(old))
    return issued.get(ticket)?.thing
  }
  const keep = (ticket: string, thing: Thing) => void issued.set(ticket, { thing, until: after(lifetime) })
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
