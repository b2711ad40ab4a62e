import { encodeQR } from 'qr'
import { downloadFile, toLocalFile, type LocalFile } from '@/platform/localFiles'

interface Box {
  x: number
  y: number
  width: number
  height: number
}

/** One thing on a poster. Texts are placed by their upper left corner. */
export type PosterPart =
  | (Box & { picture: string })
  | (Box & { code: string })
  | (Box & { fill: string })
  | {
      text: string
      x: number
      y: number
      size: number
      color?: string
      /** A longer text is cut to this width. */
      most?: number
    }

export interface Poster {
  width: number
  height: number
  /** Later ones lie on top. */
  parts: PosterPart[]
}

/** A picture from elsewhere would lock the canvas, so it is fetched as a file first. */
async function load(address: string) {
  const { statusCode, file } = await downloadFile(address)
  if (statusCode !== 200) throw new Error(`${address} answered ${statusCode}`)
  const image = Object.assign(new Image(), { src: file.path })
  await image.decode()
  return image
}

export function cutText(text: string, most: number, widthOf: (text: string) => number) {
  if (widthOf(text) <= most) return text
  let kept = [...text]
  while (kept.length && widthOf(`${kept.join('')}…`) > most) kept = kept.slice(0, -1)
  return `${kept.join('')}…`
}

function drawCode(canvas: CanvasRenderingContext2D, text: string, { x, y, width, height }: Box) {
  const rows = encodeQR(text, 'raw', { border: 1 })
  const side = Math.min(width, height) / rows.length
  canvas.fillStyle = '#fff'
  canvas.fillRect(x, y, width, height)
  canvas.fillStyle = '#000'
  // A little wider than a module, or hairlines would show between them.
  rows.forEach((row, down) =>
    row.forEach(
      (isDark, along) => isDark && canvas.fillRect(x + along * side, y + down * side, side + 0.5, side + 0.5),
    ),
  )
}

/** Draws the parts into one picture. It fails when one of its pictures can't be fetched. */
export async function drawPoster({ width, height, parts }: Poster): Promise<LocalFile> {
  const pictures = await Promise.all(parts.map((part) => ('picture' in part ? load(part.picture) : undefined)))
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, width, height)
  for (const [index, part] of parts.entries()) {
    if ('picture' in part) context.drawImage(pictures[index]!, part.x, part.y, part.width, part.height)
    else if ('code' in part) drawCode(context, part.code, part)
    else if ('fill' in part) {
      context.fillStyle = part.fill
      context.fillRect(part.x, part.y, part.width, part.height)
    } else {
      const { text, x, y, size, color = '#333', most = width - x } = part
      context.font = `${size}px system-ui, sans-serif`
      context.fillStyle = color
      context.textBaseline = 'top'
      context.fillText(
        cutText(text, most, (shown) => context.measureText(shown).width),
        x,
        y,
      )
    }
  }
  const content = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'))
  // Some phones count the memory of forgotten canvases for a long time.
  canvas.width = 0
  if (!content) throw new Error('The poster could not be exported')
  return toLocalFile(content, '海报.png')
}
