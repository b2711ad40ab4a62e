import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { grey, line, orange, soft, text, white } from './colours'

/** Lengths are the app's own: 750 to the width of the screen. */
export interface Picture {
  width: number
  height: number
  /** SVG elements. */
  body: string
  /** Holds a colour that fades into another and needs all of its shades. */
  shaded?: boolean
}

const { resolve } = createRequire(import.meta.url)

/**
 * A filled symbol of the icon set, `size` wide with its top left corner at x, y. The names are those of
 * https://phosphoricons.com; a name that ends in "-bold" or "-regular" is drawn in lines.
 */
export function glyph(name: string, colour: string, x: number, y: number, size: number): string {
  const [, weight = 'fill'] = /-(bold|regular)$/.exec(name) ?? []
  const file = weight === 'fill' ? `fill/${name}-fill` : `${weight}/${name.replace('-regular', '')}`
  const drawing = readFileSync(resolve(`@phosphor-icons/core/${file}.svg`), 'utf8')
  const paths = drawing.replace(/^<svg[^>]*>|<\/svg>$/g, '')
  return `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 256 256" fill="${colour}">${paths}</svg>`
}

/** A glint, for a little joy. */
export const spark = (x: number, y: number, size: number, colour: string): string =>
  glyph('star-four', colour, x, y, size)

export const box = (x: number, y: number, width: number, height: number, radius: number, colour: string): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${colour}"/>`

/** A white sheet with a fine edge, which shows on white too. */
export const sheet = (x: number, y: number, width: number, height: number, radius: number): string =>
  `<g stroke="${line}" stroke-width="2">${box(x, y, width, height, radius, white)}</g>`

export const dot = (x: number, y: number, radius: number, colour: string): string =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${colour}"/>`

export const at = (x: number, y: number, scale: number, body: string): string =>
  `<g transform="translate(${x} ${y}) scale(${scale})">${body}</g>`

/** Roughly how wide a text stands; Chinese characters are as wide as high. */
export function widthOf(content: string, size: number): number {
  const shares = [...content].map((character) => {
    if (character > '\u2E7F') return 1
    return /[A-Z]/.test(character) ? 0.68 : 0.58
  })
  return size * shares.reduce((sum, share) => sum + share, 0)
}

/** One line of text, centred at x unless told otherwise; y is its baseline. */
export function words(
  content: string,
  x: number,
  y: number,
  size: number,
  colour: string,
  { weight = 700, anchor = 'middle' } = {},
): string {
  const font = `font-family="Noto Sans CJK SC" font-weight="${weight}" font-size="${size}"`
  return `<text x="${x}" y="${y}" ${font} fill="${colour}" text-anchor="${anchor}">${content}</text>`
}

/** The app's mark, 100 wide: a T that its partner completes. */
export const mark = `
  ${box(0, 0, 100, 100, 24, orange)}
  <path d="M25 31h17a10 10 0 0 1 10 10v30" fill="none" stroke="${white}" stroke-width="17" stroke-linecap="round"/>
  ${dot(74, 31, 10.5, white)}`

/** A person to the waist, 100 wide and 116 high. */
export const person = (shirt: string, hair = '#5A3B2E'): string => `
  <path d="M0 116V98a36 36 0 0 1 36-36h28a36 36 0 0 1 36 36v18z" fill="${shirt}"/>
  <path d="M40 50h20v16a10 10 0 0 1-20 0z" fill="#F7BE9A"/>
  ${dot(50, 32, 24, '#FFD3B5')}
  <path d="M25 34a25 25 0 0 1 50-3c-14 2-25-2-32-10-3 7-9 12-18 13z" fill="${hair}"/>`

/** A coin, 100 wide. */
export const coin = `${dot(50, 50, 50, '#F9AA43')}${dot(50, 50, 39, '#FFD27A')}
  <path d="M34 28l16 22 16-22M50 50v26M35 53h30M35 64h30" fill="none" stroke="#C9761A" stroke-width="8"
    stroke-linecap="round" stroke-linejoin="round"/>`

/** A white card with a picture and two lines of text, 200 wide and 72 high. */
export const card = (colour: string, symbol: string): string => `
  ${sheet(0, 0, 200, 72, 16)}
  ${box(12, 12, 48, 48, 12, soft(colour))}${glyph(symbol, colour, 20, 20, 32)}
  ${box(74, 19, 76, 12, 6, soft(text, 0.55))}${box(74, 42, 110, 9, 4.5, line)}`

/** A phone with an empty screen, 220 wide and 420 high. */
export const phone = (screen: string): string => `
  ${box(0, 0, 220, 420, 36, text)}${box(9, 9, 202, 402, 28, screen)}${box(80, 18, 60, 10, 5, text)}`

/** A round symbol that stands on a scene: done, refused, waiting. */
export const seal = (symbol: string, colour: string): string =>
  `${dot(50, 50, 50, white)}${dot(50, 50, 43, colour)}${glyph(symbol, white, 24, 24, 52)}`

export const greyLine = (x: number, y: number, width: number): string => box(x, y, width, 10, 5, soft(grey, 0.3))

/** A red packet, 76 wide and 100 high. */
export const redPacket = `${box(0, 0, 76, 100, 12, '#F94343')}
  <path d="M0 12A12 12 0 0 1 12 0h52a12 12 0 0 1 12 12v20Q38 62 0 32z" fill="#FF6B5E"/>
  ${at(22, 30, 0.32, coin)}`
