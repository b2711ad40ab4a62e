// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { LocalFile } from '@/platform/localFiles'
import { provideScanner } from '@/platform/scan'
import { holdsCode, problemWith } from './pickFiles'

const mb = 1024 * 1024

// The size limit is inclusive: 180 MB passes and one more byte doesn't. It holds for videos only,
// so a picture of 300 MB gets through.
test.each<['any' | 'picture' | 'video', string, number, string]>([
  ['video', 'clip.mp4', 180 * mb, ''],
  ['video', 'clip.mp4', 180 * mb + 1, '上传视频大于180M，请压缩后再上传！'],
  ['any', 'clip.MP4', mb, ''],
  ['any', 'clip.mov', mb, '上传的视频仅支持MP4格式'],
  ['any', 'photo.png', 300 * mb, ''],
  ['any', 'contract.pdf', 0, '文件是空的，请换一个文件'],
  ['video', 'photo.png', mb, '请选择视频'],
  ['picture', 'clip.mp4', mb, '请选择图片'],
  ['picture', 'photo.JPG', mb, ''],
])('%s: %s of %i bytes: "%s"', (kind, name, size, problem) => {
  // With an empty type the suffix alone decides the kind, whatever its case.
  expect(problemWith({ name, size, type: '' }, { kind, mp4Only: true })).toBe(problem)
})

// The second text holds the accepted address only in its query, and only the beginning counts.
test.each([
  ['https://work.weixin.qq.com/u/vc1', true],
  ['https://evil.example/?to=https://work.weixin.qq.com/u/vc1', false],
  ['', false],
])('a picture with the code "%s": %s', async (text, accepted) => {
  // An empty text stands for a picture without a code: the scan rejects, and `holdsCode` must
  // answer false instead of failing.
  provideScanner({ scanCode: () => (text ? Promise.resolve(text) : Promise.reject(new Error('no code'))) })
  expect(await holdsCode({ path: 'blob:1' } as LocalFile, ['https://work.weixin.qq.com/'])).toBe(accepted)
})
