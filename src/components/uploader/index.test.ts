// @vitest-environment happy-dom
import { createApp, h, nextTick, ref, type Component } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WupUpload, wupUploadCeshi, WupUploadFour, WupUploadThree, WupUploadTwo, type RecordUploads } from '.'

/** The files that lie under each record. */
let stored: Record<string, string[]>
beforeEach(() => {
  stored = {}
  // Answers with the files stored under the `attributionId` in the address, or with an empty list
  // for an unknown record. A file's name serves as its id too, so `held` can be compared with
  // names.
  vi.stubGlobal('fetch', async (url: string) => {
    const names = stored[new URL(url, 'http://app').searchParams.get('attributionId') ?? ''] ?? []
    return Response.json({ success: true, code: 200, result: names.map((name) => ({ id: name, fileSrc: name })) })
  })
})
afterEach(() => void vi.unstubAllGlobals())

async function mount(component: Component, props: object = {}) {
  const host = document.createElement('div')
  const uploader = ref<RecordUploads>()
  createApp({ render: () => h(component, { ...props, ref: uploader }) }).mount(host)
  return {
    async reset(attributionId: string, number?: number) {
      await uploader.value!.reset({ tableName: 'file_rwfkb', attributionId, number })
      // The buttons follow the new state only with Vue's next rendering.
      await nextTick()
    },
    held: () => uploader.value!.fileList.map(({ id }) => id),
    /** What can be done besides looking at a file. */
    offers: () =>
      [...host.querySelectorAll('button')].map(
        (button) => button.textContent?.trim() || button.getAttribute('aria-label'),
      ),
  }
}

const denied = { authorization: false }
// Without the camera, status 40 offers the way to its permission in place of the upload, while
// status 60 offers neither. `wupUploadCeshi` is given no status and still shows that way, since it
// has `asksAlways`; `readOnly` takes it away again, together with deleting.
test.each<[string, Component, object, string[]]>([
  ['work in progress', WupUploadTwo, { status: 10 }, ['查看文件', '删除', '上传图片']],
  [
    'work in progress without the camera',
    WupUploadThree,
    { status: 40, ...denied },
    ['查看文件', '删除', '开启相机权限'],
  ],
  ['finished work without the camera', WupUpload, { status: 60, ...denied }, ['查看文件', '删除']],
  ['a step without the camera', wupUploadCeshi, denied, ['查看文件', '删除', '开启相机权限']],
  ['a finished step without the camera', wupUploadCeshi, { readOnly: true, ...denied }, ['查看文件']],
])('%s', async (_, component, props, offers) => {
  stored.one = ['a.png']
  const uploader = await mount(component, props)
  // As long as no record has been named, new files would belong nowhere, so no upload may be
  // offered.
  expect(uploader.offers()).not.toContain('上传图片')
  await uploader.reset('one')
  expect(uploader.offers()).toEqual(offers)
})

test('a full record offers no more files', async () => {
  stored.one = ['a.png', 'b.png']
  const uploader = await mount(WupUploadTwo)
  // Two stored files fill a record that may have two; raising the limit to three leaves room for
  // one and brings the button back.
  await uploader.reset('one', 2)
  expect(uploader.offers()).not.toContain('上传图片')
  await uploader.reset('one', 3)
  expect(uploader.offers()).toContain('上传图片')
})

test('the material of a task stays when later files are sent elsewhere', async () => {
  stored = { task: ['mine.mp4'], release: ['of-another-task.mp4'] }
  const uploader = await mount(WupUploadFour)
  await uploader.reset('task', 1)
  // With `keepsFiles` this second `reset` only redirects later files. The release has a stored
  // file of its own, which must neither replace nor join the one at hand.
  await uploader.reset('release', 10)
  expect(uploader.held()).toEqual(['mine.mp4'])
})
