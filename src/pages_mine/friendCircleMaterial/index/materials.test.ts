/*
 * Checks the tidying of filter options, the reading of both media forms and the message after
 * saving.
 */
import { expect, it } from 'vitest'
import { cleanOptions, mediaOf, savedText } from './materials'

// The sort "2" is compared as a number, and the option without a name is shown by its value, "3".
it('options without a value are dropped, and equal places keep their order', () => {
  const options = [
    { value: 3, sort: '2' },
    { value: '1', name: '新品', sort: 1 },
    { value: null, name: '坏' },
    { value: '2', name: '优惠', sort: 1 },
  ]
  expect(cleanOptions(options)).toEqual([
    { value: '1', name: '新品' },
    { value: '2', name: '优惠' },
    { value: '3', name: '3' },
  ])
})

it('tells videos from pictures by their kind, or in the older form by their suffix', () => {
  expect(mediaOf({ media: ['a.MP4?v=1', 'b.jpg'] })).toEqual([
    { src: 'a.MP4?v=1', isVideo: true },
    { src: 'b.jpg', isVideo: false },
  ])
  // The first listed entry has no address and takes "a.jpg" from the same place in the older list;
  // the third finds none and is dropped.
  expect(mediaOf({ media: ['a.jpg'], media_list: [{ type: 1 }, { src: 'c', type: 2 }, {}] })).toEqual([
    { src: 'a.jpg', isVideo: false },
    { src: 'c', isVideo: true },
  ])
})

it.each([
  [[1, 1, 0], [], '已保存2张图片、1个失败'],
  [[1], [1], '已保存1张图片、1个视频'],
  [[0], [0], '保存失败，请检查网络后重试'],
])('pictures %o and videos %o', (pictures, videos, text) => {
  // A 1 stands for a saved file and a 0 for a failed one; the second list holds the videos.
  const files = [pictures, videos].flatMap((kind, at) => kind.map((saved) => ({ isVideo: at === 1, saved: !!saved })))
  expect(savedText(files)).toBe(text)
})
