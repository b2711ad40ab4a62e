import { facility } from './facility'
import { chooseImage } from './localFiles'
import { PhoneError } from './phoneError'

export interface Scanner {
  /** The text of a QR code: from a picture on the phone, otherwise from what the camera sees. */
  scanCode(options?: { fromPicture?: string }): Promise<string>
}

/** Large enough for any code that fills a part of a photo, small enough to be read at once. */
const longestSide = 1600

async function readCode(path: string, decode: typeof import('qr/decode.js').default) {
  const image = new Image()
  image.src = path
  await image.decode()
  const scale = Math.min(1, longestSide / Math.max(image.naturalWidth, image.naturalHeight))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(image.naturalWidth * scale)
  canvas.height = Math.round(image.naturalHeight * scale)
  const context = canvas.getContext('2d')!
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  return decode(context.getImageData(0, 0, canvas.width, canvas.height))
}

const browser: Scanner = {
  async scanCode({ fromPicture } = {}) {
    const path = fromPicture ?? (await chooseImage({ count: 1, source: 'camera' }))[0]!.path
    const { default: decode } = await import('qr/decode.js').catch(() => {
      throw new PhoneError('加载失败，请检查网络后重试')
    })
    const text = await readCode(path, decode).catch(() => '')
    if (!text) throw new PhoneError('未识别到二维码')
    return text
  },
}

export const { scanCode, provide: provideScanner } = facility(browser)
