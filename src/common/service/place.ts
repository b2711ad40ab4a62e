import { navigateTo, switchTab, topPage, type PageRecord } from '@/platform/pageStack'
import { storage } from '@/platform/storage'

declare module '@/platform/storage' {
  interface StoredValues {
    /** Where a guest has wanted more than guests can do. */
    place: Pick<PageRecord, 'path' | 'params' | 'extra'>
  }
}

export function keepPlace() {
  const page = topPage()
  if (page) storage.set('place', { path: page.path, params: page.params, extra: page.extra })
}

export const forgetPlace = () => storage.remove('place')

/** Once they have signed in, they go on there. */
export function returnToPlace() {
  const place = storage.get('place')
  forgetPlace()
  if (place) void (switchTab(place.path, place) || navigateTo(place.path, place))
}
