import { open, type FileHandle } from 'node:fs/promises'

/** Parts that hold others, one of which may be a place. */
const around = new Set(['moov', 'trak', 'udta'])
const places = new Set(['\xa9xyz', 'loci'])
/** "+31.2304+121.4737+004.000/", as iPhones write it among other notes. */
const written = /[+-]\d{2,6}(?:\.\d+)?[+-]\d{3,7}(?:\.\d+)?(?:[+-]\d+(?:\.\d+)?)?(?:CRS\w+)?\//g

/** A sound video has some dozens of parts, and notes of a few pages. */
const mostParts = 2000
const longestNotes = 1024 ** 2

async function read(file: FileHandle, at: number, length: number) {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, at)
  return buffer.subarray(0, bytesRead)
}

async function blankNotes(file: FileHandle, from: number, end: number) {
  const notes = (await read(file, from, Math.min(end - from, longestNotes))).toString('latin1')
  const blank = notes.replace(written, (place) => ' '.repeat(place.length))
  if (blank !== notes) await file.write(Buffer.from(blank, 'latin1'), 0, undefined, from)
}

/** Takes out of an MP4 or MOV where it was taken, in place. Whatever else the file is, it stays as it was. */
export async function forgetVideoPosition(path: string) {
  const file = await open(path, 'r+')
  let left = mostParts
  async function go(at: number, end: number) {
    while (at + 8 <= end && left-- > 0) {
      const head = await read(file, at, 16)
      const short = head.readUInt32BE(0)
      const size = short === 1 && head.length === 16 ? Number(head.readBigUInt64BE(8)) : short || end - at
      const [type, from, next] = [head.toString('latin1', 4, 8), at + 8, at + size]
      if (size < 8 || next > end) return
      if (around.has(type)) await go(from, next)
      else if (type === 'meta') await blankNotes(file, from, next)
      else if (places.has(type)) {
        const nothing = Buffer.alloc(Math.min(size - 4, longestNotes))
        nothing.write('free', 'latin1')
        await file.write(nothing, 0, undefined, at + 4)
      }
      at = next
    }
  }
  try {
    await go(0, (await file.stat()).size)
  } finally {
    await file.close()
  }
}
