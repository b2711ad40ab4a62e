import type { Caller } from '../../core/caller'
import { db } from '../../core/database'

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

const undone = new Error('This was only a try.')
/** Refuses for whatever the closing would be refused for. Nothing of it stays, and nobody hears of it. */
export function tryClosing(caller: Caller, giveUp: Closing) {
  try {
    db.transaction(() => {
      closeAll(caller, giveUp)
      throw undone
    })
  } catch (error) {
    if (error !== undone) throw error
  }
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
