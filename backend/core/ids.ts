import { randomInt } from 'node:crypto'

let last = 0n

/** A new record's id: 19 digits as text, later ones always greater. Real time, so that a moved clock repeats none. */
export function newId() {
  const fresh = BigInt(Date.now()) * 1_000_000n + BigInt(randomInt(900_000))
  last = fresh > last ? fresh : last + 1n
  return `${last}`
}

export const isId = (text: string) => /^[1-9]\d{18}$/.test(text)
