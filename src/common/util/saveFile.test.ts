// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { provideLocalFiles, type LocalFile } from '@/platform/localFiles'
import { saveFile } from './saveFile'

const done: string[] = []
let statusCode = 200

beforeEach(() => {
  vi.useFakeTimers()
  done.length = 0
  statusCode = 200
  // Only what reaches the album or the viewer is noted in `done`. `push` returns the new length,
  // so `!!` makes the album answer true.
  provideLocalFiles({
    downloadFile: async (path) => ({ statusCode, file: { path } as LocalFile }),
    saveToAlbum: async (paths) => !!done.push(`album ${paths.join()}`),
    keepFile: async (path) => path,
    openDocument: async (path) => void done.push(`opened ${path}`),
  })
})
afterEach(() => vi.useRealTimers())

const saved = async (address: string) => {
  await saveFile(address)
  // downFile opens the document from a timer that saveFile does not wait for, so the timers must
  // run before `done` is read.
  await vi.runAllTimersAsync()
  return done.join()
}

test.each([
  ['/a.png-original.jpg', 'album /a.png'],
  ['/a.MP4', 'album /a.MP4'],
  ['/a.m3u8', 'opened /a.m3u8'],
  ['/a.pdf', 'opened /a.pdf'],
])('%s is saved as it was uploaded, where its kind belongs', async (address, expected) => {
  expect(await saved(address)).toBe(expected)
})

test('what the storage sends in place of a file is not saved as one', async () => {
  // The fake still hands over a file with this status, so only the check of the status keeps it
  // out.
  statusCode = 404
  expect(await saved('/a.png')).toBe('')
  expect(await saved('/a.pdf')).toBe('')
})
