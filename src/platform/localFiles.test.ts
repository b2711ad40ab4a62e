// @vitest-environment happy-dom
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest'
import { provideDevice } from './device'
import { chooseImage, chooseVideo, downloadFile, saveToAlbum, toLocalFile, uploadFile } from './localFiles'
import type { PhoneError } from './phoneError'

const picture = (name: string) => new File(['x'], name, { type: 'image/png' })

describe('picking', () => {
  // Plays the user's answer: files raise `change`, none raise `cancel`. Call it after the pick has
  // begun, since it needs the input in the document, and before awaiting the pick, which waits for
  // this event.
  const answerPicker = (files?: File[]) => {
    const input = document.querySelector<HTMLInputElement>('input[type=file]')!
    if (files) Object.defineProperty(input, 'files', { value: files })
    input.dispatchEvent(new Event(files ? 'change' : 'cancel'))
  }

  test('keeps the order, and no more than were asked for', async () => {
    const picked = chooseImage({ count: 2 })
    // Three files for a count of two, and b before a, so that both sorting by name and a missing
    // limit would show.
    answerPicker(['b.png', 'a.png', 'c.png'].map(picture))
    expect((await picked).map(({ name }) => name)).toEqual(['b.png', 'a.png'])
  })

  test('of several videos makes those of iPhones MP4 files, once they are wanted', async () => {
    const picked = chooseVideo({ count: 3 })
    // The four differ in nothing but their names, so the ending alone marks the second as an
    // iPhone video, in capitals too. The fourth exceeds the count.
    answerPicker(['a.mp4', 'broken.MOV', 'c.mp4', 'd.mp4'].map(picture))
    const [first, second, ...others] = await picked
    expect([first!.name, second!.name, others.length]).toEqual(['a.mp4', 'broken.mp4', 1])
    // Only the renamed file has a `make`. Its content is no video, and `make` then resolves to
    // undefined instead of rejecting.
    expect([first!.make, await second!.make!(() => {})]).toEqual([undefined, undefined])
  })

  test('tells a cancelled pick from a failed one, and leaves nothing behind', async () => {
    const picked = chooseImage()
    answerPicker()
    await expect(picked).rejects.toMatchObject({ cancelled: true })
    expect(document.querySelector('input')).toBeNull()
  })

  // Up to iOS 16.3 the touch itself has to count as cancelling; from 16.4 on, and on Android, the
  // pick goes on waiting for its files.
  test.each([
    ['iPhone; CPU iPhone OS 16_3 like Mac OS X', 'cancelled'],
    ['iPhone; CPU iPhone OS 16_4 like Mac OS X', 'a.png'],
    ['Linux; Android 14; Pixel 8', 'a.png'],
  ])('on %s, a touch of the page before any file has come: %s', async (system, outcome) => {
    vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(`Mozilla/5.0 (${system})`)
    const picked = chooseImage().then(
      ([file]) => file!.name,
      (error: PhoneError) => error.cancelled && 'cancelled',
    )
    document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }))
    // After a cancelled pick the input is gone, and there is nothing left to answer.
    if (document.querySelector('input')) answerPicker([picture('a.png')])
    expect(await picked).toBe(outcome)
    vi.restoreAllMocks()
  })
})

describe('the album', () => {
  const paths = ['a.png', 'b.png'].map((name) => toLocalFile(picture(name)).path)
  // Browsers refuse with this name when sharing doesn't follow closely enough on a tap.
  const notAtTap = Object.assign(new Error(), { name: 'NotAllowedError' })
  afterEach(() => void vi.restoreAllMocks())

  test('of an iPhone is offered all files at once, at a further tap when the first is too long ago', async () => {
    vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X)')
    const share = vi.fn().mockRejectedValueOnce(notAtTap).mockResolvedValue(undefined)
    Object.assign(navigator, { share, canShare: () => true })
    const saving = saveToAlbum(paths)
    // Until the dialog is drawn the query gives null and the click throws, which makes `waitFor`
    // try again.
    await vi.waitFor(() => document.querySelector<HTMLElement>('[role=alertdialog] button:last-child')!.click())
    // False although the second share went through; the downloads further down answer true.
    expect(await saving).toBe(false)
    expect(share.mock.calls.map(([{ files }]) => files.map(({ name }: File) => name))).toEqual([
      ['a.png', 'b.png'],
      ['a.png', 'b.png'],
    ])
  })

  test('is closed to a browser inside another app, which shows what works', async () => {
    // The `wv` marks Android's WebView, a browser inside another app.
    vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (Linux; Android 14; Pixel 8; wv) Chrome/126')
    // The third argument is the file's address on the server. It comes back below as a full
    // address, since a relative one is useless once pasted elsewhere.
    const video = toLocalFile(new File(['x'], 'a.mp4', { type: 'video/mp4' }), '', '/files/a.mp4')
    const saving = saveToAlbum([paths[0]!, video.path])
    const picture = await vi.waitFor(() => document.querySelector('[role=dialog]')!.querySelector('img')!)
    expect(picture.src).toMatch(/^data:image\/png;base64/)
    const copied = vi.fn(async (_text: string) => {})
    // Works although the clipboard function was imported long before: each call looks up the form
    // in place at that moment.
    provideDevice({ setClipboard: copied })
    document.querySelectorAll<HTMLElement>('[role=dialog] button').forEach((button) => button.click())
    expect(await saving).toBe(false)
    expect(copied).toHaveBeenCalledExactlyOnceWith(new URL('/files/a.mp4', location.href).href)
  })

  test('of other phones gets one download after the other', async () => {
    const times: number[] = []
    // Notes the time in place of a real download, so that the gap between the two can be measured.
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => void times.push(performance.now()))
    expect(await saveToAlbum(paths)).toBe(true)
    expect(times).toHaveLength(2)
    expect(times[1]! - times[0]!).toBeGreaterThan(300)
  })
})

describe('moving files', () => {
  let server: Server
  beforeAll(async () => {
    // The played browser tells there of each request that fails.
    vi.spyOn(process.stderr, 'write').mockReturnValue(true)
    server = createServer(async (request, response) => {
      // Breaks the connection without any answer, whereas `/silent` keeps it open until the caller
      // gives up.
      if (request.url === '/gone') return void request.socket.destroy()
      if (request.url === '/silent') return
      let body = ''
      for await (const part of request) body += part
      // Sends the request's body back, so that a test can read the form exactly as it was sent.
      response.writeHead(request.url === '/refused' ? 403 : 200).end(body)
    })
    // Port 0 lets the system pick a free one, which is then read from the server for the page's
    // address.
    await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
    const { happyDOM } = window as unknown as { happyDOM: { setURL(url: string): void } }
    happyDOM.setURL(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`)
  })
  afterAll(() => {
    // `close` alone waits for connections that are still busy, such as one left by `/silent`.
    server.closeAllConnections()
    server.close()
  })
  const upload = (path: string) =>
    uploadFile({ url: path, file: toLocalFile(picture('头像.png')), formData: { key: 'upload/1.png' } })

  test('an upload hands over what the server answered, refusals too', async () => {
    expect((await upload('/refused').done).statusCode).toBe(403)
    const { statusCode, data } = await upload('/taken').done
    expect(statusCode).toBe(200)
    // `[^]*` also runs across line breaks. The pattern demands the key ahead of the file in the
    // form.
    expect(data).toMatch(/name="key"[^]*upload\/1\.png[^]*name="file"; filename="头像\.png"/)
  })

  test('an upload without an answer fails; one that was called off says so', async () => {
    await expect(upload('/gone').done).rejects.toMatchObject({ cancelled: false })
    const { done, abort } = upload('/silent')
    abort()
    await expect(done).rejects.toMatchObject({ cancelled: true })
  })

  // The first name is decoded and loses its query. In the second, `%.p` is no valid escape, on
  // which `decodeURIComponent` throws, so the name has to stay as it is.
  test.each([
    ['/a/%E6%8A%A5%E8%A1%A8.pdf?v=2', '报表.pdf'],
    ['/a/100%.pdf', '100%.pdf'],
  ])('a download of %s is named %s', async (path, name) => {
    expect(await downloadFile(path)).toMatchObject({ statusCode: 200, file: { name } })
  })
})
