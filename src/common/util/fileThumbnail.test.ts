/*
 * Checks which picture stands for a file in a small frame, and which stored pictures a tile may
 * take in a smaller size. The functions work on the address text alone, so nothing is loaded.
 */
import { expect, test } from 'vitest'
import { fileThumbnail, hasStill, smallPicture } from './fileThumbnail'

/**
 * Starts at the path, so the cases hold only while `$config.fileUrl` puts nothing in front of it.
 */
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

const stored = 'https://tarvo.example/files/upFiles'
// `undefined` triggers the default of `small` below, so these rows expect the address back
// unchanged: it has a query, is no picture, is static, or lies outside `files/upFiles/`.
test.each([
  [`${stored}/upload/a/1.jpg-original.jpg`, `${stored}/upload/a/1.jpg-thumbnail`],
  [`${stored}/upload/a/1.jpg-thumbnail`, `${stored}/upload/a/1.jpg-thumbnail`],
  [`${stored}/upload/a/1.jpg?imageMogr2/thumbnail/!75p`, undefined],
  [`${stored}/upload/a/1.mp4`, undefined],
  [`${stored}/upload/attachment/static/images/tea.png`, undefined],
  ['https://elsewhere.example/1.jpg', undefined],
  ['blob:https://tarvo.example/1', undefined],
  ['', undefined],
])('%s in a tile is %s, or else the same', (address, small = address) => {
  expect(smallPicture(address)).toBe(small)
})
