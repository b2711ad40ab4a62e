import { open } from 'node:fs/promises'
import { crc32 } from 'node:zlib'

const longest = 64 * 1024 * 1024
const pictures = /^(?:\xff\xd8\xff|\x89PNG|RIFF....WEBP|....ftyp(?:hei|mif|avi)|II\*\0|MM\0\*)/s

/** How many bytes a value takes, by the number of its type. */
const sizes = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]
const positionTag = 0x8825

/** Empties the directory in which a camera notes the place, wherever the data of the picture lies. */
function blankDirectory(data: Buffer) {
  const little = data.toString('latin1', 0, 2) === 'II'
  const short = (at: number) => (little ? data.readUInt16LE(at) : data.readUInt16BE(at))
  const long = (at: number) => (little ? data.readUInt32LE(at) : data.readUInt32BE(at))
  const entries = (directory: number) => Array.from({ length: short(directory) }, (_, at) => directory + 2 + at * 12)

  const pointer = entries(long(4)).find((entry) => short(entry) === positionTag)
  if (!pointer) return
  const position = long(pointer + 8)
  for (const entry of entries(position)) {
    const size = (sizes[short(entry + 2)] ?? 0) * long(entry + 4)
    if (size > 4) data.fill(0, long(entry + 8), long(entry + 8) + size)
    data.fill(0, entry, entry + 12)
  }
  data.fill(0, position, position + 2)
}

function blankBlocks(data: Buffer) {
  for (const mark of ['II*\0', 'MM\0*']) {
    for (let at = data.indexOf(mark, 0, 'latin1'); at >= 0; at = data.indexOf(mark, at + 4, 'latin1')) {
      const before = data.toString('latin1', Math.max(at - 8, 0), at)
      if (at && !/exif/i.test(before)) continue
      try {
        blankDirectory(data.subarray(at))
      } catch {
        // Cut off or no such data: then it names no place either.
      }
      // Only this kind has a checksum over it.
      if (before.endsWith('eXIf')) {
        const end = at + data.readUInt32BE(at - 8)
        if (end + 4 <= data.length) data.writeUInt32BE(crc32(data.subarray(at - 4, end)), end)
      }
    }
  }
}

/** The same once more as text, which picture editors add. */
function blankTexts(data: Buffer) {
  for (let at = data.indexOf('exif:GPS'); at >= 0; at = data.indexOf('exif:GPS', at + 8)) {
    const [whole, name = ''] = /^([\w:]+(?:="|='|>))[^"'<]*/.exec(data.toString('latin1', at, at + 200)) ?? ['']
    data.fill(' ', at + name.length, at + whole.length)
  }
}

/** Takes out of a photo where it was made, in place: whoever sees the photo would else know where its sender lives. */
export async function forgetPosition(path: string) {
  const file = await open(path, 'r+')
  try {
    const head = Buffer.alloc(12)
    await file.read(head, 0, 12, 0)
    if (!pictures.test(head.toString('latin1'))) return
    const data = Buffer.alloc(Math.min((await file.stat()).size, longest))
    await file.read(data, 0, data.length, 0)
    const before = crc32(data)
    blankBlocks(data)
    blankTexts(data)
    if (crc32(data) !== before) await file.write(data, 0, data.length, 0)
  } finally {
    await file.close()
  }
}
