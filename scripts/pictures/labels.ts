import { amber, orange, red, soft, text, white } from './colours'
import { at, box, dot, glyph, widthOf, words, type Picture } from './shapes'

/** The head of a section: bold words behind a small symbol. */
export function title(content: string, symbol?: string, colour = orange): Picture {
  const start = symbol ? 46 : 0
  return {
    width: Math.ceil(start + widthOf(content, 34)) + 2,
    height: 48,
    body: (symbol ? glyph(symbol, colour, 0, 5, 38) : '') + words(content, start, 36, 34, text, { anchor: 'start' }),
  }
}

/** The head of a notice: bold words on a stroke of colour. */
export function heading(content: string, colour = orange): Picture {
  const width = Math.ceil(widthOf(content, 30)) + 8
  return {
    width,
    height: 44,
    body: box(0, 26, width, 14, 7, soft(colour, 0.35)) + words(content, width / 2, 33, 30, text),
  }
}

/** White words on a plate of colour. */
export function plate(content: string, colour: string, height = 36): Picture {
  const size = height * 0.6
  const width = Math.ceil(widthOf(content, size) + height * 0.7)
  return {
    width,
    height,
    body: box(0, 0, width, height, height * 0.28, colour) + words(content, width / 2, height * 0.72, size, white),
  }
}

/** A rubber stamp with a verdict. */
export const stamp = (content: string, colour: string): Picture => ({
  width: 160,
  height: 160,
  body: `<g transform="rotate(-18 80 80)">
    <circle cx="80" cy="80" r="72" fill="none" stroke="${colour}" stroke-width="5"/>
    <circle cx="80" cy="80" r="60" fill="none" stroke="${colour}" stroke-width="2"/>
    ${glyph('star', colour, 68, 30, 24)}${glyph('star', colour, 68, 106, 24)}
    ${box(0, 56, 160, 48, 8, soft(colour))}${words(content, 80, 93, 36, colour)}</g>`,
})

/** Gold, silver, bronze, and one colour for all places behind them. */
const metal = (place: number) => ['', '#F5A623', '#9FB0C3', '#CF8A5B'][place] ?? soft(orange, 0.7)

/** A medal on its ribbon. */
export const medal = (place: number, size = 56): Picture => ({
  width: size,
  height: size,
  body: at(
    0,
    0,
    size / 100,
    `
    <path d="M24 0h22l14 34-18 10zM76 0H54L40 34l18 10z" fill="${red}"/>
    ${dot(50, 62, 37, metal(place))}${dot(50, 62, 28, soft(metal(place), 0.35))}
    ${words(`${place}`, 50, 78, 42, '#7A4A12')}`,
  ),
})

/** The place of goods, for the upper left corner of their picture. */
export const corner = (place: number): Picture => ({
  width: 84,
  height: 40,
  body: `<path d="M0 12A12 12 0 0 1 12 0h72v20a20 20 0 0 1-20 20H0z" fill="${metal(place)}"/>
    ${words(`TOP${place}`, 40, 29, 25, white)}`,
})

/** The place under an avatar. */
export const placePlate = (place: number): Picture => ({
  width: 76,
  height: 32,
  body: `
    ${box(0, 0, 76, 32, 16, white)}${box(2, 2, 72, 28, 14, metal(place))}
    ${words(`NO.${place}`, 38, 24, 21, white)}`,
})

/** A member's level. */
export const level = (name: string, colour: string): Picture => ({
  width: 88,
  height: 34,
  body: `${box(0, 0, 88, 34, 17, colour)}${glyph('crown-simple', white, 10, 6, 22)}${words(name, 58, 25, 21, white)}`,
})

/** A pair of ornaments keeps a title between them. */
export const ornament = (side: 'left' | 'right'): Picture => ({
  width: 72,
  height: 28,
  body: `<g transform="${side === 'left' ? '' : 'translate(72 0) scale(-1 1)'}">
    ${box(0, 12, 30, 4, 2, soft(orange, 0.4))}${dot(42, 14, 5, amber)}${dot(60, 14, 8, orange)}</g>`,
})
