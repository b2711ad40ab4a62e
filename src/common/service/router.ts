import { askingPage } from '@/platform/page'
import { navigateBack, navigateTo, redirectTo, reLaunch, switchTab } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import type { OpenedPage, PageParameters, PlainPage } from '@contract/pageParameters'
import { pagePaths } from '@contract/pages'
import { $message } from './message'

declare module '@/platform/storage' {
  interface StoredValues {
    'uni-simple-Route': StoredRoute
  }
}

type Params = Record<string, unknown>

interface SentRequest {
  name: string
  params?: object
}

/** A page with what it is opened with. */
export type NavigationRequest =
  | { name: PlainPage; params?: undefined }
  | { [Name in OpenedPage]: { name: Name; params: PageParameters[Name] } }[OpenedPage]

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
  const { params: _, query, ...extra } = route
  open(path, { params: query, extra })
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
 * `contract/pageParameters.ts` names them for each page.
 *
 *     const { id = '', platform } = $Route<'sendSampleDetail'>().query
 */
export function $Route<Name extends keyof PageParameters = never>(): StoredRoute<
  [Name] extends [never] ? Params : Partial<PageParameters[Name]>
>
export function $Route(): StoredRoute {
  const page = askingPage()
  if (!page) return { query: {}, params: {} }
  const params = structuredClone(page.params)
  return { ...page.extra, params, query: params }
}
