// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { provideDevice } from './device'
import { share } from './share'

// A space ends the address in the fourth row and the full-width comma in the fifth; the last row
// holds none, so no url is expected.
test.each([
  ['https://example.com/商品?id=1', 'https://example.com/商品?id=1'],
  ['example.com/a?b=1', 'https://example.com/a?b=1'],
  ['/stats/web/index.html#/note?id=5', `${location.origin}/stats/web/index.html#/note?id=5`],
  ['3.51 复制打开抖音，看看【小林的作品】 https://v.example.com/iAB/ 08/10 f@O.xS', 'https://v.example.com/iAB/'],
  ['http://xhs.example.com/a/x1，复制本条信息', 'http://xhs.example.com/a/x1'],
  ['微信搜索“果然好橙”', undefined],
])('whoever is sent %s opens %s', async (href, url) => {
  const handedOn = vi.fn(async (_content: ShareData) => {})
  vi.stubGlobal('navigator', { share: handedOn })
  await share({ title: '林晓转发', summary: '脐橙', href })
  // The summary is the text only beside a url. Without one the whole href takes its place, so the
  // words to search for still arrive.
  expect(handedOn).toHaveBeenCalledExactlyOnceWith({
    title: '林晓转发',
    text: url ? '脐橙' : href,
    ...(url && { url }),
  })
})

// An AbortError rejects as cancelled and copies nothing; another refusal falls back to the
// clipboard, with title and address on separate lines, and still resolves.
test.each<[string, unknown, string | undefined, object]>([
  ['can share', undefined, undefined, {}],
  ['is left again', Object.assign(new Error(), { name: 'AbortError' }), undefined, { cancelled: true }],
  ['refuses, as inside other apps', new Error('refused'), '林晓转发\nhttps://a.test/', {}],
])('a browser that %s', async (_, refusal, copied, outcome) => {
  const handOn = () => (refusal ? Promise.reject(refusal) : Promise.resolve())
  vi.stubGlobal('navigator', { share: handOn })
  const setClipboard = vi.fn(async (_text: string) => {})
  provideDevice({ setClipboard })
  const shared = await share({ title: '林晓转发', href: 'https://a.test/' }).catch((error: object) => error)
  // Success resolves to undefined, which toMatchObject can't take, hence the empty object.
  expect(shared ?? {}).toMatchObject(outcome)
  expect(setClipboard.mock.calls.flat()).toEqual(copied ? [copied] : [])
})
