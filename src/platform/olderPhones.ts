/**
 * What Chrome 94 to 99 lack of what the app's code and its libraries call: without it, these would show nothing at all.
 * The oldest iOS that the build aims at knows it.
 */
const missing = (owner: object, functions: Record<string, unknown>) =>
  Object.entries(functions).forEach(([name, value]) => {
    if (!(name in owner)) Object.defineProperty(owner, name, { value, writable: true, configurable: true })
  })

missing(Array.prototype, {
  findLastIndex(this: unknown[], isWanted: (item: unknown, at: number, list: unknown[]) => unknown) {
    let at = this.length - 1
    while (at >= 0 && !isWanted(this[at], at, this)) at--
    return at
  },
  findLast(this: unknown[], isWanted: (item: unknown, at: number, list: unknown[]) => unknown) {
    return this[this.findLastIndex(isWanted)]
  },
})
missing(AbortSignal.prototype, {
  throwIfAborted(this: AbortSignal) {
    if (this.aborted) throw new DOMException('Aborted', 'AbortError')
  },
})
// Pages are opened with plain values.
missing(globalThis, { structuredClone: (value: unknown): unknown => JSON.parse(JSON.stringify(value)) })
