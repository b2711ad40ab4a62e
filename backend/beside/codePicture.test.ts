/*
 * Takes the PNG apart by hand and has a decoder read the text back, which checks the file's layout
 * as well as the code.
 */
import { inflateSync } from 'node:zlib'
import decodeQR from 'qr/decode.js'
import { expect, test } from 'vitest'
import { codePicture } from './codePicture'

test('a scanner reads the text in the picture', () => {
  const text = 'https://shop.example/packageShop/pages/product/product?id=1780000000000030001&d=1780000000000000001'
  const png = Buffer.from(codePicture(text).split(',')[1]!, 'base64')
  // The signature takes 8 bytes and IHDR 25, so the length of IDAT stands at 33 and its data
  // begins at 41.
  const side = png.readUInt32BE(16)
  const lines = inflateSync(png.subarray(41, 41 + png.readUInt32BE(33)))
  const width = side / 8 + 1
  const isWhite = (x: number, y: number) => (lines[y * width + 1 + (x >> 3)]! >> (7 - (x & 7))) & 1
  const data = Uint8Array.from({ length: side * side * 4 }, (_, at) =>
    at % 4 === 3 || isWhite((at >> 2) % side, Math.floor(at / 4 / side)) ? 255 : 0,
  )
  expect(decodeQR({ width: side, height: side, data })).toBe(text)
})
