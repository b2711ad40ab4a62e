import { usePageForResult } from '@/platform/page'
import type { OpenedPage, PageParameters } from '@contract/pageParameters'
import { pagePaths } from '@contract/pages'

/** `usePageForResult` for a page by its name, held to what that page takes. */
export const useResultOf = <Name extends OpenedPage, Result>(
  name: Name,
  done: (result: Result, params: PageParameters[Name]) => void,
) => usePageForResult(pagePaths.get(name)!, done)
