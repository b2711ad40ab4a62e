import { soft, text, white } from './colours'
import { box, dot, glyph, type Picture } from './shapes'

/** Mixed with the dark of the texts: a side that lies in the shade. */
function shade(colour: string, strength: number) {
  const part = (of: string, at: number) => parseInt(of.slice(at, at + 2), 16)
  const mixed = [1, 3, 5].map((at) => Math.round(part(colour, at) * (1 - strength) + part(text, at) * strength))
  return `#${mixed.map((value) => value.toString(16).padStart(2, '0')).join('')}`
}

/** A wall with a lamp on it, and a table on which all goods cast their shadow. The scene is 400 wide. */
const scene = (colour: string, goods: string, shadow: number): Picture => ({
  width: 400,
  height: 400,
  body: `
    ${box(0, 0, 400, 400, 0, soft(colour, 0.2))}${dot(170, 150, 190, soft(colour, 0.15))}${dot(160, 140, 120, soft(colour, 0.1))}
    ${box(0, 300, 400, 100, 0, soft(colour, 0.3))}${box(0, 300, 400, 6, 0, soft(colour, 0.38))}
    <ellipse cx="214" cy="343" rx="${shadow}" ry="17" fill="${soft(colour, 0.5)}"/>
    <g transform="translate(28 42) scale(0.86)">${goods}</g>`,
})

/** A round label, which says what is in it. */
const label = (name: string, colour: string, y: number, size = 104) => `
  ${dot(200, y, size / 2, white)}${glyph(name, colour, 200 - size * 0.34, y - size * 0.34, size * 0.68)}`

const packs = {
  /** A bag that stands by itself, for what is dried. */
  pouch: (name: string, colour: string) => `
    <path d="M112 76h176l14 262q-102 14-204 0z" fill="${colour}"/>
    <path d="M252 76h36l14 262q-28 5-56 7z" fill="${shade(colour, 0.16)}"/>
    <path d="M130 120l-10 196" stroke="${soft(colour, 0.7)}" stroke-width="9" stroke-linecap="round"/>
    ${box(108, 62, 184, 30, 6, shade(colour, 0.28))}${box(108, 74, 184, 4, 0, soft(colour, 0.75))}
    ${label(name, colour, 206, 120)}${box(150, 288, 100, 10, 5, soft(colour, 0.45))}`,
  /** A pot with a lid. */
  jar: (name: string, colour: string) => `
    ${box(104, 136, 192, 210, 30, colour)}
    <path d="M252 136h14a30 30 0 0 1 30 30v150a30 30 0 0 1-30 30h-14z" fill="${shade(colour, 0.16)}"/>
    ${box(118, 168, 10, 130, 5, soft(colour, 0.6))}
    ${box(92, 84, 216, 60, 16, white)}${box(92, 124, 216, 20, 10, soft(colour, 0.3))}
    ${label(name, colour, 238, 116)}`,
  /** With a pump. */
  bottle: (name: string, colour: string) => `
    <path d="M192 58h52a14 14 0 0 1 14 14v12h-52v40h-14z" fill="${shade(colour, 0.3)}"/>
    ${box(170, 110, 60, 34, 8, shade(colour, 0.2))}
    ${box(122, 138, 156, 208, 36, colour)}
    <path d="M238 138h4a36 36 0 0 1 36 36v136a36 36 0 0 1-36 36h-4z" fill="${shade(colour, 0.16)}"/>
    ${box(136, 180, 9, 110, 4.5, soft(colour, 0.6))}
    ${label(name, colour, 242, 100)}`,
  /** What needs no wrapping is shown over a plinth. */
  plinth: (name: string, colour: string) => `
    ${box(88, 296, 224, 46, 8, white)}${box(252, 296, 60, 46, 8, soft(colour, 0.16))}${box(88, 284, 224, 22, 8, soft(colour, 0.08))}
    <ellipse cx="200" cy="294" rx="78" ry="7" fill="${soft(colour, 0.4)}"/>
    ${glyph(name, shade(colour, 0.3), 94, 72, 222)}${glyph(name, colour, 88, 68, 222)}`,
}

/** Something to buy, as a shop shows it. */
export const goods = (name: string, colour: string, pack: keyof typeof packs = 'plinth'): Picture =>
  scene(colour, packs[pack](name, colour), pack === 'plinth' ? 132 : 118)
