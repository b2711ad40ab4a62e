/*
 * Checks which picked files pass as pictures, with image loading replaced by a fixed answer, and
 * which MP4 files count as complete, using a sample clip and altered copies of it.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { provideLocalFiles, type LocalFile } from './localFiles'
import { isPlayable, problemWithPhoto } from './pictures'

// A known picture kind has to open even where no picture is needed, while an empty kind is tried
// only where one is.
it.each([
  ['image/png', true, true, true],
  ['image/png', false, false, false],
  ['', true, true, true],
  ['', true, false, false],
  ['application/pdf', true, false, false],
  ['application/pdf', false, false, true],
  // Browsers draw it where it was picked, and nowhere else.
  ['image/svg+xml', true, true, false],
])('a file of the kind "%s", where a picture is needed: %s, that opens: %s, can go up: %s', async (...given) => {
  const [type, needed, opens, isFine] = given
  provideLocalFiles({
    imageInfo: async () => (opens ? { path: '', width: 1, height: 1 } : Promise.reject(new Error())),
  })
  expect(!(await problemWithPhoto({ type, path: 'blob:1' } as LocalFile, needed))).toBe(isFine)
})

const clip = readFileSync('src/dev/sample/video.mp4')
/** As phones write it: the pictures first, the index last. */
const recorded = Buffer.concat([clip.subarray(0, 32), clip.subarray(1438), clip.subarray(32, 1430)])

// Cutting 100 bytes leaves an index whose stated size runs past the end. The text's first four
// bytes read as a size far beyond its 27 bytes, so the walk ends.
it.each<[string, Buffer, boolean]>([
  ['with its index first', clip, true],
  ['with its index last', recorded, true],
  ['whose end is missing', recorded.subarray(0, -100), false],
  ['that is a text', Buffer.from('This is not a video at all.'), false],
  ['without any content', Buffer.alloc(0), false],
])('an MP4 file %s', async (_, content, plays) => {
  expect(await isPlayable(new Blob([new Uint8Array(content)]))).toBe(plays)
})
