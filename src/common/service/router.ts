import { askingPage } from '@/platform/page'
import { navigateBack, navigateTo, redirectTo, reLaunch, switchTab } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import { $message } from './message'

declare module '@/platform/storage' {
  interface StoredValues {
    'uni-simple-Route': StoredRoute
  }
}

type Params = Record<string, unknown>

export interface NavigationRequest {
  name: string
  params?: Params
  [other: string]: unknown
}

export interface StoredRoute<Query = Params> extends Partial<NavigationRequest> {
  query: Query
}

const storedRoute = 'uni-simple-Route'

let findPath: (name: string) => string | undefined = () => undefined
export const installRoutes = (find: typeof findPath) => void (findPath = find)

function jump(request: NavigationRequest, open: (path: string, opening: { params: Params; extra: Params }) => boolean) {
  if (!request.name) return $message.error('name不能为空！')
  const path = findPath(request.name)
  if (!path) return $message.error('未找到对应的路由！')
  const route: StoredRoute = { ...request, query: { ...request.params } }
  storage.set(storedRoute, route)
  // The parameters stand in the page's own record as well; the route needs to keep only the rest.
  const { params = {}, query: _, ...extra } = route
  open(path, { params, extra })
}

/** Opens pages by their route name. Names also come from the servers, so this is the gate for them. */
export const $Router = {
  push: (request: NavigationRequest) => jump(request, navigateTo),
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
