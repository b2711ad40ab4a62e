/**
 * The phone's key-value storage. Values keep their types; functions and absent fields are lost.
 * When the phone refuses to store (no space left, storage switched off), the value lives on in
 * memory until the app is closed, and whoever listens with `onStorageFull` can tell the user.
 */
const memory = new Map<string, string>()
let warn = () => {}

export const onStorageFull = (listener: () => void) => void (warn = listener)

/** The windows of a browser share the storage: another one has changed something in it. */
export const onOtherWindow = (listener: () => void) => globalThis.addEventListener('storage', listener)

const phone = (): Storage | undefined => {
  try {
    return globalThis.localStorage
  } catch {
    return undefined
  }
}

/**
 * What lies under which key. Whoever keeps something adds its key beside the code that does:
 * `declare module '@/platform/storage' { interface StoredValues { badge: number } }`
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type -- the parts of the app fill it
export interface StoredValues {}
export type StoredKey = keyof StoredValues & string

export const storage = {
  /** What lies under the key, or `undefined`. A text that is not JSON is handed back as it is. */
  get<Key extends StoredKey>(key: Key): StoredValues[Key] | undefined {
    const text = memory.get(key) ?? phone()?.getItem(key)
    if (text == null) return undefined
    try {
      return JSON.parse(text)
    } catch {
      return text as StoredValues[Key]
    }
  },

  set<Key extends StoredKey>(key: Key, value: StoredValues[Key]) {
    const text = JSON.stringify(value ?? null)
    try {
      const store = phone()
      if (!store) throw new Error('no storage')
      store.setItem(key, text)
      memory.delete(key)
    } catch {
      // Said once, not with every value from then on.
      if (!memory.size) warn()
      memory.set(key, text)
    }
  },

  keys: () => [...new Set([...memory.keys(), ...Object.keys(phone() ?? {})])] as StoredKey[],

  remove(key: StoredKey) {
    memory.delete(key)
    phone()?.removeItem(key)
  },

  clear() {
    memory.clear()
    phone()?.clear()
  },
}
