import type { Caller } from '../../core/caller'

type Closing = (caller: Caller) => void
const closings: Closing[] = []

/**
 * What a record does when an account closes: it refuses while something in it is still open, or lets go of
 * what was the user's alone. After a refusal everything is as it was.
 */
export const whenClosing = (close: Closing) => void closings.push(close)

const waits: Closing[] = []
/** Refuses for what is worked out from the very money that can be given up, and waited for in any case. */
export const mustWait = (refuses: Closing) => void waits.push(refuses)

export function closeAll(caller: Caller, giveUp: Closing = () => {}) {
  for (const step of [...waits, giveUp, ...closings]) step(caller)
}

/** Money that its owner might wait for without end: they can close the account before, and give it up. */
interface Loss {
  name: string
  /** Nothing where there is none. Work without pay is given up as well. */
  cents: (caller: Caller) => number | undefined
  giveUp: (caller: Caller) => void
}
const losses: Loss[] = []
export const mayGiveUp = (loss: Loss) => void losses.push(loss)

export const lossesOf = (caller: Caller) =>
  losses.flatMap(({ cents, ...loss }) => {
    const lost = cents(caller)
    return lost === undefined ? [] : { ...loss, cents: lost }
  })
