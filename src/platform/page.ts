import {
  getCurrentInstance,
  getCurrentScope,
  inject,
  onBeforeMount,
  onScopeDispose,
  type InjectionKey,
  type Ref,
} from 'vue'
import { askBeforeBack, closePage, isTop, navigateBack, topPage, type BackReason, type PageRecord } from './pageStack'

type Hook = 'show' | 'ready' | 'hide' | 'pullDown' | 'reachBottom' | 'scroll'

/** One open page, as its components see it. */
export interface Page {
  record: PageRecord
  /** On top, and the app is in the foreground. */
  visible: Ref<boolean>
  hooks: Record<Hook, Set<(detail?: never) => unknown>>
  scrollTo(top: number, smooth?: boolean): void
}

export const pageKey: InjectionKey<Page> = Symbol('page')

export const newHooks = (): Page['hooks'] => ({
  show: new Set(),
  ready: new Set(),
  hide: new Set(),
  pullDown: new Set(),
  reachBottom: new Set(),
  scroll: new Set(),
})

export const run = (page: Page, hook: Hook, detail?: unknown) =>
  Promise.allSettled([...page.hooks[hook]].map(async (handler) => handler(detail as never)))

function thisPage() {
  const page = inject(pageKey)
  if (!page) throw new Error('A page hook was used outside a page.')
  return page
}

const register =
  <Detail = void>(hook: Hook) =>
  (handler: (detail: Detail) => unknown) => {
    const handlers = thisPage().hooks[hook] as Set<(detail: Detail) => unknown>
    handlers.add(handler)
    onScopeDispose(() => handlers.delete(handler))
  }

/** Runs before the first drawing, with the parameters that the page was opened with. */
export function onLoad<Params = Record<string, string | undefined>>(handler: (params: Params) => unknown) {
  const { record } = thisPage()
  onBeforeMount(() => void handler(record.params as Params))
}
export const onShow = register('show')
export const onReady = register('ready')
export const onHide = register('hide')
export const onUnload = (handler: () => void) => onScopeDispose(handler)
/** The indicator stays until what the handler returns has settled. */
export const onPullDownRefresh = register('pullDown')
export const onReachBottom = register('reachBottom')
export const onPageScroll = register<{ scrollTop: number }>('scroll')
/** Answering true keeps the page open. */
export const onBackPress = (handler: (reason: BackReason) => boolean | void) =>
  onScopeDispose(askBeforeBack(thisPage().record, (reason) => handler(reason) === true))

/**
 * What a component does with the page it stands in. `back` and `close` are for answers and timers
 * that arrive late: they do nothing once the user has gone elsewhere.
 */
export function usePage() {
  const { record, visible, scrollTo } = thisPage()
  return {
    record,
    visible,
    scrollTo,
    isTop: () => isTop(record),
    back: (count = 1) => {
      if (isTop(record)) navigateBack(count)
    },
    close: (result?: unknown) => closePage(record, result),
  }
}

/** Timers that end with the component that made them. */
export function useTimers() {
  const running = new Set<() => void>()
  const until = (stop: () => void) => {
    running.add(stop)
    return () => {
      stop()
      running.delete(stop)
    }
  }
  onScopeDispose(() => running.forEach((stop) => stop()))
  return {
    after(ms: number, action: () => void) {
      const stop = until(() => clearTimeout(timer))
      const timer = setTimeout(() => {
        running.delete(stop)
        action()
      }, ms)
      return stop
    },
    every(ms: number, action: () => void) {
      const timer = setInterval(action, ms)
      return until(() => clearInterval(timer))
    },
  }
}

/** The page that asks: the one a component belongs to while it is set up, else the one on top. */
export const askingPage = (): PageRecord | undefined =>
  (getCurrentInstance() && getCurrentScope() ? inject(pageKey, undefined)?.record : undefined) ?? topPage()
