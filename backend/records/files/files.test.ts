/*
 * Takes uploaded files through their whole life on a running backend: a ticket is asked for, the
 * file is posted with that ticket's token and key, and it is then read back in its various forms.
 * `ticket`, `send` and `read` are these three steps, and `upload` joins the first two where a test
 * only needs a stored file. The tests share one backend, its database and its clock, so what one
 * test stores or advances is there for the next. States that would take gigabytes or an older
 * version to reach are written straight into the database or the folder.
 */
import { existsSync, readdirSync, readlinkSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { db } from '../../core/database'
import { closeAccount, people, startBackend } from '../../testing'
import { createUser, phoneOfNobody } from '../people/users'
import { wantedFile } from './fileHost'
import { removeFile, storedAt, thumbnailOf } from './files'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

/**
 * `more` is spread last and so overrides the defaults; empty paths become "upload" and
 * "attachment". The returned names are the form fields that /upload reads, so the result goes to
 * `send` as it is.
 */
const ticket = async (fileName: string, more = {}) => {
  const target = { attributionId: '1', firstPath: '', secondPath: '', tableName: 'file_rwfkb', fileName, ...more }
  const { token, result } = await backend.call(people.talent, 'POST /sys/file/uploadQiNiu', target)
  return { token, key: result.fileSrc }
}

/**
 * The fields go before the file, because the upload is admitted by key and token. The name
 * "whatever" has no effect: place and suffix were settled by the ticket.
 */
async function send(fields: Record<string, string>, content: BlobPart) {
  const form = new FormData()
  Object.entries(fields).forEach(([name, value]) => form.append(name, value))
  form.append('file', new Blob([content]), 'whatever')
  return (await fetch(`${backend.url}/upload`, { method: 'POST', body: form })).status
}
/**
 * Without `redirect`, fetch follows redirects, and the status is that of the final answer.
 */
const read = (path: string, headers = {}, redirect?: RequestRedirect) =>
  fetch(`${backend.url}/files/${path}`, { headers, redirect })

async function upload(fileName: string, content: BlobPart) {
  const given = await ticket(fileName)
  expect(await send(given, content)).toBe(200)
  return given.key
}

test('a ticket stores one file, once, in its place', async () => {
  const first = await ticket('说明.PDF')
  // '../..' loses every character that is no letter, digit, underscore or hyphen, is then empty
  // and falls back to "upload"; '/etc/' becomes "etc".
  const second = await ticket('b.png', { firstPath: '../..', secondPath: '/etc/' })
  expect(first.key).toMatch(/^upFiles\/upload\/attachment\/\d{8}\/\w{32}\.pdf$/)
  expect(second.key).toMatch(/^upFiles\/upload\/etc\/\d{8}\/\w{32}\.png$/)

  // Key and token have to belong to the same row. None of these refusals uses up the ticket, so
  // `first` still works afterwards.
  expect(await send({ ...first, key: second.key }, 'wrong place')).toBe(400)
  expect(await send({ ...first, key: '../../outside' }, 'wrong place')).toBe(400)
  expect(await send({ key: first.key }, 'no ticket')).toBe(400)
  expect(await send(first, 'text')).toBe(200)
  // Keeping the file has set the ticket's hash to NULL, so the same token finds no row any more.
  expect(await send(first, 'another text')).toBe(400)
  // A ticket is open for an hour from its creation, and 61 minutes is just past that.
  await backend.operate('POST clock', { advance: '61m' })
  expect(await send(second, 'too late')).toBe(400)

  expect(await (await read(`${first.key}-original.jpg`)).text()).toBe('text')
  expect((await read(second.key)).status).toBe(404)
  expect(readdirSync(join(backend.folder, 'files', 'incoming'))).toEqual([])
})

test('what is called a picture and is none stays away', async () => {
  const given = await ticket('照片.JPG')
  expect(await send(given, 'a table, renamed')).toBe(400)
  // The refusal came before the ticket was closed, so it can be used again. The content decides: a
  // GIF signature passes under a name in .jpg.
  expect(await send(given, 'GIF89a')).toBe(200)
})

test('nobody fills the disk on which everybody’s money stands', async () => {
  // All three tickets are taken while there is room, since asking for one checks the limit as
  // well.
  const [full, last, late] = [await ticket('a.mp4'), await ticket('b.mp4'), await ticket('c.mp4')]
  expect(await send(full, 'film')).toBe(200)
  db.run('UPDATE files SET size = ? WHERE file_src = ?', 5 * 1024 ** 3 - 3000, full.key)
  // Three bytes of JPEG signature, without which the still would be ignored, and 1000 more.
  const still = Buffer.concat([Buffer.from('ffd8ff', 'hex'), Buffer.alloc(1000)]).toString('base64')
  expect(await send({ ...last, still }, 'film')).toBe(200)
  // The still has to count. 3000 bytes were free, film and still took 4 + 1003, and 2000 more
  // exceed the limit by at least 7. Were the still left out, nearly 1000 bytes would be free and
  // the next film would fit.
  db.run('UPDATE files SET size = size + 2000 WHERE file_src = ?', full.key)
  expect(await send(late, 'film')).toBe(400)
  const target = { attributionId: '1', firstPath: '', secondPath: '', tableName: 'file_rwfkb', fileName: 'c.mp4' }
  const ask = (who: { id: string }) => backend.call(who, 'POST /sys/file/uploadQiNiu', target)
  expect((await ask(people.talent)).message).toContain('已达上限')
  expect((await ask(people.merchant)).success).toBe(true)
  // Nor by one account after another.
  db.run('UPDATE files SET user_id = ? WHERE file_src = ?', people.newcomer.id, full.key)
  // The row stood 1000 bytes below the limit and now reaches it exactly, so not even the one byte
  // that a ticket asks for is left.
  db.run('UPDATE files SET size = size + 1000 WHERE file_src = ?', full.key)
  closeAccount(people.newcomer)
  // This frees the number for a new account, whose uploads are then summed together with those of
  // the closed one.
  db.update('users', people.newcomer.id, { phone: phoneOfNobody(people.newcomer.id) })
  const again = { id: createUser({ phone: people.newcomer.phone }) }
  expect((await ask(again)).message).toContain('已达上限')
  await backend.operate('POST clock', { advance: '25h' })
  for (const who of [people.talent, again]) expect((await ask(who)).success).toBe(true)
})

test('a photo gets one small copy, which takes its place in tiles once it is there, and goes with it', async () => {
  // Held sideways: 900 wide and 1200 high to whoever looks at it.
  const taken = sharp({ create: { width: 1200, height: 900, channels: 3, background: '#ff6800' } })
  const photo = new Uint8Array(await taken.withMetadata({ orientation: 6 }).jpeg().toBuffer())
  // Redirects are not followed here, so that a 302 to the whole photo can be told from the copy
  // itself.
  const small = async (key: string) => {
    const answer = await read(`${key}-thumbnail`, {}, 'manual')
    const { width, height } = answer.ok ? await sharp(await answer.arrayBuffer()).metadata() : {}
    return [answer.status, answer.headers.get('Cache-Control'), width, height]
  }
  // The redirect must not be cached, or a browser would keep the large photo after the copy
  // exists.
  const whole = [302, 'no-store', undefined, undefined]
  const copy = [200, expect.stringContaining('immutable'), 400, 533]
  const key = await upload('a.jpg', photo)
  // The copy is drawn after the upload was answered, hence the polling. Seen upright the photo is
  // 900 by 1200, so a width of 400 gives a height of 533.
  await expect.poll(() => small(key)).toEqual(copy)

  // As it is with photos of former versions.
  rmSync(storedAt(thumbnailOf(key)))
  expect(new Uint8Array(await (await read(`${key}-thumbnail`)).arrayBuffer())).toEqual(photo)
  await expect.poll(() => small(key)).toEqual(copy)

  // What can't be drawn is tried once, and only what was uploaded at all.
  const broken = await upload('b.gif', 'GIF89a')
  // A few thousand bytes, which would take gigabytes of memory.
  const crafted = sharp({ create: { width: 5100, height: 5100, channels: 3, background: '#fff' } })
  const heavy = await upload('c.png', new Uint8Array(await crafted.png({ progressive: true }).toBuffer()))
  // A failed drawing leaves a file at the copy's place, too, and `makeThumbnail` starts nothing
  // while one is there.
  for (const photo of [broken, heavy]) await expect.poll(() => existsSync(storedAt(thumbnailOf(photo)))).toBe(true)
  for (const other of [broken, heavy, `${key}-thumbnail`, 'upFiles/none.jpg']) expect(await small(other)).toEqual(whole)
  // One each for the photo and the two failures; a fourth would be a copy of the copy. Photos of
  // the earlier tests lie in another day's folder, as the clock has moved on by 25 hours.
  expect(readdirSync(dirname(storedAt(key))).filter((name) => name.endsWith('-thumbnail'))).toHaveLength(3)

  removeFile(key)
  expect(existsSync(storedAt(thumbnailOf(key)))).toBe(false)
  expect((await read(`${key}-thumbnail`)).status).toBe(404)
})

test('players get the parts they ask for', async () => {
  const key = await upload('film.mp4', '0123456789')
  // Ten bytes have the positions 0 to 9. An end beyond them is cut to 9, a start at 10 can't be
  // met, and what is no range at all is ignored and gets the whole file.
  for (const [range, status, text, place] of [
    ['bytes=0-', 206, '0123456789', 'bytes 0-9/10'],
    ['bytes=2-4', 206, '234', 'bytes 2-4/10'],
    ['bytes=8-99', 206, '89', 'bytes 8-9/10'],
    ['bytes=-3', 206, '789', 'bytes 7-9/10'],
    ['bytes=10-', 416, '', 'bytes */10'],
    ['bytes=a-b', 200, '0123456789', null],
  ] as const) {
    const part = await read(key, { Range: range })
    expect([part.status, await part.text(), part.headers.get('Content-Range')], range).toEqual([status, text, place])
  }
})

/**
 * Linux lists the open files of the current process here, so the count relies on the backend
 * running in the same process as the test.
 */
const openFiles = '/proc/self/fd'
test.runIf(existsSync(openFiles))('a player that leaves early leaves no file open', async () => {
  const key = await upload('film.mp4', 'x'.repeat(5_000_000))
  const held = () => readdirSync(openFiles).filter((file) => isOpenAt(join(openFiles, file), key)).length
  // The waits go from 0 to 4 milliseconds in turn, so that players leave at different moments of
  // the answer.
  for (let time = 0; time < 40; time++) {
    const player = new AbortController()
    const asked = fetch(`${backend.url}/files/${key}`, { signal: player.signal }).catch(() => {})
    await new Promise((resolve) => setTimeout(resolve, time % 5))
    player.abort()
    await asked
  }
  await expect.poll(held).toBe(0)
})

/**
 * A descriptor may be closed between the listing and this look at it; readlink then throws, which
 * counts as not open.
 */
const isOpenAt = (file: string, key: string) => {
  try {
    return readlinkSync(file).endsWith(key)
  } catch {
    return false
  }
}

test('a frame of a video is a picture, and an uploaded page never runs', async () => {
  const video = await upload('film.mp4', 'film')
  const cover = video.replace('.mp4', 'compress.jpg')
  // No still was sent with this video, and yet each address of a frame has to answer with some
  // image.
  for (const path of [`${video}?vframe/jpg/offset/1`, `${video}?x=1/vframe/jpg/offset/0`, cover]) {
    expect((await read(path)).headers.get('Content-Type'), path).toMatch(/^image\//)
  }
  expect((await read('upFiles/none.mp4?vframe/jpg/offset/1')).status).toBe(404)

  const shown = await ticket('film.mp4')
  const still = Buffer.from([0xff, 0xd8, 0xff, 0xe0])
  expect(await send({ ...shown, still: still.toString('base64') }, 'film')).toBe(200)
  const frame = await read(`${shown.key}?vframe/jpg/offset/1`)
  expect(frame.headers.get('Content-Type')).toBe('image/jpeg')
  // A still that came with the upload is served byte for byte.
  expect(Buffer.from(await frame.arrayBuffer())).toEqual(still)

  // Sent as a nameless type, as a download and without sniffing, the content is not rendered as a
  // page by a browser.
  for (const name of ['page.html', 'drawing.svg', 'script.js', 'nothing']) {
    const { headers } = await read(await upload(name, '<script>alert(1)</script>'))
    expect(headers.get('Content-Type'), name).toBe('application/octet-stream')
    expect([headers.get('Content-Disposition'), headers.get('X-Content-Type-Options')]).toEqual([
      `attachment; filename*=UTF-8''${name}`,
      'nosniff',
    ])
  }
})

test.each([
  ['a.jpg-thumbnail', '', 'a.jpg', false, true],
  ['a.jpg-original.jpg', '', 'a.jpg', false],
  ['a.jpg-original', '', 'a.jpg', false],
  ['a.jpg-original.jpg.jpg', '', 'a.jpg', false],
  ['a.jpg', '?imageMogr2/thumbnail/!75p', 'a.jpg', false],
  ['a.mp4', '?vframe/jpg/offset/1', 'a.mp4', true],
  ['a.mp4/vframe/jpg/offset/0', '', 'a.mp4', true],
  ['the-original-work.png', '', 'the-original-work.png', false],
])('%s%s means %s', (path, query, file, frame, small = false) =>
  expect(wantedFile(path, query)).toEqual({ path: file, frame, small }),
)

test('no address leads out of the folder', async () => {
  // Shows that there is something to reach one folder up, so that the 404s below mean more than a
  // missing file.
  expect(existsSync(join(backend.folder, 'tarvo.db'))).toBe(true)
  // fetch resolves a plain "../" before sending it, hence the encoded slashes. Node's file
  // functions throw on a null byte, which has to end as a 404 as well.
  for (const path of ['%2e%2e/tarvo.db', '..%2ftarvo.db', '%2e%2e%2ftarvo.db', 'upFiles/..%2f..%2ftarvo.db', 'a%00']) {
    expect((await read(path)).status, path).toBe(404)
  }
})
