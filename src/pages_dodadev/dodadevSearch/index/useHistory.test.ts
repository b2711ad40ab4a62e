/*
 * Checks the search history against the phone's storage, which is cleared before each test because
 * histories share one key.
 */
import { beforeEach, expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { useHistory } from './useHistory'

beforeEach(() => storage.clear())

it('remembers the last nine searches, each once and where it stood', () => {
  const { add, terms } = useHistory()
  for (const term of ['咖啡', ...'12345678', '咖啡']) add(term)
  // The second 咖啡 is ignored, so it stays last of nine.
  expect(terms.value).toEqual([...'87654321', '咖啡'])
  add('海报 ')
  // The tenth term pushes out 咖啡, the oldest.
  expect(useHistory().terms.value).toEqual(['海报 ', ...'87654321'])
  useHistory().clear()
  expect(useHistory().terms.value).toEqual([])
})

it('begins anew when what the phone has kept is no list', () => {
  storage.set('task_dodadev_search', '{"a":')
  expect(useHistory().terms.value).toEqual([])
})
