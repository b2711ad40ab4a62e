// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest'
import { dropsDownloads, readAgent } from './agent'
import { onNetworkChange } from './device'
import { targetOf } from './outsideApps'

// Underscores in an iPhone's version become dots, and an Android model ends before " Build/". A
// bare "K" is kept as the model, but names no known brand.
test.each([
  [
    'Mozilla/5.0 (iPhone; CPU iPhone OS 17_4_1 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.4 Mobile/15E148 Safari/604.1',
    { platform: 'ios', system: '17.4.1', brand: 'Apple', model: 'iPhone' },
  ],
  [
    'Mozilla/5.0 (Linux; Android 13; vivo V2183A Build/TP1A.220624.014) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/116.0 Mobile Safari/537.36',
    { platform: 'android', system: '13', brand: 'vivo', model: 'vivo V2183A' },
  ],
  [
    'Mozilla/5.0 (Linux; Android 10; K) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/126.0.0.0 Mobile Safari/537.36',
    { platform: 'android', system: '10', brand: '', model: 'K' },
  ],
  [
    'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/126.0.0.0 Safari/537.36',
    { platform: 'web', system: '', brand: '', model: '' },
  ],
])('%s', (agent, phone) => expect(readAgent(agent)).toEqual(phone))

// The rows begin inside the bracket that the template opens. "; wv)" alone is enough on Android;
// MicroMessenger counts only after the name of a phone system, so the Windows row is false.
test.each([
  ['Linux; Android 13; V2183A Build/TP1A; wv) AppleWebKit/537.36 Chrome/116.0 Mobile Safari/537.36', true],
  ['Linux; Android 13; V2183A) AppleWebKit/537.36 Chrome/116.0 MMWEBSDK/1 MicroMessenger/8.0.47', true],
  ['iPhone; CPU iPhone OS 17_4 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148 MicroMessenger/8.0.47', true],
  ['iPhone; CPU iPhone OS 17_4 like Mac OS X) AppleWebKit/605.1.15 Version/17.4 Mobile/15E148 Safari/604.1', false],
  ['Windows NT 10.0) AppleWebKit/537.36 Chrome/116.0 MicroMessenger/7.0.20 WindowsWechat', false],
])('a browser that drops downloads: %s', (agent, drops) => expect(dropsDownloads(`Mozilla/5.0 (${agent}`)).toBe(drops))

describe('addresses that may leave the app', () => {
  // A relative address is resolved against the app's own origin, hence app.test, and a scheme is
  // recognised in capitals too.
  test.each([
    ['https://example.com/a?b=1', 'web', 'example.com'],
    ['/files/a.pdf', 'web', 'app.test'],
    ['tel:400-000-2026', 'call', '400-000-2026'],
    ['WXWORK://jump?x=1', 'app', '企业微信'],
  ])('%s', (address, kind, name) => expect(targetOf(address, 'https://app.test')).toMatchObject({ kind, name }))

  // URL parsers drop leading blanks and line breaks inside a scheme, so the second address means
  // the same as the first and has to be refused like it. "wxwork" without a colon is no scheme at
  // all.
  test.each([
    'javascript:alert(1)',
    ' java\nscript:alert(1)',
    'data:text/html,x',
    'file:///etc/passwd',
    'intent://x#Intent;end',
    'wxwork',
    '',
  ])('not %j', (address) => expect(targetOf(address, 'https://app.test')).toBeUndefined())
})

test('the phone keeps its id when signing out empties the storage and the app starts anew', async () => {
  const start = async () => {
    // Drops the loaded modules, so the next import runs the device module anew as a fresh start
    // would. Without it the second id could simply come from the module's memory.
    vi.resetModules()
    return (await import('./device')).deviceId()
  }
  const id = await start()
  expect(id).toMatch(/^\w{32}$/)
  localStorage.clear()
  // With localStorage emptied and the module new, the id has to come from somewhere that clear()
  // doesn't reach.
  expect(await start()).toBe(id)
})

test('a text that comes too late for its tap is copied at the next one', async () => {
  const { setClipboard } = await import('./device')
  // Refuses the first call and accepts those after it, like a browser that wants a tap.
  const writeText = vi.fn().mockRejectedValueOnce(new Error('not at a tap')).mockResolvedValue(undefined)
  vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue({ writeText } as unknown as Clipboard)
  // Not awaited yet: the promise settles only once the dialog below has been answered.
  const copied = setClipboard('https://a.test')
  // While there is no dialog, the click on null throws and waitFor tries again. The last button
  // confirms.
  await vi.waitFor(() => document.querySelector<HTMLElement>('[role=alertdialog] button:last-child')!.click())
  await copied
  expect(writeText.mock.calls).toEqual([['https://a.test'], ['https://a.test']])
})

describe('a browser inside another app, whose clipboard refuses', () => {
  const clipboard = { writeText: () => Promise.reject(new Error('refused')) }

  test('copies by the old command, and leaves the focus where it was', async () => {
    const { setClipboard } = await import('./device')
    vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue(clipboard as unknown as Clipboard)
    document.body.innerHTML = '<button></button>'
    const button = document.querySelector('button')!
    button.focus()
    const copied: string[] = []
    // The text is read at the moment of the command, as the textarea need not outlast it. push
    // returns the new length, 1, so the command reports success.
    document.execCommand = () => !!copied.push(document.querySelector('textarea')!.value)
    await setClipboard('https://a.test')
    // Selecting the textarea's text may take the focus, so the button has to have it again
    // afterwards.
    expect([copied, document.activeElement === button]).toEqual([['https://a.test'], true])
  })

  test('counts whoever gives no further tap as turned back', async () => {
    const { setClipboard } = await import('./device')
    vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue(clipboard as unknown as Clipboard)
    // With the old command failing as well, the question to the user is what remains.
    document.execCommand = () => false
    const copied = setClipboard('https://a.test')
    // The first button declines, and the copy then fails as cancelled instead of with the
    // clipboard's own refusal.
    await vi.waitFor(() => document.querySelector<HTMLElement>('[role=alertdialog] button:first-child')!.click())
    await expect(copied).rejects.toMatchObject({ cancelled: true })
  })
})

test('a break that is over before anybody hears of it is told all the same', () => {
  const told: boolean[] = []
  const stop = onNetworkChange(({ isConnected }) => told.push(isConnected))
  // Both events fire in one go with nothing awaited between them. A listener told only the final
  // state would miss the break, so both values are expected, in order.
  for (const event of ['offline', 'online']) window.dispatchEvent(new Event(event))
  stop()
  expect(told).toEqual([false, true])
})
