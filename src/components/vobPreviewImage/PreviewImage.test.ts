// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { openMedia, previewFile } from './openMedia'
import PreviewImage from './PreviewImage.vue'

// The rest of the module stays real, as previewFile is needed below. The replaced openMedia
// resolves at once, like a viewer that is closed immediately.
vi.mock('./openMedia', async (original) => ({ ...(await original<object>()), openMedia: vi.fn(async () => {}) }))
// The mock is shared, and calls from an earlier case would break the exact count.
beforeEach(() => vi.mocked(openMedia).mockClear())

const files = ['a.jpg', 'b.mp4', 'c.jpg', 'd.jpg', 'e.jpg'].map(previewFile)
const mount = () =>
  createApp(PreviewImage, { fileList: files }).mount(document.createElement('div')) as InstanceType<typeof PreviewImage>

// A number, its digits or an address choose the file: 'c.jpg' is at 2. 7 lies past the five files
// and gives 0, and an unlisted address is opened alone.
test.each([
  [2, files, 2],
  ['2', files, 2],
  ['c.jpg', files, 2],
  [7, files, 0],
  ['elsewhere.jpg', ['elsewhere.jpg'], 0],
])('opened with %s', async (which, list, position) => {
  const viewer = mount()
  viewer.open(which)
  await nextTick()
  expect(openMedia).toHaveBeenCalledExactlyOnceWith(list, position, expect.anything())
})

test('opens by its fields too, not for an empty address, and can be opened again', async () => {
  const viewer = mount()
  viewer.open('')
  viewer.open(null)
  await nextTick()
  expect(openMedia).not.toHaveBeenCalled()
  for (const index of [3, 1]) {
    Object.assign(viewer, { index, show: true })
    // The second pass starts only when show has fallen back, so that setting it is a change again.
    await vi.waitFor(() => expect(viewer.show).toBe(false))
    expect(openMedia).toHaveBeenLastCalledWith(files, index, expect.anything())
  }
})
