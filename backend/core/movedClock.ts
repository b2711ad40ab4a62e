import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { clockAhead, setClockAhead } from './clock'

/** How far an operator has moved the clock, for the next start: what was played since would lie ahead of it. */
let file = ''
let kept = 0

export function keepClockIn(path: string) {
  file = path
  kept = (existsSync(file) && Number(readFileSync(file, 'utf8'))) || 0
  if (kept) setClockAhead(kept)
}

export function keepClock() {
  if (clockAhead() === kept) return
  kept = clockAhead()
  writeFileSync(file, `${kept}`)
}
