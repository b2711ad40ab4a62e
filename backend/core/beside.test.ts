/*
 * Proves that long work in helper processes neither blocks the back end nor lets one user hold up
 * the others. Crafted files and endless inputs keep the helpers busy while a second user goes on
 * asking for something cheap, and the usual wait of that user is measured. The tests share one
 * back end and its helpers, which are started before anything is measured, so that starting them
 * doesn't count as waiting.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { storedAt } from '../records/files/files'
import { people, startBackend } from '../testing'
import { beside } from './beside'
import { db } from './database'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  backend = await startBackend()
  // What is slow only once is over by then.
  for (const user of [people.newcomer, people.talent, people.partner]) await backend.call(user, 'GET /user/getStaff')
  await beside('somebody', 'codePicture', 'first')
})
afterAll(() => backend.stop())

/** How long others have waited for most of their answers meanwhile, in ms. Single ones are late on a busy machine. */
async function usualWait(work: Promise<unknown>) {
  let isDone = false
  const waits: number[] = []
  void work.finally(() => (isDone = true))
  while (!isDone) {
    const asked = performance.now()
    await backend.call(people.newcomer, 'GET /user/getStaff')
    waits.push(performance.now() - asked)
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
  // The middle one of the sorted waits: of five, the one at index 2. There is at least one, since
  // the loop begins before the work can be marked as done.
  return waits.sort((one, other) => one - other)[waits.length >> 1]
}

/** Its position has 65,535 parts, and each is as long as the rest of the file. */
function endlessPhoto(size: number) {
  const data = Buffer.alloc(size, 1)
  data.write('\xff\xd8\xff\xe1__Exif\0\0II*\0', 'latin1')
  // Offsets within Exif data count from here, behind four bytes of markers, two of length and six
  // of the name.
  const block = data.subarray(12)
  block.writeUInt32LE(8, 4)
  block.writeUInt16LE(1, 8)
  block.writeUInt16LE(0x8825, 10)
  block.writeUInt32LE(26, 18)
  block.writeUInt16LE(65_535, 26)
  for (let part = 0; part < 65_535; part++) {
    // The entries follow the two bytes of their count at 26 and take 12 bytes each, so the last
    // ends at 786,448, before the shared data at 900,000. With a size of 9,000,000 each part
    // claims 8,000,000 bytes and ends at 8,900,000, still inside the file.
    const at = 28 + part * 12
    block.writeUInt16LE(7, at + 2)
    block.writeUInt32LE(size - 1_000_000, at + 4)
    block.writeUInt32LE(900_000, at + 8)
  }
  return data
}

async function uploadEndlessPhoto() {
  const place = { tableName: 'file_rwfkb', attributionId: '1', firstPath: '', secondPath: '', fileName: 'photo.jpg' }
  const { token, result } = await backend.call(people.talent, 'POST /sys/file/uploadQiNiu', place)
  const body = new FormData()
  body.append('token', token)
  body.append('key', result.fileSrc)
  body.append('file', new File([endlessPhoto(9_000_000)], 'photo.jpg'))
  // Only the upload itself is left for the returned function, so asking for the token and building
  // the photo aren't measured.
  return async () => {
    const answer = await fetch(`${backend.url}/upload`, { method: 'POST', body })
    // A photo that can't be rid of its position must not stay in the storage.
    expect(existsSync(storedAt(result.fileSrc))).toBe(false)
    return ((await answer.json()) as { error: string }).error
  }
}

/** Whoever looks for a QR code finds its corners everywhere. */
async function uploadEndlessCode() {
  const side = 1000
  const corner = ['1111111', '1000001', '1011101', '1011101', '1011101', '1000001', '1111111', '0000000']
  // One tile of eight by eight is repeated over the whole picture. Its rows have seven characters,
  // so the eighth column finds none and turns white, like the eighth row.
  const pixels = Buffer.from(
    Array.from({ length: side * side }, (_, at) =>
      corner[Math.floor(at / side) % 8]![(at % side) % 8] === '1' ? 0 : 255,
    ),
  )
  const place = 'upFiles/upload/endless.png'
  mkdirSync(dirname(storedAt(place)), { recursive: true })
  writeFileSync(
    storedAt(place),
    await sharp(pixels, { raw: { width: side, height: side, channels: 1 } })
      .png()
      .toBuffer(),
  )
  db.run('UPDATE stores SET personal_wechat_qr_code = ? WHERE user_id = ?', place, people.partner.id)
  const { id } = db.one<{ id: string }>("SELECT id FROM promotion_pictures WHERE grade = '0'")!
  db.update('promotion_pictures', id, { imgUrl: `/files/${place}` })
  const draw = () =>
    backend.call(people.partner, 'POST /boss/member/drainageMaterialImageGeneration', {
      meId: id,
      imgUrl: '',
      type: 'rebuild',
    })
  return async () => {
    // Three drawings are asked for at once to keep more than one helper busy, but only the first
    // has to succeed.
    const [first] = await Promise.all([draw(), draw(), draw()])
    return first.message
  }
}

test.each([
  ['a photo that never ends', uploadEndlessPhoto, /^无法去除这张照片里的拍摄位置/],
  ['a QR code of nothing but corners', uploadEndlessCode, /^操作成功$/],
])(
  '%s keeps nobody else waiting',
  async (_what, prepare, message) => {
    const send = await prepare()
    const answer = send()
    expect(await usualWait(answer)).toBeLessThan(500)
    expect(await answer).toMatch(message)
  },
  90_000,
)

test('work that takes too long or too much memory is refused, and photos don’t wait for it', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const pipe = join(backend.folder, 'pipe')
  // Nobody ever writes to the pipe, so reading it doesn't end until the helper is killed after ten
  // seconds.
  execFileSync('mkfifo', [pipe])
  const slow = [beside('somebody', 'codeText', pipe), beside('somebody', 'codeText', pipe)]
  const photo = join(backend.folder, 'photo.jpg')
  writeFileSync(photo, 'no position')
  // The two endless works fill both places for slow work. The photo can win only because the third
  // helper is kept free of them.
  const first = Promise.race([
    Promise.allSettled(slow).then(() => 'the endless'),
    beside('', 'forgetPosition', photo).then(() => 'the photo'),
  ])
  const outcomes = Promise.allSettled([...slow, beside('', 'forgetPosition', '/dev/zero')])
  expect(await usualWait(outcomes)).toBeLessThan(500)
  const refused = { status: 'rejected', reason: expect.objectContaining({ code: 503 }) }
  expect(await outcomes).toEqual([refused, refused, refused])
  expect(await first).toBe('the photo')
  expect(log).toHaveBeenCalled()
  log.mockRestore()
  // The helpers that were killed have to be replaced, or this would wait for ever.
  expect(await beside('somebody', 'codePicture', 'next')).toMatch(/^data:image/)
}, 90_000)

test('nobody waits for all the slow works of another, who can’t pile them up either', async () => {
  const done: string[] = []
  const cells = Array.from({ length: 10_000 }, (_, at) => [`${at}`])
  const ask = (user: string) =>
    beside(user, 'sheet', 'long', [{ heading: '', width: 9 }], cells).then(() => done.push(user))
  const busy = Array.from({ length: 5 }, () => ask('busy'))
  // The refusal is thrown at once and not as a rejected promise, so nothing is awaited here. Works
  // accepted before it join the list and are awaited below.
  expect(() => Array.from({ length: 5 }, () => busy.push(ask('busy')))).toThrow('您还有文件正在处理')
  await Promise.all([...busy, beside('other', 'codePicture', 'short').then(() => done.push('other'))])
  // At most two works of the busy user may end first, as many as run at a time; then it is the
  // other user's turn.
  expect(done.indexOf('other')).toBeLessThan(3)
})
