import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { $cache } from './MinCache'

beforeEach(() => {
  vi.useFakeTimers()
  storage.clear()
})
afterEach(() => void vi.useRealTimers())

test('an entry lives for its time and is then gone from the storage too', () => {
  $cache.set('dict', [1], 3600)
  $cache.set('staff', { id: '1' })
  vi.advanceTimersByTime(3600_000)
  expect($cache.get('dict')).toEqual([1])
  vi.advanceTimersByTime(1000)
  expect($cache.get('dict', ['none'])).toEqual(['none'])
  expect(storage.get('dict')).toBeUndefined()
  vi.advanceTimersByTime(1e12)
  expect($cache.get('staff')).toEqual({ id: '1' })
})

test('what says nothing is answered by the fallback or null, though it is there', () => {
  for (const nothing of [false, 0, '', null]) {
    $cache.set('flag', nothing)
    expect([$cache.has('flag'), $cache.get('flag'), $cache.get('flag', 'else')]).toEqual([true, null, 'else'])
  }
  expect([$cache.has('missing'), $cache.get('missing'), $cache.get('missing', 0)]).toEqual([false, null, null])
})

test('shares its keys with plain stored values', () => {
  storage.set('token', 'abc')
  expect([$cache.has('token'), $cache.get('token')]).toEqual([true, null])
  $cache.delete('token')
  expect(storage.get('token')).toBeUndefined()
  storage.set('token', 'abc')
  expect($cache.clear()).toBe(true)
  expect(storage.get('token')).toBeUndefined()
})
