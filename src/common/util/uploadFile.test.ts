// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { provideLocalFiles, type LocalFile, type Upload } from '@/platform/localFiles'
import { closeTopOverlay } from '@/platform/overlay'
import { cancelled, PhoneError } from '@/platform/phoneError'
import { chooseAndUpload, uploadToCloudStorage } from './uploadFile'

/** The test set-up is chosen when the app starts. */
vi.hoisted(() => {
  // Hoisted code runs before the imports, so these values are in place when the modules that
  // depend on them load. The inner quotes make the stored text valid JSON.
  localStorage.setItem('environment', '"local"')
  vi.stubEnv('VITE_UPLOAD_URL_TEST', 'https://storage')
  vi.stubEnv('VITE_FILE_HOST_TEST', 'https://files/')
})

/** All that a video has to bring: a box with its index. */
const index = Uint8Array.of(0, 0, 0, 16, ...new TextEncoder().encode('moov'), ...Array<number>(8).fill(0))
const types: Record<string, string> = { png: 'image/png', heic: 'image/heic' }
/** No phone opens the HEIC here. */
const file = (name: string) => {
  // The last four characters without their dot are the lookup key: "a.png" gives "png" and
  // "a.heic" gives "heic". Whatever the table lacks, "a.mov" and "a.zip" too, is typed as an MP4
  // video.
  const type = types[name.slice(-4).replace('.', '')] ?? 'video/mp4'
  return { name, type, path: type === 'image/heic' ? 'broken' : '', file: new File([index], name) } as LocalFile
}
const target = { tableName: 'file_rwfkb', attributionId: '7evaluate' }

/** The servers as the app meets them: a ticket for each file, and a storage that refuses some. */
let tickets: Record<string, unknown>[]
let sent: Upload[]
let refused: string[]
beforeEach(() => {
  vi.useFakeTimers()
  ;[tickets, sent, refused] = [[], [], []]
  // The file name is repeated in `fileSrc`, so an address in a result shows which file it belongs
  // to.
  vi.stubGlobal('fetch', async (_url: string, { body }: { body: string }) => {
    const ticket = JSON.parse(body) as { fileName: string }
    tickets.push(ticket)
    return Response.json({ success: true, code: 200, token: 'one use', result: { fileSrc: `up/${ticket.fileName}` } })
  })
  provideLocalFiles({
    imageInfo: async (path) => (path === 'broken' ? Promise.reject(new Error()) : { path, width: 1, height: 1 }),
    uploadFile(upload) {
      sent.push(upload)
      // A refusal is an answer with status 400, not a rejected promise, so the upload has to look
      // at the status.
      const statusCode = refused.includes(upload.file.name) ? 400 : 200
      let abort = () => {}
      const done = new Promise<{ statusCode: number; data: string }>((resolve, reject) => {
        abort = () => reject(cancelled())
        // "lost.png" never gets an answer. Its promise settles only when somebody calls `abort`.
        if (upload.file.name !== 'lost.png') resolve({ statusCode, data: '{}' })
      })
      return { done, abort }
    },
  })
})
afterEach(() => void vi.unstubAllGlobals())

/**
 * Runs one pick and reads its outcome after so many seconds of fake time. "still open" means that
 * the promise has not settled by then, and a rejection is wrapped in `reason` so that it can't be
 * mistaken for an address.
 */
async function upload(kind: string, picked: string[] | Error, seconds = 1) {
  const choose = async () => (picked instanceof Error ? Promise.reject(picked) : picked.map(file))
  provideLocalFiles({ chooseImage: choose, chooseVideo: choose })
  let outcome: unknown = 'still open'
  void chooseAndUpload(kind, target, 3).then(
    (addresses) => (outcome = addresses),
    (reason) => (outcome = { reason }),
  )
  await vi.advanceTimersByTimeAsync(seconds * 1000)
  return outcome
}

test('pictures go up in the order picked, each with a ticket of its own', async () => {
  // Addresses are joined by commas. A picture's address gains "-original.jpg", while the key it is
  // stored under keeps the plain name.
  expect(await upload('image', ['a.png', 'b.png'])).toBe(
    'https://files/up/a.png-original.jpg,https://files/up/b.png-original.jpg',
  )
  expect(tickets[1]).toEqual({ ...target, firstPath: 'upload', secondPath: 'attachment', fileName: 'b.png' })
  expect(sent[1]).toMatchObject({ url: 'https://storage', formData: { token: 'one use', key: 'up/b.png' } })
})

test('what the storage refused has no address', async () => {
  refused = ['b.png']
  // With a refused file among them, the pick is still open after one second and settles within
  // two. The refused file is then left out and the other keeps its address; only when none is left
  // does the pick reject.
  expect(await upload('image', ['a.png', 'b.png'])).toBe('still open')
  expect(await upload('image', ['a.png', 'b.png'], 2)).toBe('https://files/up/a.png-original.jpg')
  expect(await upload('image', ['b.png'])).toEqual({ reason: '上传失败，请稍后重试' })
  expect(await upload('video', ['a.MP4'], 5)).toBe('https://files/up/a.MP4')
  expect(await upload('video', ['a.mov'])).toEqual({ reason: '上传的视频仅支持MP4格式' })
  // Two, two, one and one file were sent by the picks above. The .mov adds nothing, as it is
  // turned down before any upload starts.
  expect(sent).toHaveLength(6)
})

test('what is too large stays here, and what has vanished since it was picked is named so', async () => {
  const pick = (changes: Partial<LocalFile>) => {
    provideLocalFiles({ chooseVideo: async () => [{ ...file('a.mp4'), ...changes }] })
    return expect(chooseAndUpload('video', target)).rejects
  }
  // One byte above 180 × 1024², so the smallest size that has to be turned down.
  await pick({ size: 180 * 1024 ** 2 + 1 }).toBe('上传视频大于180M，请压缩后再上传！')
  const gone = () => Promise.reject(new DOMException('', 'NotFoundError'))
  // The name and size look normal, and only reading the bytes fails, as with a file that has
  // disappeared after it was picked.
  const lost = Object.assign(new File([index], 'a.mp4'), { slice: () => ({ arrayBuffer: gone }) })
  await pick({ file: lost as unknown as File }).toBe('文件已被删除或改动，请重新选择')
  const archive = { ...file('a.zip'), size: 200 * 1024 ** 2 + 1 }
  // A file that is no video has a limit of its own, 200 × 1024² bytes, and uploadToCloudStorage
  // checks it without any pick before it.
  await expect(uploadToCloudStorage(archive, target)).rejects.toBe('文件不能超过200M，请压缩后再上传')
  expect(sent).toEqual([])
})

test('what has to be made first goes up as it was made, or not at all', async () => {
  const [made, onProgress] = [new File(['x'], 'a.mp4'), vi.fn()]
  // `make` reports that it is complete and then hands over a new File, which must be sent in place
  // of the picked one.
  const make: LocalFile['make'] = async (tell) => (tell(1), made)
  const address = uploadToCloudStorage({ ...file('a.mp4'), make }, target, { onProgress })
  await vi.advanceTimersByTimeAsync(5000)
  expect(await address).toBe('https://files/up/a.mp4')
  // The fake upload reports no progress, so the last call comes from the making: its 1 arrives as
  // 0.5, because the making counts for half of the whole.
  expect([sent[0]!.file.file, onProgress.mock.lastCall]).toEqual([made, [0.5]])
  const none = uploadToCloudStorage({ ...file('a.mp4'), make: async () => undefined }, target)
  await expect(none).rejects.toBe('视频处理失败，请换一个MP4视频')
})

test('a photo that the phone cannot open stays out', async () => {
  expect(await upload('image', ['a.heic', 'b.png'], 2)).toBe('https://files/up/b.png-original.jpg')
  expect(await upload('image', ['a.heic'])).toEqual({ reason: '' })
  // Of the three files picked in both rounds only "b.png" was sent, so the HEIC is held back
  // before the upload and does not stop its neighbour.
  expect(sent).toHaveLength(1)
})

test('a lost answer ends its upload, and only that', async () => {
  // Both lines start a fresh pick. After 99 seconds the lost upload still holds the pick open; by
  // 103 it has been given up, and the picture that did arrive keeps its address.
  expect(await upload('image', ['lost.png', 'a.png'], 99)).toBe('still open')
  expect(await upload('image', ['lost.png', 'a.png'], 103)).toBe('https://files/up/a.png-original.jpg')
})

test.each([
  ['was left by the user', cancelled(), undefined],
  ['is not allowed', new PhoneError('denied'), '您已拒绝授权,如果使用此功能,请先在手机上授权'],
  [
    'needs the camera',
    new PhoneError('chooseImage:fail No Permission', false, 11),
    '需要您的授权才能使用拍摄功能，请到设置中打开相应权限!',
  ],
])('a pick that %s ends there, and the user reads what is in the way', async (_case, reason, told) => {
  expect(await upload('image', reason)).toEqual({ reason: '' })
  // Without a dialog the query gives undefined, which is what a user who simply turned back should
  // see.
  expect(document.querySelector('[role=alertdialog] p')?.textContent).toBe(told)
  closeTopOverlay()
  // Gives the closed dialog time to go, so that the next case does not find its text.
  await vi.advanceTimersByTimeAsync(1000)
})
