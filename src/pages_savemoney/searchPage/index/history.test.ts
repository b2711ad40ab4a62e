/*
 * Checks the order, the limit and the recovery of the search history through the real storage
 * module.
 */
import { expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { remember, searchHistory } from './history'

it('keeps the last ten searches, each once, the latest first', () => {
  for (let at = 1; at <= 11; at++) remember(`${at}`)
  // Searching 5 again moves it to the front instead of dropping 2.
  expect(remember('5')).toEqual(['5', '11', '10', '9', '8', '7', '6', '4', '3', '2'])
  expect(searchHistory()).toHaveLength(10)
  storage.set('searchList', { not: 'a list' } as never)
  expect(remember('茶')).toEqual(['茶'])
})
