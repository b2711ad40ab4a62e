import { storage } from '@/platform/storage'

interface CacheEntry {
  data: unknown
  /** Seconds; 0 never expires. */
  timeout: number
  createTime: number
}

/** Plain stored values share the keys with cache entries, so any field may be missing. */
function findLive(key: string) {
  const entry = storage.get<Partial<CacheEntry>>(key)
  if (!entry) return undefined
  const { timeout = 0, createTime = Date.now() } = entry
  if (timeout === 0 || (Date.now() - createTime) / 1000 <= timeout) return entry
  storage.remove(key)
  return undefined
}

function get<Data = unknown>(key: string): Data | null
function get<Data extends object>(key: string, fallback: Data): Data
function get<Data>(key: string, fallback: Data): Data | null
function get(key: string, fallback?: unknown) {
  return findLive(key)?.data || fallback || null
}

/** Keeps what is slow to fetch or rarely changes, for a number of seconds or for good. */
export const MinCache = {
  set(key: string, data: unknown, timeout = 0) {
    storage.set(key, { data, timeout, createTime: Date.now() } satisfies CacheEntry)
  },

  /** The data, or else the fallback; null when both say nothing. */
  get,

  has: (key: string) => findLive(key) !== undefined,

  delete: (key: string) => storage.remove(key),

  /** Empties the whole storage, the session and all settings included. */
  clear() {
    try {
      storage.clear()
      return true
    } catch (error) {
      console.error('The storage could not be emptied', error)
      return false
    }
  },
}

export const $cache = MinCache
