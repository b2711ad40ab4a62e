import { crc32, deflateSync } from 'node:zlib'
import { encodeQR } from 'qr'

/** Dots along each module of the code. */
const scale = 8
/** Scanners need a white edge of four modules. */
const edge = 4

function chunk(kind: string, content: Buffer) {
  const named = Buffer.concat([Buffer.from(kind), content])
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(content.length)
  sum.writeUInt32BE(crc32(named))
  return Buffer.concat([length, named, sum])
}

/** A text as a QR code: a black and white PNG, as a "data:" address, which any page shows and any canvas draws. */
export function codePicture(text: string) {
  const rows = encodeQR(text, 'raw', { border: edge })
  const side = rows.length * scale
  const head = Buffer.alloc(13)
  head.writeUInt32BE(side, 0)
  head.writeUInt32BE(side, 4)
  head[8] = 1
  // Eight dots are a byte, so each module is one: 0 black, 255 white. A zero begins every line.
  const lines = rows.flatMap((row) => {
    const line = Buffer.from([0, ...row.map((isDark) => (isDark ? 0 : 255))])
    return Array.from({ length: scale }, () => line)
  })
  const parts = [chunk('IHDR', head), chunk('IDAT', deflateSync(Buffer.concat(lines))), chunk('IEND', Buffer.alloc(0))]
  const png = Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), ...parts])
  return `data:image/png;base64,${png.toString('base64')}`
}
