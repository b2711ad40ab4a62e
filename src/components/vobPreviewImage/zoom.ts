export interface Size {
  width: number
  height: number
}

export interface Point {
  x: number
  y: number
}

/** Where a file stands, seen from where it rests: centred, or with its top at the stage's top when it is longer. */
export interface View extends Point {
  scale: number
}

export const resting: View = { scale: 1, x: 0, y: 0 }
const largest = 4

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

/** How far a side may move: the file never leaves a gap that it could fill. */
function rangeOf(file: number, stage: number, scale: number) {
  const room = Math.max(0, (file * scale - stage) / 2)
  const below = Math.max(0, (file - stage) / 2)
  return [-room - below, room - below] as const
}

export function keepWithin({ scale, x, y }: View, file: Size, stage: Size): View {
  return {
    scale,
    x: clamp(x, ...rangeOf(file.width, stage.width, scale)),
    y: clamp(y, ...rangeOf(file.height, stage.height, scale)),
  }
}

/** Zooms so that what lies under the point stays there. The point counts from the middle of the resting file. */
export function zoomAt(view: View, point: Point, factor: number): View {
  const scale = clamp(view.scale * factor, 1, largest)
  const grown = scale / view.scale
  return { scale, x: point.x - (point.x - view.x) * grown, y: point.y - (point.y - view.y) * grown }
}

/** Whether a file can follow the finger, so that moving it comes before turning to the next one. */
export const canMove = (view: View, by: Point, file: Size, stage: Size) => {
  const to = keepWithin({ ...view, x: view.x + by.x, y: view.y + by.y }, file, stage)
  return Math.abs(by.x) > Math.abs(by.y) ? to.x !== view.x : to.y !== view.y
}

/** The step to the neighbour after a swipe: a long way, or a short and quick one. Speed in px a ms. */
export function stepAfter(offset: number, speed: number, width: number) {
  const quick = Math.abs(speed) > 0.3 && Math.sign(speed) === Math.sign(offset)
  return quick || Math.abs(offset) > width / 2 ? -Math.sign(offset) : 0
}

/** The width of a picture: the stage's, or less for one that is only a little too long to be seen whole. */
export function fittedWidth(stage: Size, heightByWidth: number) {
  const tooLong = (stage.width * heightByWidth) / stage.height
  return tooLong > 1 && tooLong < 1.5 ? stage.width / tooLong : stage.width
}
