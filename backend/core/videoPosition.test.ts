/*
 * Builds tiny MP4 files as latin1 strings, runs `forgetVideoPosition` over them on disk and
 * compares every byte of what is left. One test expects noted places to be blanked, the other
 * expects odd files back unchanged.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { forgetVideoPosition } from './videoPosition'

const folder = mkdtempSync(join(tmpdir(), 'tarvo-videos-'))
afterAll(() => rmSync(folder, { recursive: true }))

const part = (type: string, ...inner: string[]): string => {
  const size = Buffer.alloc(4)
  // The size counts its own four bytes and the four of the type, so an empty part says 8.
  size.writeUInt32BE(8 + inner.join('').length)
  return size.toString('latin1') + type + inner.join('')
}
const place = '+31.2304+121.4737/'

async function after(video: string) {
  const path = join(folder, 'video.mp4')
  writeFileSync(path, Buffer.from(video, 'latin1'))
  await forgetVideoPosition(path)
  return readFileSync(path, 'latin1')
}

test('a video forgets where it was taken, wherever its phone has noted it, and nothing else', async () => {
  const film = (android: string, iphone: string) =>
    part('ftyp', 'isom') +
    part('mdat', `a film that says ${place}`) +
    part('moov', part('mvhd', 'head'), part('trak', part('udta', android)), part('meta', part('ilst', iphone)))
  // A place becomes a `free` part of the same size, here 4 + 18 bytes after its head, so that
  // nothing behind it moves.
  const nothing = part('free', '\0'.repeat(4 + place.length))
  expect(await after(film(part('\xa9xyz', `\0\x12\x15\xc7${place}`), `${place} iPhone`))).toBe(
    film(nothing, `${' '.repeat(place.length)} iPhone`),
  )
})

// The last two are a `udta` with four bytes inside, too few for the head of a part, and 5000
// parts, more than the 2000 that are looked at.
test.each(['', 'no video at all', part('moov', part('udta', '\0\0\0\x01')), part('free').repeat(5000)])(
  'whatever else has arrived stays as it was: %#',
  async (file) => expect(await after(file)).toBe(file),
)
