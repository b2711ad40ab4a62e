/*
 * Writes photos into a temporary folder, has the place removed from them and looks at the bytes
 * that are left. Small made-up pictures show that nothing else is lost, and crafted files that the
 * work stays bounded.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, expect, test } from 'vitest'
import { forgetPosition } from './photoPosition'

const folder = mkdtempSync(join(tmpdir(), 'tarvo-photos-'))
afterAll(() => rmSync(folder, { recursive: true }))

const place = {
  GPSLatitudeRef: 'N',
  GPSLatitude: '31/1 13/1 5599/100',
  GPSLongitudeRef: 'E',
  GPSLongitude: '121/1 28/1 1234/100',
}

test.each(['jpeg', 'png', 'webp'] as const)('a %s forgets where it was made, and nothing else', async (format) => {
  const path = join(folder, format)
  const picture = sharp({ create: { width: 40, height: 30, channels: 3, background: '#ff6800' } })
  const exif = { IFD0: { Orientation: '6', Make: 'Phone' }, IFD3: place }
  writeFileSync(path, await picture.withExif(exif).withMetadata({ orientation: 6 }).toFormat(format).toBuffer())
  // EXIF keeps a fraction as two 32-bit numbers, here with the low byte first: 5599/100 is df 15
  // 00 00 64 00 00 00.
  const holds = (value: number) => {
    const bytes = Buffer.alloc(8)
    bytes.writeUInt32LE(value)
    bytes.writeUInt32LE(100, 4)
    return readFileSync(path).includes(bytes)
  }
  // Without this the same check after the removal would prove nothing.
  expect([holds(5599), holds(1234)]).toEqual([true, true])
  const pixels = await sharp(path).raw().toBuffer()

  await forgetPosition(path)
  expect([holds(5599), holds(1234)]).toEqual([false, false])
  // Failing on mere warnings brings out damage that a lenient reader would pass over.
  const { orientation, exif: left } = await sharp(path, { failOn: 'warning' }).metadata()
  expect([orientation, left?.includes('Phone')]).toEqual([6, true])
  expect((await sharp(path, { failOn: 'warning' }).raw().toBuffer()).equals(pixels)).toBe(true)
})

test('the place goes out of texts too', async () => {
  const photo = join(folder, 'photo')
  const text = '<x exif:GPSLatitude="31,13.9N" a="b"><exif:GPSLongitude>121,28.2E</exif:GPSLongitude>'
  writeFileSync(photo, Buffer.concat([Buffer.from([0xff, 0xd8, 0xff, 0xe1]), Buffer.from(text)]))
  await forgetPosition(photo)
  expect(readFileSync(photo, 'latin1').slice(4).replace(/ +/g, ' ')).toBe(
    '<x exif:GPSLatitude=" " a="b"><exif:GPSLongitude> </exif:GPSLongitude>',
  )
})

// The 2,000,003 bytes hold 250,000 marks. The allowance is the size plus 64 × 1024, and each mark
// costs 1024, so the 2,018th is refused.
test.each(['EXIFII*\0', 'exif:GPS'])('a file full of “%s” is refused instead of being gone through', async (place) => {
  const photo = join(folder, 'crafted')
  writeFileSync(photo, Buffer.concat([Buffer.from([0xff, 0xd8, 0xff]), Buffer.alloc(2e6, place, 'latin1')]))
  const start = performance.now()
  await expect(forgetPosition(photo)).rejects.toThrow('无法去除')
  expect(performance.now() - start).toBeLessThan(2000)
})
