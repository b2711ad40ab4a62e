import { orange, soft, white } from './colours'
import { at, box, dot, glyph, words, type Picture } from './shapes'

const square = (size: number, body: string): Picture => ({ width: size, height: size, body })

/** A symbol alone. `turn` rotates it clockwise by degrees. */
export const icon = (name: string, colour: string, size: number, turn = 0): Picture =>
  square(size, `<g transform="rotate(${turn} ${size / 2} ${size / 2})">${glyph(name, colour, 0, 0, size)}</g>`)

/** A white symbol on a coloured tile. */
export const tile = (name: string, colour: string, size: number): Picture =>
  square(size, box(0, 0, size, size, size * 0.28, colour) + glyph(name, white, size * 0.2, size * 0.2, size * 0.6))

/** A coloured symbol on a pale disc of its colour. */
export const disc = (name: string, colour: string, size: number): Picture =>
  square(size, dot(size / 2, size / 2, size / 2, soft(colour)) + glyph(name, colour, size * 0.22, size * 0.22, size * 0.56))

/** One character on a coloured tile. */
export const letter = (character: string, colour: string, size: number): Picture =>
  square(
    size,
    box(0, 0, size, size, size * 0.28, colour) + words(character, size / 2, size * 0.72, size * 0.62, white),
  )

/** An empty circle, for what can be chosen. */
export const ring = (colour: string, size: number): Picture =>
  square(
    size,
    `<circle cx="${size / 2}" cy="${size / 2}" r="${size * 0.41}" fill="${white}" stroke="${colour}" stroke-width="${size * 0.06}"/>`,
  )

/** The mark of a chosen thing. */
export const chosen = (size: number, colour = orange): Picture =>
  square(size, at(size * 0.06, size * 0.06, (size * 0.88) / 100, dot(50, 50, 50, colour) + glyph('check-bold', white, 22, 23, 56)))
