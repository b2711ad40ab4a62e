import {
  getCurrentInstance,
  getCurrentScope,
  hasInjectionContext,
  inject,
  onBeforeMount,
  onMounted,
  onScopeDispose,
  watchEffect,
  type InjectionKey,
  type Ref,
} from 'vue'
import { showModal } from './overlay'
import {
  askBeforeBack,
  claimResult,
  closePage,
  isTop,
  navigateBack,
  openForResult,
  topPage,
  type BackReason,
  type PageRecord,
} from './pageStack'

type Hook = 'show' | 'ready' | 'hide' | 'look' | 'question' | 'pullDown' | 'scroll'

/** One open page, as its components see it. */
export interface Page {
  record: PageRecord
  /** On top, and the app is in the foreground. */
  visible: Ref<boolean>
  /** The page has been told that it is on the screen. */
  announced: boolean
  /** As its title bar shows it. */
  title: Ref<string>
  hooks: Record<Hook, Set<(detail?: never) => unknown>>
  scrollTo(top: number, smooth?: boolean): void
}

export const pageKey: InjectionKey<Page> = Symbol('page')

export const newHooks = (): Page['hooks'] => ({
  show: new Set(),
  ready: new Set(),
  hide: new Set(),
  look: new Set(),
  question: new Set(),
  pullDown: new Set(),
  scroll: new Set(),
})

/** A fault in one handler keeps no other from running. */
const runAll = (handlers: Iterable<(detail?: never) => unknown>, detail?: unknown) =>
  Promise.allSettled(Array.from(handlers, async (handler) => handler(detail as never)))

export const run = (page: Page, hook: Hook, detail?: unknown) => runAll(page.hooks[hook], detail)

let onScreen: Page | undefined
/** Tells a page that the user sees it now. */
export function announceShow(page: Page) {
  onScreen = page
  return run(page, 'show')
}
/** For news that a page could not have when it was shown: it reads its state again, as if the user came back to it. */
export const showAgain = () => void (onScreen?.visible.value && run(onScreen, 'show'))

/** What the page has read belongs to a time before something that nobody has answered: all of it is read again. */
export const lookAgain = (page: Page) => Promise.all([page.visible.value && run(page, 'show'), run(page, 'look')])

/** The page in which a component is set up. Some of what asks for it works without one. */
export const pageAround = () => (hasInjectionContext() ? inject(pageKey, undefined) : undefined)
const wherever = (hook: Hook) => (handler: () => unknown) => {
  const page = pageAround()
  page?.hooks[hook].add(handler)
  onScopeDispose(() => page?.hooks[hook].delete(handler))
}
/** For what reads: `handler` reads again, unless that is under way. Nothing happens outside a page. */
export const onLook = wherever('look')
/** The user is back on the page, or their line is; what a broken one has kept away can be asked for. */
export const onReturn = wherever('show')
/** A list of the page is about to ask for something else, such as another tab. What belongs to the question joins it. */
export const onQuestion = wherever('question')
export function useQuestion() {
  const page = pageAround()
  return () => void (page && run(page, 'question'))
}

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
/** A part that comes later, into a page that is on the screen already, hears of it at once. */
export function onShow(handler: () => unknown) {
  const page = thisPage()
  register('show')(handler)
  onMounted(() => void (page.announced && runAll([handler])))
}
export const onReady = register('ready')
export const onHide = register('hide')
export const onUnload = (handler: () => void) => onScopeDispose(handler)
/** The indicator stays until what the handler returns has settled. */
export const onPullDownRefresh = register('pullDown')
export const onPageScroll = register<{ scrollTop: number }>('scroll')
/**
 * Runs when the user goes back by the arrow, the phone's back key or the edge swipe; answering true keeps the page
 * open. The page's own steps (`usePage().back()`, `navigateBack()`, `$Router.back()`) are never asked about, so a
 * handler may keep the page, ask, and go back itself later. One that opens another page needs no answer.
 *
 *   onBackPress(() => {
 *     if (step.value === 0) return false
 *     step.value--
 *     return true
 *   })
 *
 * Where it is only about a question, `askBeforeLeaving` is shorter.
 */
export const onBackPress = (handler: (reason: BackReason) => boolean | void) =>
  onScopeDispose(askBeforeBack(thisPage().record, (reason) => handler(reason) === true))

/**
 * For forms: asks before the user leaves the page, whichever way they go back. No text means nothing would be lost.
 * After saving, the page leaves by `usePage().back()`, which asks nothing.
 *
 *   askBeforeLeaving(() => changed.value && '确定退出吗？填写的内容不会保存。')
 *
 * `forget` runs when the user has said yes.
 */
export function askBeforeLeaving(question: () => string | false | undefined, forget?: () => void) {
  const { back } = usePage()
  onBackPress(() => {
    const content = question()
    if (!content) return false
    void showModal({ title: '提示', content }).then(({ confirm }) => {
      if (!confirm) return
      forget?.()
      back()
    })
    return true
  })
}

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

/**
 * Opens a page that hands something back with `close`, and tells `done` what. The promise of `openForResult` ends when
 * the phone closes the app meanwhile, which many do for the camera; this one hears of the result all the same.
 */
export function usePageForResult<Result, Params extends object>(
  path: string,
  done: (result: Result, params: Params) => void,
) {
  const { record } = thisPage()
  onShow(() => {
    const late = claimResult(record, path)
    if (late) done(late.result as Result, late.from.params as Params)
  })
  return async (params: Params) => {
    const result = await openForResult<Result>(path, { params })
    if (result !== undefined) done(result, params)
  }
}

/** A title bar tells its page's name, which isn't known before for each page. */
export function namePage(title: () => string | undefined) {
  const page = pageAround()
  watchEffect(() => page && title() && (page.title.value = title()!))
}

/** Timers that end with the component that made them. */
export function useTimers() {
  const page = pageAround()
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
    /** It rests while another page lies on top or the app is in the background. */
    every(ms: number, action: () => void) {
      const timer = setInterval(() => page?.visible.value !== false && action(), ms)
      return until(() => clearInterval(timer))
    },
  }
}

/** The page that asks: the one a component belongs to while it is set up, else the one on top. */
export const askingPage = (): PageRecord | undefined =>
  (getCurrentInstance() && getCurrentScope() ? inject(pageKey, undefined)?.record : undefined) ?? topPage()
