// @vitest-environment happy-dom
import { createApp, h, nextTick, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { late } from './late'

const Part = () => h('p', 'here')

/** Its first two requests are lost. */
const cutLine = () => {
  // Counts down at each request: 2 and 1 are refused, the third gets the part.
  let lost = 2
  return vi.fn(async () => (lost-- > 0 ? Promise.reject(new Error('no line')) : { default: Part }))
}
function draw(render: () => unknown) {
  const place = document.createElement('div')
  createApp({ render }).mount(place)
  return place
}
const settle = () => new Promise((done) => setTimeout(done))

it('a popup whose code got lost closes, and the next tap asks for it again', async () => {
  const load = cutLine()
  const Popup = late(load)
  const show = ref(false)
  const place = draw(() => h(Popup, { show: show.value, 'onUpdate:show': (now: boolean) => void (show.value = now) }))
  await settle()
  // The request made at mounting has failed by now, but silently, because `show` is still false.
  expect(document.body.textContent).not.toContain('加载失败')
  show.value = true
  await settle()
  // Second loss, this time after a tap: the popup sets `show` back to false itself, which lets the
  // next change to true fetch again.
  expect([show.value, document.body.textContent]).toEqual([false, expect.stringContaining('加载失败')])
  show.value = true
  await settle()
  expect([show.value, place.textContent]).toEqual([true, 'here'])
})

it('what stands in the page offers to try again in its place', async () => {
  const Editor = late(cutLine())
  const place = draw(() => h(Editor))
  // Round one meets the loss from mounting, round two the loss from the first click; the second
  // click brings the part.
  for (const _ of [1, 2]) {
    await settle()
    expect(place.textContent).toContain('点击重试')
    place.querySelector('button')!.click()
    await nextTick()
  }
  await settle()
  expect(place.textContent).toBe('here')
})
