import { storage } from '@/platform/storage'

declare module '@/platform/storage' {
  interface StoredValues {
    /** What goods have been searched by, the latest first. */
    searchList: string[]
  }
}

const most = 10

/** What can't be read counts as nothing. */
export function searchHistory(): string[] {
  const kept: unknown = storage.get('searchList')
  return Array.isArray(kept) ? kept.filter((text) => typeof text === 'string' && text.trim()) : []
}

export function remember(text: string) {
  const history = [text, ...searchHistory().filter((known) => known !== text)].slice(0, most)
  storage.set('searchList', history)
  return history
}
