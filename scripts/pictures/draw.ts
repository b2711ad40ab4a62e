/** Draws the pictures of the table into their files. A word after the command draws only names that hold it. */
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import sharp from 'sharp'
import { orange } from './colours'
import { box, mark, type Picture } from './shapes'
import { pictures } from './table'

/** Pixels for each length of the app, enough for a screen 1080 pixels wide. */
const fineness = 1.44

function asSvg({ width, height, body }: Picture, scale: number) {
  const pixels = `width="${Math.round(width * scale)}" height="${Math.round(height * scale)}"`
  return `<svg xmlns="http://www.w3.org/2000/svg" ${pixels} viewBox="0 0 ${width} ${height}">${body}</svg>`
}

/** In large pictures a few lost shades save half of the size; small ones need them for their edges. */
const quality = ({ width, shaded }: Picture) => (shaded ? 100 : width > 400 ? 60 : 90)

/** Turns the drawing once round. */
function spin({ width, height, body }: Picture, scale: number) {
  const frames = Array.from({ length: 12 }, (_, step) => {
    const turned = `<g transform="rotate(${step * 30} ${width / 2} ${height / 2})">${body}</g>`
    return Buffer.from(asSvg({ width, height, body: turned }, scale))
  })
  const delay = frames.map(() => 80)
  return sharp(frames, { join: { animated: true } })
    .gif({ delay, loop: 0, colours: 16 })
    .toBuffer()
}

function render(name: string, picture: Picture, scale = fineness) {
  if (name.endsWith('.gif')) return spin(picture, scale)
  const drawing = sharp(Buffer.from(asSvg(picture, scale)))
  if (/\.jpe?g$/.test(name)) {
    return drawing.flatten({ background: '#fff' }).jpeg({ quality: 62, mozjpeg: true }).toBuffer()
  }
  const smallest = { palette: true, dither: 0, effort: 10, compressionLevel: 9 }
  return drawing.png({ ...smallest, quality: quality(picture) }).toBuffer()
}

function write(path: string, content: string | Buffer) {
  const file = fileURLToPath(new URL(`../../public/${path}`, import.meta.url))
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, content)
}

/** What a first visit shows. The back end sends these in a second form, the same to the last shade in fewer bytes. */
const first = /^static\/(images\/(login\/boot-page|guidePage\/)|homeIndex\/(header|banner))/

const wanted = process.argv[2] ?? ''
for (const [name, picture] of Object.entries(pictures)) {
  if (!name.includes(wanted)) continue
  const drawn = await render(name, picture)
  write(name, drawn)
  if (first.test(name)) {
    write(name.replace(/\w+$/, 'webp'), await sharp(drawn).webp({ lossless: true, effort: 6 }).toBuffer())
  }
}

const appMark: Picture = { width: 100, height: 100, body: mark }
write('favicon.svg', asSvg(appMark, 1).replace(/\s*\n\s*/g, ' '))
for (const size of [192, 512]) write(`icon-${size}.png`, await render('.png', appMark, size / 100))
// iPhones paint black what is clear, and round the corners by themselves.
const fullMark: Picture = { ...appMark, body: box(0, 0, 100, 100, 0, orange) + mark }
write('icon-180.png', await render('.png', fullMark, 1.8))
