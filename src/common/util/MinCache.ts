import { storage, type StoredValues } from '@/platform/storage'

/**
 * What is kept for a while, under which key. Whoever keeps something adds its key beside the code that does:
 * `declare module '@/common/util/MinCache' { interface CachedValues { appUpdate: boolean } }`
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type -- the parts of the app fill it
export interface CachedValues {}
export type CachedKey = keyof CachedValues & string

interface CacheEntry<Data> {
  data: Data
  /** Seconds; 0 never expires. */
  timeout: number
  createTime: number
}
type Entries = { [Key in CachedKey]: CacheEntry<CachedValues[Key]> }

declare module '@/platform/storage' {
  interface StoredValues extends Entries {}
}

/** Plain stored values share the keys with cache entries, so any field may be missing. */
function findLive<Key extends CachedKey>(key: Key) {
  const entry = storage.get(key) as Partial<CacheEntry<CachedValues[Key]>> | null | undefined
  if (!entry) return undefined
  const { timeout = 0, createTime = Date.now() } = entry
  if (timeout === 0 || (Date.now() - createTime) / 1000 <= timeout) return entry
  storage.remove(key)
  return undefined
}

function get<Key extends CachedKey>(key: Key): CachedValues[Key] | null
function get<Key extends CachedKey, Fallback extends object>(key: Key, fallback: Fallback): CachedValues[Key] | Fallback
function get<Key extends CachedKey, Fallback>(key: Key, fallback: Fallback): CachedValues[Key] | Fallback | null
function get(key: CachedKey, fallback?: unknown) {
  return findLive(key)?.data || fallback || null
}

/** Keeps what is slow to fetch or rarely changes, for a number of seconds or for good. */
export const MinCache = {
  set<Key extends CachedKey>(key: Key, data: CachedValues[Key], timeout = 0) {
    storage.set(key, { data, timeout, createTime: Date.now() } as StoredValues[Key])
  },

  /** The data, or else the fallback; null when both say nothing. */
  get,

  has: (key: CachedKey) => findLive(key) !== undefined,

  delete: (key: CachedKey) => storage.remove(key),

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
