import type { Caller } from '../../core/caller'

type Closing = (caller: Caller) => void
const closings: Closing[] = []

/**
 * What a record does when an account closes: it refuses while something in it is still open, or lets go of
 * what was the user's alone. After a refusal everything is as it was.
 */
export const whenClosing = (close: Closing) => void closings.push(close)

export const closeAll = (caller: Caller) => closings.forEach((close) => close(caller))
