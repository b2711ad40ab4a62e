/*
 * Sends uploads to a small server that hands each request to `receiveFile`, and reads from the
 * answer what became of them. The first callback decides by the ticket, the second reads the file
 * into `arrived`; results and refusals both come back as plain text. `send` posts a complete form,
 * while `start` and `raw` write requests by hand, for forms that break off or stay open. The tests
 * share the server and its folder.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import { connect, type AddressInfo, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { receiveFile, receiveFilesIn } from './receiveFile'
import { refuse } from './refuse'

const folder = mkdtempSync(join(tmpdir(), 'tarvo-incoming-'))
let arrived = ''
const server = createServer((request, response) => {
  receiveFile(
    request,
    ({ ticket }) => {
      // A folder that is gone stands for a full disk: writing there fails as well.
      if (ticket === 'full disk') rmSync(folder, { recursive: true })
      else if (ticket !== 'good') refuse('no ticket')
      return () => {}
    },
    ({ size, path }) => {
      // Latin-1 makes one character of each byte, so the tests can compare bytes as text.
      arrived = readFileSync(path, 'latin1')
      return `kept ${size}`
    },
  ).then(
    (kept) => response.end(kept),
    (refusal: Error) => response.end(refusal.message),
  )
}).listen(0)
const { port } = server.address() as AddressInfo
// The test with the full disk deletes the folder, so those after it need it set up again.
beforeEach(() => receiveFilesIn(folder))
afterAll(() => {
  server.close()
  rmSync(folder, { recursive: true, force: true })
})

async function send(ticket: string, content: number | string) {
  const form = new FormData()
  form.append('ticket', ticket)
  // A number gives that many zero bytes. A string gives one byte per character; as UTF-8, the
  // first bytes of a JPEG would take two each and no longer be recognised.
  form.append(
    'file',
    new Blob([typeof content === 'string' ? Buffer.from(content, 'latin1') : new Uint8Array(content)]),
    'film.mp4',
  )
  return (await fetch(`http://127.0.0.1:${port}`, { method: 'POST', body: form })).text()
}

/**
 * Whatever `length` promises, the body stops inside the file, without a closing boundary.
 */
const start = (length: number) =>
  `POST / HTTP/1.1\r\nHost: x\r\nContent-Type: multipart/form-data; boundary=zz\r\nContent-Length: ${length}\r\n\r\n` +
  '--zz\r\nContent-Disposition: form-data; name="ticket"\r\n\r\ngood\r\n' +
  '--zz\r\nContent-Disposition: form-data; name="file"; filename="a.jpg"\r\n\r\nthe first part'
/**
 * The body is the same for any `length`, so `start(0).length - headLength` is its true size.
 */
const headLength = start(0).indexOf('\r\n\r\n') + 4

/** What the server says to a request that is sent as it stands, until either side ends the line. */
const raw = (request: string, cut = false) =>
  new Promise<string>((resolve) => {
    let answer = ''
    const line = connect(port, '127.0.0.1', () =>
      line.write(request, () => cut && setTimeout(() => line.destroy(), 50)),
    )
    line.on('data', (part) => ((answer += part.toString()), line.end()))
    line.on('error', () => {}).on('close', () => resolve(answer))
  })

test('photos forget where they were made, and other files stay as they are', async () => {
  const text = '<x exif:GPSLatitude="31,13.9N">'
  await send('good', text)
  expect(arrived).toBe(text)
  // Behind the first bytes of a JPEG the same text counts as a photo: the eight characters of the
  // value become eight spaces, and the size stays.
  await send('good', `\xff\xd8\xff\xe1${text}`)
  expect(arrived).toMatch(/^\xff\xd8\xff\xe1<x exif:GPSLatitude=" +">$/)
})

test('a playlist is no video, whatever it is called', async () => {
  // `send` names each file film.mp4, so the refusal has to come from the content.
  expect(await send('good', '#EXTM3U\n#EXTINF:10,\nhttps://stranger.example/a.ts')).toContain('视频无法打开')
})

test('a file that the disk does not take is refused once it has arrived', async () => {
  expect(await send('full disk', 5_000_000)).toBe('文件暂时无法保存，请稍后再试。')
})

test('a form that breaks off in its file harms nobody, and nothing of it stays', async () => {
  // With its true length the request is complete and just the form isn't, so it gets an answer.
  // The next one promises 100,000 bytes and hangs up after 50 ms, before any answer.
  const whole = start(0).length - headLength
  expect(await raw(start(whole))).toContain('上传中断，请重试。')
  expect(await raw(start(100_000), true)).toBe('')
  expect(await send('good', 5)).toBe('kept 5')
  await expect.poll(() => readdirSync(folder)).toEqual([])
})

test('without a ticket nothing is taken', async () => {
  // Almost nothing of the promised 200 MB is ever sent, so this answer can't have waited for the
  // file.
  expect(await raw(start(200_000_000).replace('\r\ngood\r\n', '\r\nbad!\r\n'))).toContain('no ticket')
  expect(readdirSync(folder)).toEqual([])
})

test('only what the app sends beside a file is taken', async () => {
  const form = (fields: Record<string, string>) => {
    const body = new FormData()
    // The file is added last, so the other fields arrive before it.
    for (const [name, value] of Object.entries({ ...fields, file: '' }))
      body.append(name, name === 'file' ? new Blob(['x']) : value)
    return fetch(`http://127.0.0.1:${port}`, { method: 'POST', body }).then((answer) => answer.text())
  }
  expect(await form({ ticket: 'good', still: 'x'.repeat(150_000) })).toBe('kept 1')
  expect(await form({ ticket: 'bad', still: 'x'.repeat(150_000) })).toBe('no ticket')
  expect(await form({ ticket: 'good', other: 'x'.repeat(301) })).toContain('无法识别')
  expect(await form({ ticket: 'good', a: '', b: '', c: '' })).toContain('无法识别')
})

test('one address holds few lines on which no file begins, and keeps out nobody who has one', async () => {
  // All lines come from this machine, so the forwarded address is what tells them apart.
  const from = (address: string) => start(100_000).replace('Host: x', `Host: x\r\nX-Forwarded-For: ${address}`)
  // Cut off before the file's part: the ticket arrives, and then the line just stays open.
  const head = (address: string) => from(address).split('--zz\r\nContent-Disposition: form-data; name="file"')[0]!
  const told: string[] = []
  const hold = (address: string) =>
    new Promise<Socket>((begun) => {
      const line = connect(port, '127.0.0.1', () => line.write(head(address), () => begun(line)))
      line.on('data', (part) => told.push(`${address} ${part.toString().split('\r\n\r\n')[1]}`)).on('error', () => {})
    })
  const held = [await hold('10.1.1.2')]
  for (let more = 50; more; more--) held.push(await hold('10.1.1.1'))
  // The closing boundary adds 8 bytes to the body, and 'the first part' is the 14 that are kept.
  const whole = `${from('10.1.1.1').replace('Content-Length: 100000', `Content-Length: ${start(0).length - headLength + 8}`)}\r\n--zz--`
  expect(await raw(whole)).toContain('kept 14')
  // One of the fifty lines had to give way. The line of the other address is older and still hears
  // nothing.
  await expect.poll(() => told).toEqual(['10.1.1.1 上传超时，请重试。'])
  held.forEach((line) => line.destroy())
})
