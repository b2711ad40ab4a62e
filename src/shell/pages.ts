import { otherPages, pages } from 'virtual:pages'
import type { Component } from 'vue'
import EntryPage from '@/pages/loading.vue'
import { entryPage } from './pageTable'

/** Shows the shared pieces while the app is being built; the built app does not know it. */
export const componentsPage = '/dev/components'

/** The code of a page. One whose file does not exist yet says so to the user by itself. */
export async function loadPage(path: string): Promise<Component> {
  // The entry page comes with the app: a second request would only delay the first screen.
  if (path === entryPage) return EntryPage
  if (import.meta.env.DEV && path === componentsPage) return (await import('@/dev/Components.vue')).default
  const load = pages[path] ?? (await otherPages())[path] ?? (() => import('./ComingSoon.vue'))
  return (await load()).default
}
