/*
 * Turns pointer events on the stage into a view of the file, a sideways offset and calls to turn
 * or tap. The first finger leaves the course open until it has moved far enough; then the touch
 * becomes a swipe or a move, and a second finger can make it a zoom. Each movement is worked out
 * from the state saved at the last takeHold, not from the previous event. Lifting the last finger
 * ends the swipe, lets a move glide on, or counts as a tap.
 */
import { onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import { canMove, keepWithin, resting, stepAfter, zoomAt, type Point, type Size, type View } from './zoom'

interface Stage {
  /** The element that all touches reach. */
  stage: Readonly<Ref<HTMLElement | null>>
  /** The shown file; without one there is nothing to zoom. */
  file: () => HTMLElement | null
  /**
   * Steps are 1 for the next file and -1 for the previous one; a drag to the left asks for 1.
   */
  hasNeighbour: (step: number) => boolean
  turn: (step: number) => void
  tap: () => void
}

/**
 * Pixels the middle of the fingers must travel before a course is chosen; less than that is still
 * a tap.
 */
const slop = 8
/**
 * A single tap is held back this many ms, so that a second one can cancel it.
 */
const doubleTap = 250
/** How long a moved file glides on, in ms of the speed it had. */
const glide = 160

const minus = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y })
const distance = ({ x, y }: Point) => Math.hypot(x, y)
const sizeOf = (element: HTMLElement): Size => ({ width: element.offsetWidth, height: element.offsetHeight })

/** Swipes, moves, pinches, taps and double taps, by finger or mouse. */
export function useGestures({ stage, file, hasNeighbour, turn, tap }: Stage) {
  const view = shallowRef<View>(resting)
  const swiped = ref(0)
  /** While fingers lead, what they hold follows at once. */
  const held = ref(false)

  // The last known place of each pointer that is down, by pointerId.
  const fingers = new Map<number, Point>()
  let course: 'swipe' | 'move' | 'zoom' | undefined
  let start = { view: resting, middle: { x: 0, y: 0 }, spread: 1 }
  /** What the two fingers of a pinch hold. */
  let grip: Point = { x: 0, y: 0 }
  // Places of the last 100 ms, from which the speed at release is taken.
  let trail: { time: number; middle: Point }[] = []
  let tapped: { timer: ReturnType<typeof setTimeout>; at: Point } | undefined

  // With one finger the second falls back to the first, so the middle is the finger itself.
  const middleOf = () => {
    const [first = { x: 0, y: 0 }, second = first] = [...fingers.values()]
    return { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 }
  }
  // Never below 1, since follow divides by the spread at the start.
  const spreadOf = () => {
    const [first, second] = [...fingers.values()]
    return first && second ? Math.max(1, distance(minus(first, second))) : 1
  }
  // Needed whenever a finger comes or goes: the middle jumps then, and measuring from the old one
  // would make the file jump with it.
  const takeHold = () => {
    start = { view: view.value, middle: middleOf(), spread: spreadOf() }
    trail = []
  }
  const within = (wanted: View) => {
    const [box, element] = [stage.value, file()]
    return box && element ? keepWithin(wanted, sizeOf(element), sizeOf(box)) : resting
  }
  // Gives a point as zoomAt wants it, from the middle of the resting file. A file of 2000 px on a
  // stage of 800 rests with its top at the stage's top, so its middle lies 1000 px below that.
  const onFile = (point: Point) => {
    const { left, top, width, height } = stage.value!.getBoundingClientRect()
    return minus(point, { x: left + width / 2, y: top + Math.max(height, file()!.offsetHeight) / 2 })
  }

  // A file that can still follow the finger is moved first; once it is at its edge, a sideways
  // drag becomes a swipe. Up and down never turns to another file.
  function courseOf(moved: Point): typeof course {
    if (distance(moved) < slop) return undefined
    const [box, element] = [stage.value!, file()]
    if (element && canMove(view.value, moved, sizeOf(element), sizeOf(box))) return 'move'
    return Math.abs(moved.x) > Math.abs(moved.y) ? 'swipe' : 'move'
  }

  function follow() {
    const middle = middleOf()
    const moved = minus(middle, start.middle)
    // With no neighbour on that side the offset is a third of the way: 90 px of finger give 30.
    if (course === 'swipe') swiped.value = hasNeighbour(-Math.sign(moved.x)) ? moved.x : moved.x / 3
    if (course === 'move') view.value = within({ ...start.view, x: start.view.x + moved.x, y: start.view.y + moved.y })
    if (course === 'zoom') {
      // Scales the view from the start of the pinch by the whole change in spread, then adds the
      // way of the middle, so two fingers can zoom and move together.
      const zoomed = zoomAt(start.view, grip, spreadOf() / start.spread)
      view.value = within({ ...zoomed, x: zoomed.x + moved.x, y: zoomed.y + moved.y })
    }
  }

  function down(event: PointerEvent) {
    // What has a use of its own for a drag keeps it.
    if ((event.target as Element).closest('input, video') || event.button > 0) return
    // Only the first finger clears the course; one that joins during a swipe leaves it a swipe.
    if (!fingers.size) course = undefined
    fingers.set(event.pointerId, { x: event.clientX, y: event.clientY })
    takeHold()
    if (fingers.size === 2 && course !== 'swipe' && file()) {
      course = 'zoom'
      grip = onFile(start.middle)
    }
  }

  function move(event: PointerEvent) {
    if (!fingers.has(event.pointerId)) return
    fingers.set(event.pointerId, { x: event.clientX, y: event.clientY })
    const middle = middleOf()
    if (!course) {
      course = courseOf(minus(middle, start.middle))
      if (!course) return
      // From here on it is no tap on a button that the finger began on.
      stage.value?.setPointerCapture(event.pointerId)
    }
    held.value = true
    trail = [...trail.filter(({ time }) => event.timeStamp - time < 100), { time: event.timeStamp, middle }]
    follow()
  }

  function speed(now: number): Point {
    const [first, last] = [trail[0], trail.at(-1)]
    const time = first && last ? last.time - first.time : 0
    // A finger that rested for more than 60 ms before lifting gives no glide, and a single sample
    // gives no speed.
    if (!first || !last || !time || now - last.time > 60) return { x: 0, y: 0 }
    const way = minus(last.middle, first.middle)
    return { x: way.x / time, y: way.y / time }
  }

  function up(event: PointerEvent) {
    // Pointers that down turned away are not in the map and end here.
    if (!fingers.delete(event.pointerId)) return
    if (fingers.size) {
      // The finger left over from a pinch goes on moving the file, from a new hold.
      if (course === 'zoom') course = 'move'
      return takeHold()
    }
    held.value = false
    const { x, y } = speed(event.timeStamp)
    // At 0.5 px a ms the file glides 80 px further, unless its edge stops it.
    if (course === 'move')
      view.value = within({ ...view.value, x: view.value.x + x * glide, y: view.value.y + y * glide })
    if (course === 'swipe') endSwipe(x)
    if (!course && event.type === 'pointerup') onTap(event)
  }

  function endSwipe(speedNow: number) {
    // Read before the offset is reset, as the step depends on it.
    const step = stepAfter(swiped.value, speedNow, stage.value?.offsetWidth ?? 0)
    swiped.value = 0
    if (step && hasNeighbour(step)) turn(step)
  }

  function onTap(event: PointerEvent) {
    if ((event.target as Element).closest('button, a')) return
    const at = { x: event.clientX, y: event.clientY }
    const second = tapped && distance(minus(at, tapped.at)) < 40
    // A tap still waiting is cancelled here, so a double tap zooms without also calling tap.
    clearTimeout(tapped?.timer)
    tapped = undefined
    // With nothing to zoom there is no double tap to wait for.
    if (!file()) return tap()
    if (second) view.value = view.value.scale > 1 ? resting : within(zoomAt(view.value, onFile(at), 2))
    else tapped = { at, timer: setTimeout(tap, doubleTap) }
  }
  // Else a waiting tap would be called after its owner is gone.
  onScopeDispose(() => clearTimeout(tapped?.timer))

  /** Else browsers take a quick swipe for a scroll that goes on, and use up the next tap to stop it. */
  const noScroll = (event: TouchEvent) => held.value && event.preventDefault()

  const rest = () => void (view.value = resting)
  const on = { pointerdown: down, pointermove: move, pointerup: up, pointercancel: up, touchmove: noScroll }
  return { view, swiped, held, rest, on }
}
