/*
 * Checks how a file's kind is told from the end of its address, and how one address is turned into
 * the other forms the storage hands out.
 */
import { expect, test } from 'vitest'
import { addressOf, appendImageProcessing, fileKind, hasPictureForm } from './fileAddress'

const host = 'https://files.example.com/upload'

// The query is cut off first, so "v=2.0" adds no suffix. A design file stays "other" even in its
// picture form, where the address ends in .jpg.
test.each([
  ['A.MP4', 'video'],
  ['.mov', 'video'],
  ['a.png-original.jpg', 'picture'],
  ['a.png-original', 'picture'],
  ['a.jpeg?v=2.0', 'picture'],
  ['a.m4a', 'sound'],
  ['报价.xls', 'sheet'],
  ['a.b.docx', 'document'],
  ['a.rar', 'archive'],
  ['a.psd', 'other'],
  ['a.psd-original.jpg', 'other'],
  ['a', 'other'],
])('%s is told by its end: %s', (name, kind) => {
  expect(fileKind(`${host}/${name}`)).toBe(kind)
})

// Forms are built from the plain address, so asking twice doesn't stack endings. Where a query
// exists already, the frame instruction is joined with a slash.
test.each([
  ['picture', 'a.png', 'a.png-original.jpg'],
  ['picture', 'a.png-original.jpg', 'a.png-original.jpg'],
  ['original', 'a.png-original.jpg', 'a.png-original'],
  ['plain', 'a.png-original.jpg.jpg', 'a.png'],
  ['plain', 'a.png-original.jpg?v=2023', 'a.png?v=2023'],
  ['thumbnail', 'a.png', 'a.png-thumbnail'],
  ['frame', 'a.mp4', 'a.mp4?vframe/jpg/offset/1'],
  ['frame', 'a.mp4?v=2', 'a.mp4?v=2/vframe/jpg/offset/1'],
  ['cover', 'a.mp4.MP4', 'a.mp4compress.jpg'],
] as const)('the %s of %s', (form, name, expected) => {
  expect(addressOf[form](`${host}/${name}`)).toBe(`${host}/${expected}`)
})

test('asks the storage only for what it can draw', () => {
  expect(['a.PSD', 'a.jpg', 'a.mp4', 'a.pdf'].map(hasPictureForm)).toEqual([true, true, false, false])
  expect(addressOf.frame('a.mp4', 0)).toBe('a.mp4?vframe/jpg/offset/0')
  expect(appendImageProcessing('a.jpg', 'imageMogr2/thumbnail/!75p')).toBe('a.jpg?imageMogr2/thumbnail/!75p')
})
