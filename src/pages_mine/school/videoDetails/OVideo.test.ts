// @vitest-environment happy-dom
import { createApp, nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import OVideo from './OVideo.vue'

// The tests move the clock by up to a minute at a time, which only fake timers make instant.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The box is not attached to the document, so elements have to be looked up in the returned box.
 */
function show(video_url: string) {
  const box = document.createElement('div')
  createApp(OVideo, { item: { video_url } }).mount(box)
  return box
}

it('loads a video that fails once more, and then again for each tap', async () => {
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  const box = show('gone.mp4')
  // Looked up anew on each call, since a reload is recognised by the element having been replaced.
  const video = () => box.querySelector('video')!
  async function fail() {
    const failed = video()
    // The error of a media element is read-only, so it is defined on this one instance; a
    // replacement starts without it.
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
  // The calls run from left to right on one component. The first failure reloads by itself and the
  // second does not; a tap reloads, but the failure after it stays until the next tap, so a tap
  // does not renew the automatic attempt.
  expect([await fail(), await fail(), await tap(), await fail(), await tap()]).toEqual([true, false, true, false, true])
})

it('waits for a tap on a phone that lets nothing start by itself, and then plays aloud', async () => {
  let allowed = false
  let running = false
  // The component sees a video that is paused until a permitted play has set running.
  vi.spyOn(HTMLMediaElement.prototype, 'paused', 'get').mockImplementation(() => !running)
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async () => {
    if (!allowed) throw new DOMException('', 'NotAllowedError')
    running = true
  })
  const box = show('lesson.mp4')
  await vi.advanceTimersByTimeAsync(1000)
  expect(box.querySelector('.middle')).not.toBeNull()
  allowed = true
  box.querySelector('video')!.click()
  await vi.advanceTimersByTimeAsync(1000)
  // The tap must start the video with sound and take the middle element away, which was there
  // while play was refused.
  expect([running, box.querySelector('video')!.muted, box.querySelector('.middle')]).toEqual([true, false, null])
})
