/*
 * Checks `$utils` for emptiness, picture copies kept on the phone, dictionary names and granted
 * actions. The file functions are mocked and the storage is emptied before each test, so a copy
 * remembered in one test can't answer in the next. `getImageCache` answers at once and stores or
 * forgets a copy afterwards, which is why the picture tests have to wait for its later answers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { fileExists, keepFile } from '@/platform/localFiles'
import { storage } from '@/platform/storage'
import { $utils } from './utils'

vi.mock('@/platform/localFiles')

const { isEmpty, isNotEmpty, getImageCache, getDictName, hasPermission } = $utils

beforeEach(() => {
  vi.resetAllMocks()
  storage.clear()
})

test('empty is what holds nothing; zero, blanks and records are values', () => {
  const empty = [null, undefined, '', 'null', 'undefined', '&nbsp;', 'setEmptyZor', [], false]
  const values = [0, NaN, '0', ' ', {}, true, [0]]
  expect(empty.filter(isNotEmpty)).toEqual([])
  expect(values.filter((value) => isEmpty(value))).toEqual([])
  // With a second argument the value itself comes back, or that argument in its place when the
  // value is empty. A fallback of null counts as none, so the plain answer `true` is given.
  expect([isEmpty('', 5), isEmpty('a', 5), isEmpty(0, 5), isEmpty(null, ''), isEmpty('', null)]).toEqual([
    5,
    'a',
    0,
    '',
    true,
  ])
})

test('a picture comes from the phone once a copy is kept there', async () => {
  const address = 'https://files/a/photo.png'
  vi.mocked(keepFile).mockRejectedValueOnce(new Error('offline')).mockResolvedValue('/saved/1')
  vi.mocked(fileExists).mockResolvedValue(true)

  expect(getImageCache(address)).toBe(address)
  // The first try fails, which stores nothing and frees the key again. Each poll of `waitFor`
  // calls `getImageCache` anew, and that starts the second try.
  await vi.waitFor(() => expect(getImageCache(address)).toBe('/saved/1'))
  expect(keepFile).toHaveBeenCalledTimes(2)
  expect(storage.get('IMAGE_CACHE_INFO_photo')).toBe('/saved/1')

  vi.mocked(fileExists).mockResolvedValue(false)
  // The lost copy is still handed out this once, because `fileExists` answers only after the
  // return. Then the key is removed and the address comes back.
  expect(getImageCache(address)).toBe('/saved/1')
  await vi.waitFor(() => expect(getImageCache(address)).toBe(address))
})

test('a phone that keeps pictures by itself shows each from its own address', async () => {
  vi.mocked(keepFile).mockImplementation(async (address) => address)
  getImageCache('https://files/a/cover.png')
  await vi.waitFor(() => expect(keepFile).toHaveBeenCalled())
  await Promise.resolve()
  // Both addresses end in `cover`, so they share one key. Had the first address been stored under
  // it, the second picture would show the first.
  expect(getImageCache('https://files/b/cover.png')).toBe('https://files/b/cover.png')
  expect(getImageCache('')).toBe('')
})

test('names dictionary entries and knows granted actions', () => {
  const list = [
    { id: 'a', value: 1, name: '待付款' },
    { id: 'b', value: '2', name: '待发货' },
  ]
  // '1' finds the value 1 and 2 finds the value '2', since values are compared as text; 'b' finds
  // an id. What matches neither gives the empty text.
  expect(['1', 2, 'b', 3, ''].map((key) => getDictName(list, key))).toEqual(['待付款', '待发货', '待发货', '', ''])
  expect(hasPermission('task:add')).toBe(false)
  storage.set('auth', [{ action: 'task:add' }])
  expect([hasPermission('task:add'), hasPermission('task')]).toEqual([true, false])
})
