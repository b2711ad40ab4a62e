/*
 * Checks the copy notices, the cached values and the upload signature of `$tool`. Overlay and
 * device are mocked, so notices are read from the recorded calls, while storage and the signature
 * function are the real ones.
 */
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
  // The outcomes are used up in this order. The error has no `cancelled`, so the third copy shows
  // a notice.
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

test('keeps values as JSON text, and answers nothing for what is none', () => {
  $tool.setCache('appVersion', { title: '传单' })
  expect($tool.getCache('appVersion')).toEqual({ title: '传单' })
  storage.set('appVersion', '{broken')
  // Broken text ends in the catch, while a key without a value is parsed as the text "null".
  expect([$tool.getCache('appVersion'), $tool.getCache('wgtversion')]).toEqual([null, null])
})

test.each(['', 'token-1'])('signs direct uploads as the servers check them, with the session "%s"', (token) => {
  storage.set(ACCESS_TOKEN, token)
  const { time, noncestr, sign, ...rest } = $tool.getSign()
  // Time and nonce are new on each call, so the expected signature is computed from the ones
  // returned.
  expect(sign).toBe(signature(token, time, '', noncestr))
  expect(rest).toEqual({ 'X-Access-Token': token, key: '', wgtinfo: '' })
  expect(noncestr).toMatch(/^[0-9a-z]{8}$/)
})
