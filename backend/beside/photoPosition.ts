import { readFile, writeFile } from 'node:fs/promises'
import { crc32 } from 'node:zlib'
import { Refusal, refuse } from '../core/refuse'

/** How many bytes a value takes, by the number of its type. */
const sizes = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]
const positionTag = 0x8825
/** What looking at a place costs that only seems to hold something. No photo has more than a few of them. */
const perPlace = 1024

/**
 * Parts of a sound photo don't overlap. A crafted one names the same bytes over and over, and would be worked on for
 * minutes: more than its size is never gone through.
 */
function allowance(left: number) {
  return (bytes: number) => {
    left -= bytes
    if (left < 0) refuse('无法去除这张照片里的拍摄位置，请换一张照片，或截图后再上传。')
  }
}

/** Empties the directory in which a camera notes the place, wherever the data of the picture lies. */
function blankDirectory(data: Buffer, spend: (bytes: number) => void) {
  const little = data.toString('latin1', 0, 2) === 'II'
  const short = (at: number) => (little ? data.readUInt16LE(at) : data.readUInt16BE(at))
  const long = (at: number) => (little ? data.readUInt32LE(at) : data.readUInt32BE(at))
  function* entries(directory: number) {
    const count = short(directory)
    for (let entry = 0; entry < count; entry++) {
      spend(12)
      yield directory + 2 + entry * 12
    }
  }
  function positionDirectory() {
    for (const entry of entries(long(4))) if (short(entry) === positionTag) return long(entry + 8)
  }
  const position = positionDirectory()
  if (!position) return
  for (const entry of entries(position)) {
    const size = (sizes[short(entry + 2)] ?? 0) * long(entry + 4)
    const start = long(entry + 8)
    const end = Math.min(start + size, data.length)
    if (size > 4 && start < end) {
      spend(end - start)
      data.fill(0, start, end)
    }
    data.fill(0, entry, entry + 12)
  }
  data.fill(0, position, position + 2)
}

function blankBlocks(data: Buffer, spend: (bytes: number) => void) {
  for (const mark of ['II*\0', 'MM\0*']) {
    for (let at = data.indexOf(mark, 0, 'latin1'); at >= 0; at = data.indexOf(mark, at + 4, 'latin1')) {
      const before = data.toString('latin1', Math.max(at - 8, 0), at)
      if (at && !/exif/i.test(before)) continue
      spend(perPlace)
      try {
        blankDirectory(data.subarray(at), spend)
      } catch (error) {
        if (error instanceof Refusal) throw error
        // Cut off or no such data: then it names no place either.
      }
      // Only this kind has a checksum over it.
      if (before.endsWith('eXIf')) {
        const end = at + data.readUInt32BE(at - 8)
        if (end + 4 <= data.length) {
          spend(end - at)
          data.writeUInt32BE(crc32(data.subarray(at - 4, end)), end)
        }
      }
    }
  }
}

/** The same once more as text, which picture editors add. */
function blankTexts(data: Buffer, spend: (bytes: number) => void) {
  for (let at = data.indexOf('exif:GPS'); at >= 0; at = data.indexOf('exif:GPS', at + 8)) {
    spend(perPlace)
    const [whole, name = ''] = /^([\w:]+(?:="|='|>))[^"'<]*/.exec(data.toString('latin1', at, at + 200)) ?? ['']
    data.fill(' ', at + name.length, at + whole.length)
  }
}

/** Takes out of a photo where it was made, in place: whoever sees the photo would else know where its sender lives. */
export async function forgetPosition(path: string) {
  const data = await readFile(path)
  const before = crc32(data)
  const spend = allowance(data.length + 64 * perPlace)
  blankBlocks(data, spend)
  blankTexts(data, spend)
  if (crc32(data) !== before) await writeFile(path, data)
}
