import type { Caller } from './caller'

const passings: ((caller?: Caller) => void)[] = []

/**
 * What time alone does to records is worked out before each request, so that nobody who reads them has to think of
 * it. Almost always nothing is due: find that out by an index.
 */
export const asTimePasses = (pass: (caller?: Caller) => void) => void passings.push(pass)

export const letTimeAct = (caller?: Caller) => passings.forEach((pass) => pass(caller))
