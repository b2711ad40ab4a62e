/*
 * Checks that rowKey follows the row object itself, not its place or its text, in a reactive list.
 */
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { rowKey } from './rowKey'

test('a row keeps its key when the one before it is removed', () => {
  const rows = reactive([{ text: '' }, { text: '' }])
  const [first, second] = rows.map(rowKey)
  expect(first).not.toBe(second)
  rows.splice(0, 1)
  rows[0]!.text = '改过'
  expect(rows.map(rowKey)).toEqual([second])
})
