// @vitest-environment happy-dom
import { createApp, nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import OVideo from './OVideo.vue'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('loads a video that fails once more, and then again for each tap', async () => {
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  const box = document.createElement('div')
  createApp(OVideo, { item: { video_url: 'gone.mp4' } }).mount(box)
  const video = () => box.querySelector('video')!
  async function fail() {
    const failed = video()
    Object.defineProperty(failed, 'error', { value: {} })
    failed.dispatchEvent(new Event('error'))
    await vi.advanceTimersByTimeAsync(60_000)
    return video() !== failed
  }
  async function tap() {
    const failed = video()
    failed.click()
    await nextTick()
    return video() !== failed
  }
  expect([await fail(), await fail(), await tap(), await fail(), await tap()]).toEqual([true, false, true, false, true])
})
