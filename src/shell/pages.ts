import { pages } from 'virtual:pages'
import type { Component } from 'vue'
import EntryPage from '@/pages/loading.vue'
import { entryPage } from './pageTable'

/** The code of a page. One whose file does not exist yet says so to the user by itself. */
export async function loadPage(path: string): Promise<Component> {
  // The entry page comes with the app: a second request would only delay the first screen.
  if (path === entryPage) return EntryPage
  const load = pages[path] ?? (() => import('./ComingSoon.vue'))
  return (await load()).default
}
