import { storage } from '@/platform/storage'

declare module '@/platform/storage' {
  interface StoredValues {
    /** Milliseconds. A page that opens first of all shows the right day, too. */
    serverAhead: number
  }
}

/**
 * What the servers end, they end by their own clock, and their days begin by it. Phones can be wrong by hours, so
 * whatever counts down to such an end, asks whether it is over or which day it is, takes the time from here.
 */
let ahead = storage.get('serverAhead') ?? 0

export const serverNow = () => Date.now() + ahead

/** Every answer names the second it was written in: between the request and now, or the phone's clock is wrong. */
export function hearServerTime(date: string | null, asked: number) {
  const second = Date.parse(date ?? '')
  if (Number.isNaN(second)) return
  const before = ahead
  ahead = Math.min(Math.max(ahead, second - Date.now()), second + 1000 - asked)
  if (Math.abs(ahead - before) > 1000) storage.set('serverAhead', ahead)
}
