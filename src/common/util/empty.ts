/** Besides a missing value, the texts by which servers and forms say that a field holds nothing. */
const emptyTexts = new Set<unknown>(['setEmptyZor', 'undefined', 'null', '&nbsp;'])

const holdsNothing = (value: unknown) =>
  value == null || value === false || emptyTexts.has(value) || (value as { length?: unknown }).length === 0

/** Whether the value is empty; with a fallback, the value itself or the fallback in its place. Zero is a value. */
export function isEmpty(value: unknown, fallback?: null): boolean
export function isEmpty<Value, Fallback extends NonNullable<unknown>>(
  value: Value,
  fallback: Fallback,
): NonNullable<Value> | Fallback
export function isEmpty(value: unknown, fallback?: unknown) {
  const empty = holdsNothing(value)
  if (fallback == null) return empty
  return empty ? fallback : value
}

export const isNotEmpty = (value: unknown) => !holdsNothing(value)
