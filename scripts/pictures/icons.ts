import { grey, orange, soft, white } from './colours'
import { at, box, coin, dot, glyph, person, redPacket, words, type Picture } from './shapes'

const square = (size: number, body: string): Picture => ({ width: size, height: size, body })

/** A symbol alone. `turn` rotates it clockwise by degrees. */
export const icon = (name: string, colour: string, size: number, turn = 0): Picture =>
  square(size, `<g transform="rotate(${turn} ${size / 2} ${size / 2})">${glyph(name, colour, 0, 0, size)}</g>`)

/** A symbol of the tab bar, without the margin that the icon set leaves round it. */
export const tab = (name: string, colour: string, size: number): Picture =>
  square(size, glyph(name, colour, size * -0.03, size * -0.03, size * 1.06))

/** A white symbol on a coloured tile. */
export const tile = (name: string, colour: string, size: number): Picture =>
  square(size, box(0, 0, size, size, size * 0.28, colour) + glyph(name, white, size * 0.2, size * 0.2, size * 0.6))

/** A coloured symbol on a pale disc of its colour. */
export const disc = (name: string, colour: string, size: number): Picture =>
  square(size, dot(size / 2, size / 2, size / 2, soft(colour)) + glyph(name, colour, size * 0.22, size * 0.22, size * 0.56))

/** A white symbol on a full disc, with a white rim that parts it from the picture below. */
export const button = (name: string, colour: string, size: number): Picture =>
  square(size, at(0, 0, size / 100, dot(50, 50, 50, white) + dot(50, 50, 44, colour) + glyph(name, white, 25, 25, 50)))

/** One character on a coloured tile. */
export const letter = (character: string, colour: string, size: number): Picture =>
  square(size, box(0, 0, size, size, size * 0.28, colour) + words(character, size / 2, size * 0.72, size * 0.62, white))

/** The empty circle of what can be chosen. */
export const ring = (size: number): Picture =>
  square(size, at(0, 0, size / 100, `<circle cx="50" cy="50" r="42" fill="${white}" stroke="#C8C8CC" stroke-width="6"/>`))

/** The circle of what is chosen. */
export const chosen = (size: number, colour = orange): Picture =>
  square(size, at(0, 0, size / 100, dot(50, 50, 45, colour) + glyph('check-bold', white, 23, 24, 54)))

/** Someone without a picture of their own. */
export const avatar = (size: number): Picture =>
  square(size, at(0, 0, size / 100, `
    <clipPath id="round"><circle cx="50" cy="50" r="50"/></clipPath>
    <g clip-path="url(#round)">${box(0, 0, 100, 100, 0, soft(orange, 0.22))}${at(13, 22, 0.74, person(orange))}</g>`))

/** Where a file is added. */
export const adder = (name: string, size: number): Picture =>
  square(size, at(0, 0, size / 200, `
    <rect x="2" y="2" width="196" height="196" rx="20" fill="#FAFAFB" stroke="#D9D9DD" stroke-width="3" stroke-dasharray="10 8"/>
    ${glyph(name, grey, 66, 66, 68)}`))

/** Stands where a picture or film will be. */
export const placeholder = (name: string, width: number, height: number): Picture => ({
  width,
  height,
  body: box(0, 0, width, height, 16, '#F0F0F3') + glyph(name, '#C8C8CE', width / 2 - 48, height / 2 - 48, 96),
})

export const packet = (size: number): Picture => square(size, at(size * 0.12, 0, size / 100, redPacket))

export const money = (size: number): Picture => square(size, at(0, 0, size / 100, coin))
