import { grey, orange, soft, white } from './colours'
import { at, box, coin, dot, glyph, person, redPacket, words, type Picture } from './shapes'

const square = (size: number, body: string): Picture => ({ width: size, height: size, body })

/** A square picture whose body is drawn 100 wide. */
const scaled = (size: number, body: string): Picture => square(size, at(0, 0, size / 100, body))

/** A symbol alone. */
export const icon = (name: string, colour: string, size: number): Picture =>
  square(size, glyph(name, colour, 0, 0, size))

/** A symbol of the tab bar, without the margin that the icon set leaves round it. */
export const tab = (name: string, colour: string, size: number): Picture =>
  square(size, glyph(name, colour, size * -0.03, size * -0.03, size * 1.06))

/** A white symbol on a coloured tile. */
export const tile = (name: string, colour: string, size: number): Picture =>
  scaled(size, box(0, 0, 100, 100, 28, colour) + glyph(name, white, 20, 20, 60))

/** A coloured symbol on a pale disc of its colour. */
export const disc = (name: string, colour: string, size: number): Picture =>
  scaled(size, dot(50, 50, 50, soft(colour)) + glyph(name, colour, 22, 22, 56))

/** A white symbol on a full disc, with a white rim that parts it from the picture below. */
export const button = (name: string, colour: string, size: number): Picture =>
  scaled(size, dot(50, 50, 50, white) + dot(50, 50, 44, colour) + glyph(name, white, 25, 25, 50))

/** One character on a coloured tile. */
export const letter = (character: string, colour: string, size: number): Picture =>
  scaled(size, box(0, 0, 100, 100, 28, colour) + words(character, 50, 72, 62, white))

/** The empty circle of what can be chosen. */
export const ring = (size: number): Picture =>
  scaled(size, `<circle cx="50" cy="50" r="42" fill="${white}" stroke="#C8C8CC" stroke-width="6"/>`)

/** The circle of what is chosen. */
export const chosen = (size: number, colour = orange): Picture =>
  scaled(size, dot(50, 50, 45, colour) + glyph('check-bold', white, 23, 24, 54))

/** Somebody's face; in orange it stands for those without a picture of their own. */
export const avatar = (size: number, shirt = orange, hair?: string): Picture =>
  scaled(
    size,
    `
    <clipPath id="round"><circle cx="50" cy="50" r="50"/></clipPath>
    <g clip-path="url(#round)">${box(0, 0, 100, 100, 0, soft(shirt, 0.22))}${at(13, 22, 0.74, person(shirt, hair))}</g>`,
  )

/** Where a file is added. */
export const adder = (name: string, size: number): Picture =>
  scaled(
    size,
    `
    <rect x="1" y="1" width="98" height="98" rx="10" fill="#FAFAFB" stroke="#D9D9DD" stroke-width="1.5" stroke-dasharray="5 4"/>
    ${glyph(name, grey, 33, 33, 34)}`,
  )

/** Stands where a picture or film will be. */
export const placeholder = (name: string, width: number, height: number): Picture => ({
  width,
  height,
  body: box(0, 0, width, height, 16, '#F0F0F3') + glyph(name, '#C8C8CE', width / 2 - 48, height / 2 - 48, 96),
})

export const packet = (size: number): Picture => square(size, at(size * 0.12, 0, size / 100, redPacket))

/** A coin. */
export const money = (size: number): Picture => scaled(size, coin)

/** The cover of something to watch or to read, higher than wide. */
export const cover = (name: string, colour: string): Picture => ({
  width: 360,
  height: 480,
  body: `
    ${box(0, 0, 360, 480, 0, soft(colour, 0.3))}${dot(300, 70, 130, soft(colour, 0.42))}${dot(40, 450, 110, soft(colour, 0.42))}
    ${dot(180, 240, 112, white)}${glyph(name, colour, 110, 170, 140)}`,
})
