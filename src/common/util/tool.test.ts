import { expect, test, vi } from 'vitest'
import { setClipboard } from '@/platform/device'
import { showToast } from '@/platform/overlay'
import { storage } from '@/platform/storage'
import { signature } from '@contract/signature'
import { ACCESS_TOKEN } from '../service/sessionKeys'
import { $tool } from './tool'

vi.mock('@/platform/overlay')
vi.mock('@/platform/device')

test('tells whether a text was copied', async () => {
  vi.mocked(setClipboard).mockResolvedValueOnce().mockResolvedValueOnce().mockRejectedValueOnce(new Error('refused'))
  await $tool.copy('a')
  await $tool.copy('a', '链接已复制')
  await $tool.copy('a')
  expect(vi.mocked(showToast).mock.calls.map(([notice]) => notice.title)).toEqual([
    '复制成功',
    '链接已复制',
    '复制失败',
  ])
})

test('rounds by the decimal digits', () => {
  expect([$tool.toFixed(2.5), $tool.toFixed('1.005', 2), $tool.toFixed(3, '1')]).toEqual([3, '1.01', '3.0'])
})

test('hides the right digits of a number that repeats them', () => {
  expect($tool.starPhone(13_813_811_381)).toBe('138****1381')
})

test('keeps values as JSON text, and answers nothing for what is none', () => {
  $tool.setCache('appVersion', { title: '传单' })
  expect($tool.getCache('appVersion')).toEqual({ title: '传单' })
  storage.set('appVersion', '{broken')
  expect([$tool.getCache('appVersion'), $tool.getCache('wgtversion')]).toEqual([null, null])
})

test('lets an action run again only when the owner says so', () => {
  const page = { noClick: true, run: $tool.noMultipleClicks }
  const action = vi.fn()
  page.run(action)
  page.run(action)
  expect(action).toHaveBeenCalledTimes(1)
  page.noClick = true
  page.run(action)
  expect(action).toHaveBeenCalledTimes(2)
})

test.each(['', 'token-1'])('signs direct uploads as the servers check them, with the session "%s"', (token) => {
  storage.set(ACCESS_TOKEN, token)
  const { time, noncestr, sign, ...rest } = $tool.getSign()
  expect(sign).toBe(signature(token, time, '', noncestr))
  expect(rest).toEqual({ 'X-Access-Token': token, key: '', wgtinfo: '' })
  expect(noncestr).toMatch(/^[0-9a-z]{8}$/)
})

test('fits rich text to the screen and finds its pictures', () => {
  const cleaned = $tool.checkImg(
    '<p style="color:red; width: 900px;max-width:50%">a<br/>b</p>' +
      `<IMG width="900" onerror="x()" src='/a.png' style="width:900px"><img src="https://other.com/b.png?a=1">`,
  )
  expect(cleaned).toContain('<p style="color:red; max-width:100%;max-width:50%">ab</p>')
  const pictures = [...cleaned.matchAll(/<img src="([^"]*)" alt="" style="max-width:100%[^"]*">/g)].map(
    ([, src]) => src,
  )
  expect(pictures).toEqual([
    expect.stringMatching(/[^/]\/files\/a\.png$|^\/files\/a\.png$/),
    'https://other.com/b.png?a=1',
  ])
  expect(cleaned).not.toMatch(/900|onerror/)
})
