import { encodeQR } from 'qr'
import type { Picture } from './shapes'

const edge = 4
const size = 480

/** A QR code that the phone can read from the picture. */
export function code(text: string): Picture {
  const rows = encodeQR(text, 'raw', { border: edge })
  const dark = rows.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? [`M${x} ${y}h1v1h-1z`] : []))).join('')
  const scale = size / rows.length
  return {
    width: size,
    height: size,
    body: `<rect width="${size}" height="${size}" fill="#fff"/><path transform="scale(${scale})" shape-rendering="crispEdges" d="${dark}"/>`,
  }
}
