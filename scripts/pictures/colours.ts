/**
 * The colours the drawings share, and a function that pales them; it needs six hex digits after
 * the #.
 */
export const orange = '#FF6800'
export const red = '#F94343'
export const green = '#36C93A'
export const amber = '#F9AA43'
export const blue = '#478BFF'
export const text = '#333333'
export const grey = '#999999'
export const line = '#E3E3E6'
export const ground = '#F5F5F7'
export const white = '#FFFFFF'

/** The colour thinned with white; a strength of 1 is the colour itself. */
export function soft(colour: string, strength = 0.14): string {
  // How far each part is from white: #FF6800 gives 0, 151 and 255, which at 0.14 become #ffeadb.
  const parts = [1, 3, 5].map((at) => 255 - parseInt(colour.slice(at, at + 2), 16))
  return `#${parts
    .map((part) =>
      Math.round(255 - part * strength)
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`
}
