import { expect, test } from 'vitest'
import { fileThumbnail, hasStill } from './fileThumbnail'

const icon = (name: string) => `/config/defaultIcon/${name}.jpeg`

test.each([
  ['a.jpg', 'a.jpg', false],
  ['a.png-original', 'a.png-original', false],
  ['a.MOV', 'a.MOV?vframe/jpg/offset/1', true],
  ['a.m3u8', icon('DEFAULT'), false],
  ['a.aac', icon('mp3'), false],
  ['a.xls', icon('EXCEL'), false],
  ['a.7z', icon('RAR'), false],
  ['a.txt', icon('DEFAULT'), false],
])('%s looks like %s; a play mark: %s', (address, thumbnail, marked) => {
  expect([fileThumbnail(address), hasStill(address)]).toEqual([thumbnail, marked])
})
