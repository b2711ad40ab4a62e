/*
 * Runs selectPictures against mocked pick and upload functions and compares both the value it
 * resolves to and the title of the notice it shows. One table of rows covers success, a picture
 * above the limit, a refused upload and a pick the user breaks off.
 */
import { expect, test, vi } from 'vitest'
import { chooseImage, uploadFile, type LocalFile } from '@/platform/localFiles'
import { showToast } from '@/platform/overlay'
import { cancelled } from '@/platform/phoneError'
import { selectPictures } from './selectPictures'

vi.mock('@/platform/localFiles')
vi.mock('@/platform/overlay')

const picture = (size: number) => ({ size }) as LocalFile
const answer = (statusCode: number, data: string) => ({ done: Promise.resolve({ statusCode, data }), abort: () => {} })

test.each([
  ['two pictures', [1, 2], answer(200, '{"data":"a.png"}'), { array: ['a.png', 'a.png'] }, undefined],
  ['one above 10 MB', [1, 11e6], answer(200, '{}'), { show: false }, '照片大小不能超过10M！'],
  ['a server that refuses', [1], answer(500, '{"data":"a.png"}'), { show: false }, '上传失败，请检查网络或稍后重试。'],
  ['no pick', undefined, answer(200, '{}'), { show: false }, '您还未选择照片'],
])('%s', async (_name, sizes, uploaded, expected, notice) => {
  // Forgets the toasts of the row before, whose title lastCall would otherwise still hold in a row
  // that expects none.
  vi.mocked(showToast).mockReset()
  if (sizes) vi.mocked(chooseImage).mockResolvedValueOnce(sizes.map(picture))
  else vi.mocked(chooseImage).mockRejectedValueOnce(cancelled())
  vi.mocked(uploadFile).mockReturnValue(uploaded)
  expect(await selectPictures(9, '/upload')).toEqual(expected)
  expect(vi.mocked(showToast).mock.lastCall?.[0].title).toBe(notice)
})
