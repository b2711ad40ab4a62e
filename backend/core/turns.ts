import { refuse } from './refuse'

interface Turn {
  /** Those who take turns with others, as an account and an address. */
  sides: string[]
  /** How many of theirs weren't done yet when they asked. */
  ahead: number
  start: () => void
}

/** For work that takes long: `lanes` of it at once, and nobody's second before another's first. */
export function turns(lanes: number, mostOfOne: number, tooMany: string) {
  const waiting: Turn[] = []
  const underWay = new Set<Turn>()
  const countOf = (side: string) => [...underWay, ...waiting].filter(({ sides }) => sides.includes(side)).length

  function next() {
    if (underWay.size >= lanes || !waiting.length) return
    const first = waiting.reduce((best, one) => (one.ahead < best.ahead ? one : best))
    waiting.splice(waiting.indexOf(first), 1)
    underWay.add(first)
    first.start()
  }

  function end(turn: Turn) {
    underWay.delete(turn)
    next()
  }

  function inTurn<Result>(sides: string[], work: () => Promise<Result>) {
    const ahead = Math.max(0, ...sides.map(countOf))
    if (ahead >= mostOfOne) refuse(tooMany)
    return new Promise<Result>((resolve) => {
      const turn: Turn = { sides, ahead, start: () => resolve(work().finally(() => end(turn))) }
      waiting.push(turn)
      next()
    })
  }
  return { inTurn, waiting: () => waiting.length }
}
