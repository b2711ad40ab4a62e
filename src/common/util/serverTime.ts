/**
 * What the servers end, they end by their own clock. Phones can be wrong by hours, so whatever counts down to such an
 * end, or asks whether it is over, takes the time from here.
 */
let ahead = 0

export const serverNow = () => Date.now() + ahead

/** Every answer names the second it was written in: between the request and now, or the phone's clock is wrong. */
export function hearServerTime(date: string | null, asked: number) {
  const second = Date.parse(date ?? '')
  if (!Number.isNaN(second)) ahead = Math.min(Math.max(ahead, second - Date.now()), second + 1000 - asked)
}
