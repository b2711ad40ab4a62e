import { AsyncLocalStorage } from 'node:async_hooks'
import type { IncomingMessage } from 'node:http'
import { msOf, nowMs, type Duration } from './clock'
import { withTheData } from './memory'

function counter(span: Duration) {
  let counts = new Map<string, number>()
  let since = 0
  withTheData(() => void ([counts, since] = [new Map(), 0]))

  return (who: string, more = 1) => {
    const now = nowMs()
    // The clock can be moved back as well.
    if (Math.abs(now - since) >= msOf(span)) [counts, since] = [new Map(), now]
    const count = (counts.get(who) ?? 0) + more
    counts.set(who, count)
    return count
  }
}

/** Counts so many more, and answers how many these are in this minute, or in this day. */
export const countFor = counter('1m')
export const countToday = counter('1d')
export const isTooOften = (who: string, most: number) => countFor(who) > most

const asking = new AsyncLocalStorage<string>()
/** Whatever comes of the work, also later, knows from where it was asked for. */
export const askedFrom = <Result>(address: string, work: () => Result) => asking.run(address, work)
/** See `addressOf`. */
export const askingAddress = () => asking.getStore() ?? ''

type Asked = Pick<IncomingMessage, 'headers'> & { socket: { remoteAddress?: string } }

/** Where a request comes from: nothing for this machine itself, while a proxy on it names others, the last one itself. */
export function addressOf({ socket, headers }: Asked) {
  const direct = (socket.remoteAddress ?? '').replace(/^::ffff:/, '')
  const named = [headers['x-forwarded-for']].flat().join().split(',').pop()!.trim()
  const address = /^127\.|^::1$/.test(direct) ? named : direct
  // Whoever has one address of the new kind has a whole network of them.
  return address.includes(':') ? address.split(':').slice(0, 4).join(':') : address.slice(0, 40)
}
