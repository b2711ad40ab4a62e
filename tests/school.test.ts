/*
 * Checks what people watch and read in the app: a course that is liked, the feed of videos on the
 * square, and an article opened from a message. Playback is judged by the video elements
 * themselves: `running` lists those that aren't paused and tells silent from loud. For the square,
 * `refuseSound` first gives the browser a phone's rule on sound. Likes are compared with the
 * number shown before, so the journeys don't depend on a fixed count.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { people, top, useApp } from './app'

const app = useApp()
const tab = (page: Page, name: string) => top(page).getByRole('tab', { name, exact: true }).tap()
const card = (page: Page, title: string) => top(page).getByRole('button').filter({ hasText: title })

/** For each video that runs, whether one hears it. */
const running = (page: Page) =>
  page
    .locator('video')
    .evaluateAll((videos) =>
      (videos as HTMLVideoElement[]).filter(({ paused }) => !paused).map(({ muted }) => (muted ? 'silent' : 'loud')),
    )

/** Phones play nothing aloud before the user has touched the app; the browser of the tests is less strict. */
function refuseSound() {
  // The browser's own method is kept, as the replacement has to call it with the video as `this`.
  const play = HTMLMediaElement.prototype.play
  let touched = false
  // Listens in the capture phase, so the touch is noted before the app's own handlers on the page
  // start a video, and even if they stop the event.
  addEventListener('pointerup', () => void (touched = true), true)
  HTMLMediaElement.prototype.play = function () {
    // A muted video may play at any time. One with sound is rejected with the error that browsers
    // give for refused autoplay, so the app has to handle it.
    return this.muted || touched ? play.call(this) : Promise.reject(new DOMException('', 'NotAllowedError'))
  }
}

it('a talent finds a course, watches and likes it, and the list counts the like', async () => {
  const { page, errors, close } = await app.phoneOf(people.talent)
  await page.goto('/pages/tabBar/mineIndex')
  await top(page).getByText('Tarvo学堂').tap()
  await tab(page, '推广销售')
  await card(page, '怎样和陌生顾客开口').waitFor()
  await top(page).getByRole('button', { name: '牛人课堂' }).tap()
  const first = card(page, '我的第一单')
  // The likes are the digits that end the card's text. A card without any would stop the test
  // here.
  const before = Number(/(\d+)\s*$/.exec(await first.innerText())![1])
  await first.tap()
  await expect.poll(() => running(page)).toEqual(['loud'])
  await top(page).getByRole('button', { name: '点赞' }).tap()
  await top(page)
    .getByText(`${before + 1}`, { exact: true })
    .waitFor()
  await top(page).getByRole('button', { name: '返回' }).tap()
  // The list must show the new number on return, without being reloaded.
  await expect.poll(() => first.innerText()).toContain(`${before + 1}`)

  await tab(page, '设计制作')
  // What an article needs beside its words is lost with the line, and there when that is back.
  await page.route('**/outsideHtml*', (route) => route.abort(), { times: 1 })
  await card(page, '海报排版').tap()
  await top(page).getByRole('heading', { name: '海报排版的五个常见错误' }).waitFor()
  // Going offline and back makes the browser announce that the line is there again, which is the
  // app's occasion to ask once more for what was lost.
  for (const isOff of [true, false]) await page.context().setOffline(isOff)
  // `getAttribute` waits for the video to appear, so this passes only after the lost part has
  // come.
  expect(await top(page).locator('video').getAttribute('poster')).toContain('/files/upFiles/')
  expect(errors).toEqual([])
  await close()
})

it('one video of the square plays at a time, and the first touch brings its sound', async () => {
  const { page, errors, close } = await app.phoneOf(people.talent)
  // Has to be added before the page is opened: it takes effect from the next document on, ahead of
  // the app's own scripts.
  await page.addInitScript(refuseSound)
  await page.goto('/pages/tabBar/squareIndex')
  await expect.poll(() => running(page)).toEqual(['silent'])
  // The label changes between 播放 and 暂停 with the video's state, so both are accepted and the same
  // locator serves for every tap.
  const current = top(page)
    .getByRole('button', { name: /^(播放|暂停)$/ })
    .first()
  await current.tap()
  // The first tap only turns the sound on. The video keeps running, and it takes the second tap to
  // pause it.
  await expect.poll(() => running(page)).toEqual(['loud'])
  await current.tap()
  await expect.poll(() => running(page)).toEqual([])
  await top(page).evaluate((feed) => feed.scrollBy(0, innerHeight))
  // One screen further the next video starts by itself, with sound, since the user has touched the
  // app. The list has one entry, so the paused one stays paused.
  await expect.poll(() => running(page)).toEqual(['loud'])
  await top(page).getByText('@老街探店').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('a partner reads an article from a message, and likes it where the shop in WeChat knows them', async () => {
  const { page, errors, close } = await app.phoneOf(people.partner)
  // The value is stored as JSON, so the quotes belong to it.
  await page.addInitScript(() => localStorage.setItem('user_openid', '"reader"'))
  await page.goto('/pages/tabBar/message/index')
  await top(page).getByPlaceholder('请输入关键字搜索').fill('先读一遍')
  await top(page).getByRole('button', { name: '搜索', exact: true }).tap()
  await top(page).getByText('先读一遍再转给客户').tap()
  await top(page).getByRole('button', { name: '读文章' }).tap()
  await top(page).getByText('原价￥168.00').waitFor()
  const like = top(page).getByRole('button', { name: '点赞' })
  const before = Number(await like.innerText())
  await like.tap()
  await expect.poll(() => like.innerText()).toBe(`${before + 1}`)
  expect(errors).toEqual([])
  await close()
})
