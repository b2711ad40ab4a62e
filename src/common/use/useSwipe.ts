/** From the edge of the screen, a swipe goes back. */
const edge = 30
const shortest = 60

/**
 * Tells of swipes to the side: `<div v-on="useSwipe((step) => …)">`, with 1 for what lies to the right and -1 for the
 * left.
 */
export function useSwipe(swiped: (step: 1 | -1) => void) {
  let start: Touch | undefined
  return {
    touchstart: ({ touches }: TouchEvent) =>
      void (start = touches.length === 1 && touches[0]!.clientX > edge ? touches[0] : undefined),
    touchend({ changedTouches: [end] }: TouchEvent) {
      if (!start || !end) return
      const [across, down] = [end.clientX - start.clientX, end.clientY - start.clientY]
      if (Math.abs(across) > shortest && Math.abs(across) > 2 * Math.abs(down)) swiped(across < 0 ? 1 : -1)
    },
  }
}
