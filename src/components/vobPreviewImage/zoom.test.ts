/*
 * Checks the plain arithmetic of swipes, zooming and fitting on a stage of 400 by 800, without any
 * elements.
 */
import { expect, test } from 'vitest'
import { fittedWidth, keepWithin, stepAfter, zoomAt } from './zoom'

const stage = { width: 400, height: 800 }

// Half the stage is 200 px, so -210 turns at any speed, while 60 needs its speed of 0.8 in the
// same direction.
test.each([
  ['half the way and more', -210, 0, 1],
  ['a slow short one', -150, 0, 0],
  ['a quick short one', 60, 0.8, -1],
  ['one that is taken back', -210, 0.8, 1],
  ['a short one that is taken back', -60, 0.8, 0],
])('%s turns by the right step', (_, offset, speed, step) => {
  expect(stepAfter(offset, speed, stage.width)).toBe(step)
})

test('what the fingers hold stays under them, up to four times its size, and leaves no gap', () => {
  const picture = { width: 400, height: 400 }
  const zoomed = zoomAt({ scale: 1, x: 0, y: 0 }, { x: 100, y: 50 }, 9)
  // The factor 9 is cut to a scale of 4, and 100 - 100 * 4 gives -300.
  expect(zoomed).toEqual({ scale: 4, x: -300, y: -150 })
  // At scale 4 the picture is 1600 px each way: (1600 - 400) / 2 = 600 and (1600 - 800) / 2 = 400.
  expect(keepWithin({ ...zoomed, x: -9999, y: 9999 }, picture, stage)).toEqual({ scale: 4, x: -600, y: 400 })
  expect(keepWithin({ scale: 1, x: 50, y: 50 }, picture, stage)).toEqual({ scale: 1, x: 0, y: 0 })
})

test('a long picture starts at its top, one a little too long is seen whole', () => {
  const long = { width: 400, height: 2000 }
  expect(keepWithin({ scale: 1, x: 0, y: 10 }, long, stage).y).toBe(0)
  // The end of the picture meets the end of the stage: 800 - 2000.
  expect(keepWithin({ scale: 1, x: 0, y: -9999 }, long, stage).y).toBe(-1200)
  // Shape 2.5 would be 1000 px high, 1.25 times the stage, so the width shrinks to 400 / 1.25 =
  // 320.
  expect([0.5, 2, 2.5, 5].map((shape) => fittedWidth(stage, shape))).toEqual([400, 400, 320, 400])
})
