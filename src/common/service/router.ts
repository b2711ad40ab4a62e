import { askingPage } from '@/platform/page'
import { navigateBack, navigateTo, redirectTo, reLaunch, switchTab } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import { pagePaths, type PageName } from '@contract/pages'
import { $message } from './message'

declare module '@/platform/storage' {
  interface StoredValues {
    'uni-simple-Route': StoredRoute
  }
}

type Params = Record<string, unknown>

interface SentRequest {
  name: string
  params?: Params
}

export interface NavigationRequest extends SentRequest {
  name: PageName
}

export interface StoredRoute<Query = Params> extends Partial<SentRequest> {
  query: Query
}

const storedRoute = 'uni-simple-Route'

function jump(request: SentRequest, open: (path: string, opening: { params: Params; extra: Params }) => boolean) {
  if (!request.name) return $message.error('name不能为空！')
  const path = pagePaths.get(request.name)
  if (!path) return $message.error('未找到对应的路由！')
  const route: StoredRoute = { ...request, query: { ...request.params } }
  storage.set(storedRoute, route)
  // The parameters stand in the page's own record as well; the route needs to keep only the rest.
  const { params = {}, query: _, ...extra } = route
  open(path, { params, extra })
}

/** Opens pages by their route name. */
export const $Router = {
  push: (request: NavigationRequest) => jump(request, navigateTo),
  /** For a name that a server has sent: if no page has it, the user is told so. */
  pushSent: (request: SentRequest) => jump(request, navigateTo),
  replace: (request: NavigationRequest) => jump(request, redirectTo),
  replaceAll: (request: NavigationRequest) => jump(request, reLaunch),
  pushTab: (request: NavigationRequest) => jump(request, switchTab),
  back: (count: unknown = 1) => navigateBack(typeof count === 'number' ? count : 1),
}

/**
 * The navigation that opened the page which asks, whatever has been opened since. Ask while the page is set up or in
 * `onLoad`; later it answers for the page on top. Any of the parameters may be missing: addresses can be typed.
 *
 *     const { id = '', platform } = $Route<{ id: string; platform: string }>().query
 */
export function $Route<Query extends object = Params>(): StoredRoute<Partial<Query>> {
  const page = askingPage()
  if (!page) return { query: {}, params: {} }
  const params = structuredClone(page.params)
  return { ...page.extra, params, query: params as Partial<Query> }
}
