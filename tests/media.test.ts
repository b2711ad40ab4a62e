/*
 * Tries out, in Chromium at the size of a phone, how media and foreign text are shown: the
 * gestures of the viewer, the cleaning of HTML and the display of plain text. One browser serves
 * all tests, but each gets a page of its own, so no zoom or playback carries over. Gestures go
 * through touch, and between them the tests poll the counter or pause, because the next gesture
 * starts from where the last one has left the file.
 */
import { chromium, type Browser, type Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { openDemonstration, openPiece } from './piece'

let browser: Browser
let page: Page
beforeAll(async () => {
  // playwright-core brings no browser with it, so CHROMIUM names the one to start.
  browser = await chromium.launch({ executablePath: process.env.CHROMIUM })
})
// The browser is undefined if its launch has failed, and this hook runs even then.
afterAll(() => browser?.close())
beforeEach(async () => {
  page = await browser.newPage({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })
  page.setDefaultTimeout(10_000)
  // Vitest runs a function returned from beforeEach after the test, also when the test fails.
  return () => page.close()
})

type Fingers = [x: number, y: number][]

/** Puts fingers down and moves them to where they are lifted. */
async function touch(from: Fingers, to = from) {
  // Playwright's own touchscreen can only tap, so drags and two fingers are sent through the
  // DevTools protocol.
  const devices = await page.context().newCDPSession(page)
  // A finger's place in the list is its id, so both lists must name the fingers in the same order.
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', fingers: Fingers) =>
    devices.send('Input.dispatchTouchEvent', { type, touchPoints: fingers.map(([x, y], id) => ({ x, y, id })) })
  await send('touchStart', from)
  // Without a second argument, to is the very same array as from, so no move is sent and the touch
  // is a tap.
  for (let step = 1; to !== from && step <= 6; step++) {
    // A swipe from 320 to 80 advances by 40 a step: 280, 240, 200, 160, 120, 80.
    const between = (start: number, end: number) => start + ((end - start) * step) / 6
    await send(
      'touchMove',
      from.map(([x, y], at) => [between(x, to[at]![0]), between(y, to[at]![1])]),
    )
    await page.waitForTimeout(16)
  }
  // An end carries no points, which lifts all fingers at once.
  await send('touchEnd', [])
}
const swipeLeft = () => touch([[320, 300]], [[80, 300]])

describe('the media viewer', () => {
  const counter = () => page.locator('.viewer footer p').innerText()
  const file = () => page.locator('.shown > .file')
  // A fixed pause for the movement to end; a box measured earlier could have a width in between.
  const settled = () => page.waitForTimeout(400)
  const openAll = async () => {
    await openDemonstration(page, 'MediaViewer')
    await page.getByText('全部文件').tap()
    await expect.poll(counter).toBe('1 / 7')
  }
  const width = async () => Math.round((await file().boundingBox())!.width)

  it('turns by a swipe, zooms by two fingers and by a double tap, and moves what is zoomed before it turns', async () => {
    await openAll()
    await swipeLeft()
    await expect.poll(counter).toBe('2 / 7')
    await settled()

    // The fingers go from 90 to 180 pixels apart around the same middle, x = 195, which is also
    // that of the screen. Twice the distance doubles the file from 390 to 780.
    await touch(
      [
        [150, 400],
        [240, 400],
      ],
      [
        [105, 400],
        [285, 400],
      ],
    )
    await settled()
    expect(await width()).toBe(780)
    await swipeLeft()
    await settled()
    expect(await counter()).toBe('2 / 7')
    // The file is 780 wide on a screen of 390, so its right edge meets the screen's at 390 - 780 =
    // -390. The swipe stops there and doesn't turn, and only the next one, from that edge, does.
    expect(Math.round((await file().boundingBox())!.x)).toBe(-390)
    await swipeLeft()
    await expect.poll(counter).toBe('3 / 7')

    await settled()
    // Two taps without a pause make a double tap. The first pair zooms to 780, the second goes
    // back to 390, and a single tap then closes the viewer.
    for (const _ of [1, 2]) await touch([[200, 300]])
    await settled()
    expect(await width()).toBe(780)
    for (const _ of [1, 2]) await touch([[200, 300]])
    await expect.poll(width).toBe(390)
    await touch([[200, 300]])
    await page.locator('.viewer').waitFor({ state: 'detached' })
  })

  it('silences a sound that is swiped away, and keeps its place', async () => {
    await openAll()
    for (const at of [2, 3, 4, 5]) {
      await swipeLeft()
      await expect.poll(counter).toBe(`${at} / 7`)
    }
    const player = page.locator('.shown .player')
    await player.getByLabel('播放', { exact: true }).tap()
    // Waits for the first second to pass, so that a kept place can be told from a fresh start.
    await player.getByText('00:01').waitFor()
    for (const at of [6, 7]) {
      await swipeLeft()
      await expect.poll(counter).toBe(`${at} / 7`)
    }
    for (const _ of [1, 2]) await touch([[80, 600]], [[320, 600]])
    await expect.poll(counter).toBe('5 / 7')
    // The button offers to play again, so the sound has stopped. Any second from 1 to 9 will do
    // below, as the moment it fell silent isn't fixed.
    await player.getByLabel('播放', { exact: true }).waitFor()
    expect(await player.innerText()).toMatch(/00:0[1-9]/)
  })
})

it('shows text from outside without anything that runs, leaves its box or leads astray', async () => {
  await openPiece(page, `import { cleanHtml } from '@/common/util/outsideHtml'; window.cleanHtml = cleanHtml`)
  const shown = (html: string) =>
    page.evaluate((text) => {
      const { cleanHtml } = window as unknown as { cleanHtml: (html: string, options: object) => Node }
      const box = document.createElement('div')
      // The nodes are read back as markup, which is why a plain & stands as &amp; in the expected
      // strings.
      box.append(cleanHtml(text, { links: true }))
      return box.innerHTML
    }, html)
  // Each pair is an input and its exact result. A form or iframe goes but leaves its text, while
  // svg and style go with all they hold. Of a style, the colour stays and the position doesn't. A
  // bare address becomes a link that ends before 、 or ，.
  for (const [html, expected] of [
    ['<p onclick="x()">a<script>x()</script></p>', '<p>a</p>'],
    ['<a href=" JaVaScript:x()">a</a><a href="/pages_mine/x">b</a>', '<a>a</a><a>b</a>'],
    ['<a href="tel:10086" target="_top">a</a>', '<a href="tel:10086">a</a>'],
    ['<p class="van-overlay" id="app" style="position:fixed;color:red">a</p>', '<p style="color:red">a</p>'],
    ['<p style="background-image:url(https://x.example/spy);margin:-900px">a</p>', '<p style="">a</p>'],
    ['<iframe src="https://x.example"></iframe><form><input name="password">a</form>', 'a'],
    ['<svg><a href="javascript:x()">a</a></svg><style>p{display:none}</style>', ''],
    [
      '<img src="a.png" onerror="x()" width="60%">',
      '<img src="http://pieces.test/files/a.png" width="60%" loading="lazy">',
    ],
    [
      '<table width="9000"><tbody><tr><td width="9000">a</td></tr></tbody></table>',
      '<table><tbody><tr><td>a</td></tr></tbody></table>',
    ],
    [
      '<p style="text-align: center;">a</p><p></p><ol start="3"><li><p>b</p></li></ol>',
      '<p style="text-align:center">a</p><p></p><ol start="3"><li><p>b</p></li></ol>',
    ],
    [
      'www.a.cn/1、www.a.cn/1，完',
      '<a href="http://www.a.cn/1">www.a.cn/1</a>、<a href="http://www.a.cn/1">www.a.cn/1</a>，完',
    ],
    [
      '<p>www.a.cn/?a=1&region=CN</p>',
      '<p><a href="http://www.a.cn/?a=1&amp;region=CN">www.a.cn/?a=1&amp;region=CN</a></p>',
    ],
  ] as const) {
    expect(await shown(html)).toBe(expected)
  }
})

it('shows what was typed into a plain field letter by letter', async () => {
  await openDemonstration(page, 'RichText')
  // Both texts would suffer if they were read as HTML: &reg in the address would become ®, and <b
  // would begin a tag.
  await page.getByRole('link', { name: 'https://www.example.com/note/1?from=app&region=CN' }).waitFor()
  await page.getByText('宽度<b 的三倍。').waitFor()
})
