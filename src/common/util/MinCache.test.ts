/*
 * Checks that cache entries expire by the clock and that falsy data gives way to the fallback.
 * Keys are shared with plain storage, so some steps read or write `storage` directly, past the
 * cache. Time moves only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { $cache } from './MinCache'

beforeEach(() => {
  vi.useFakeTimers()
  storage.clear()
})
afterEach(() => void vi.useRealTimers())

test('an entry lives for its time and is then gone from the storage too', () => {
  $cache.set('homeIndex_config_value', ['a'], 3600)
  $cache.set('sysGlobalVariable', { id: '1' })
  vi.advanceTimersByTime(3600_000)
  expect($cache.get('homeIndex_config_value')).toEqual(['a'])
  vi.advanceTimersByTime(1000)
  expect($cache.get('homeIndex_config_value', ['none'])).toEqual(['none'])
  // Expiry is noticed on reading: at 3600 s the entry still counts, at 3601 s the `get` above
  // removes it.
  expect(storage.get('homeIndex_config_value')).toBeUndefined()
  vi.advanceTimersByTime(1e12)
  expect($cache.get('sysGlobalVariable')).toEqual({ id: '1' })
})

test('what says nothing is answered by the fallback or null, though it is there', () => {
  for (const nothing of [false, 0, '', null]) {
    $cache.set('appUpdate', nothing as boolean)
    expect([$cache.has('appUpdate'), $cache.get('appUpdate'), $cache.get('appUpdate', 'else')]).toEqual([
      true,
      null,
      'else',
    ])
  }
  // Never set, so `has` is false; the fallback 0 is falsy itself and ends as null.
  expect([$cache.has('ignoreVersions'), $cache.get('ignoreVersions'), $cache.get('ignoreVersions', 0)]).toEqual([
    false,
    null,
    null,
  ])
})

test('shares its keys with plain stored values', () => {
  // A bare string has no `timeout`, which then counts as 0, and no `data`.
  storage.set('appUpdate', 'abc' as never)
  expect([$cache.has('appUpdate'), $cache.get('appUpdate')]).toEqual([true, null])
  $cache.delete('appUpdate')
  expect(storage.get('appUpdate')).toBeUndefined()
  storage.set('appUpdate', 'abc' as never)
  expect($cache.clear()).toBe(true)
  expect(storage.get('appUpdate')).toBeUndefined()
})
