import { toRaw } from 'vue'

const keys = new WeakMap<object, number>()
let last = 0

/**
 * Tells apart rows that have no id yet. By their places alone, what goes on in a row that is removed, such as an upload,
 * would go on in the next one.
 */
export function rowKey(row: object) {
  const known = keys.get(toRaw(row)) ?? ++last
  keys.set(toRaw(row), known)
  return known
}
