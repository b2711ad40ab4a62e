import decodeQR from 'qr/decode.js'
import sharp from 'sharp'
import { codePicture } from './codePicture'
import { openPhoto } from './openPhoto'

/** Where the code lies on a picture, in parts of its width and height. */
const spot = { side: 0.32, middle: 0.5, top: 0.6 }

/** The text of the QR code on a picture, or nothing. */
export async function codeText(picture: string) {
  try {
    const readable = (await openPhoto(picture))
      .resize(1200, 1200, { fit: 'inside', withoutEnlargement: true })
      .flatten({ background: '#fff' })
    const { data, info } = await readable.ensureAlpha().raw().toBuffer({ resolveWithObject: true })
    return decodeQR({ ...info, data })
  } catch {
    return ''
  }
}

/** Of a contact card only the code goes on the picture: all of it would leave the code too small to scan. */
async function codeOf(card: string) {
  const text = await codeText(card)
  return text ? sharp(Buffer.from(codePicture(text).split(',')[1]!, 'base64')) : openPhoto(card)
}

/** Writes a picture with the code of a contact card on it. */
export async function drawPromotion(picture: string, card: string, file: string) {
  const base = await openPhoto(picture)
  const { width = 0, height = 0 } = await base.metadata()
  const side = Math.round(width * spot.side)
  const input = await (await codeOf(card)).resize(side, side, { fit: 'contain', background: '#fff' }).toBuffer()
  const left = Math.round(width * spot.middle - side / 2)
  await base
    .composite([{ input, left, top: Math.round(height * spot.top) }])
    .png()
    .toFile(file)
}
