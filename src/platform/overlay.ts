import { createVNode, render, watch, type App, type Component } from 'vue'
import ModalBox from './overlays/ModalBox.vue'
import NoticeBox from './overlays/NoticeBox.vue'
import { covers, leave, reach } from './reach'
import { holdTaps } from './tapGuard'

/** Above all pages, inside the phone's frame. */
const layer = () => document.getElementById('overlays') ?? document.body

/** Overlays find the app's services and components as pages do. */
function appContext(box: Element) {
  const root = box.closest('[data-v-app]') as (Element & { __vue_app__?: App }) | null
  return root?.__vue_app__?._context ?? null
}

const fadeOut = 150

/** A place above all pages for one component, which is drawn with whatever it is given last. */
export function placeAbove(component: Component) {
  let box: HTMLElement | undefined
  const remove = () => {
    if (!box) return
    render(null, box)
    box.remove()
    box = undefined
  }
  return {
    draw(props: object) {
      box ??= document.createElement('div')
      if (box.parentElement !== layer()) layer().append(box)
      const node = createVNode(component, { ...props })
      node.appContext = appContext(box)
      render(node, box)
    },
    remove,
    /** Out of sight, but with all that was typed; else it is where the user is. */
    cover(covered: boolean) {
      if (!box) return
      box.hidden = covered
      if (covered) leave(box)
      else reach(box)
    },
    fade() {
      if (!box) return
      leave(box)
      box.inert = true
      box.animate?.({ opacity: 0 }, { duration: fadeOut, fill: 'forwards' })
      setTimeout(remove, fadeOut)
    },
  }
}

/** The page on top, by its id. What opens now belongs to it. */
let page: number | undefined

/**
 * The page stack tells which pages there are, the one on top last. What belongs to a covered page waits for it, and
 * what belongs to a closed one ends.
 */
export function followPages(ids: number[]) {
  page = ids.at(-1)
  for (const overlay of open.filter((one) => one.page !== undefined)) {
    if (ids.includes(overlay.page!)) overlay.cover(overlay.page !== page)
    else overlay.close()
  }
  if (loading && !ids.includes(loading.page!)) loading = undefined
  drawNotice()
}

/* Toast and loading indicator: one place in the middle, where a toast covers the indicator for its time. */

export interface Notice {
  title?: string
  /** Blocks taps on everything below. */
  mask?: boolean
  icon?: 'none' | 'success' | 'loading' | 'error'
}

const notices = placeAbove(NoticeBox)
let toast: Notice | undefined
/** Its time is over, and it only stays for whoever is still reading. */
let isLate = false
/** Something has opened since: whoever uses that has read the text, which would lie over it. */
let isRead = false
let loading: (Notice & { page?: number }) | undefined
let toastEnd: ReturnType<typeof setTimeout> | undefined

/** Its place stands from the start of the app: screen readers tell only what changes in one that they know. */
export function drawNotice() {
  const work = isLoading() && !open.some(({ over }) => over === loading) ? loading : undefined
  const { title, mask, icon } = (isLate && work) || toast || work || {}
  notices.draw({ title, mask, icon })
}

/** Whether the page on top shows the indicator. */
export const isLoading = () => !!loading && loading.page === page

/** What a slow reader needs, in milliseconds. */
export const readingTime = (text = '') => text.length * 200

/**
 * Without a duration, or with 0, it counts for 1.5 s. A long text stays until it can have been read, and by then holds
 * nobody up.
 */
export function showToast({ duration, ...notice }: Notice & { duration?: number }) {
  clearTimeout(toastEnd)
  toast = notice
  isLate = isRead = false
  const time = duration || 1500
  const rest = readingTime(notice.title) - time
  toastEnd = setTimeout(() => {
    if (rest <= 0 || isRead) return hideToast()
    toast = { ...notice, mask: false }
    isLate = true
    toastEnd = setTimeout(hideToast, rest)
    drawNotice()
  }, time)
  drawNotice()
}

export function hideToast() {
  clearTimeout(toastEnd)
  toast = undefined
  isLate = false
  drawNotice()
}

watch(
  covers,
  (now, before) => {
    if (now < before) return
    isRead = true
    if (isLate) hideToast()
  },
  { flush: 'sync' },
)

export function showLoading({ title = '加载中', mask = false }: Pick<Notice, 'title' | 'mask'> = {}) {
  loading = { title, mask, icon: 'loading', page }
  drawNotice()
}

export function hideLoading() {
  loading = undefined
  drawNotice()
}

/* Whatever waits for an answer */

interface Open {
  page?: number
  /** The loading indicator that was there before. It waits, for the user can't while they are asked something. */
  over: typeof loading
  covered: boolean
  cover(covered: boolean): void
  close(): void
  keepsBack(): boolean
}

const open: Open[] = []

interface OverlayOptions {
  /** The phone's back key does not close it, or not now. */
  keepsBack?: boolean | (() => boolean)
  /** It belongs to the app and not to the page on top: it stays in sight wherever the app goes. */
  ofApp?: boolean
  /** Closes it from outside. */
  signal?: AbortSignal
}

/** Shows a component above all pages until it emits `done`; nothing comes back when it was just closed. */
export function openOverlay<Result>(component: Component, props: object = {}, options: OverlayOptions = {}) {
  return new Promise<Result | undefined>((resolve) => {
    const place = placeAbove(component)
    const close = (result?: Result) => {
      const index = open.indexOf(overlay)
      if (index < 0) return
      open.splice(index, 1)
      drawNotice()
      resolve(result)
      place.fade()
      holdTaps()
    }
    const { keepsBack = false } = options
    const overlay: Open = {
      page: options.ofApp ? undefined : page,
      over: loading,
      covered: false,
      cover(covered) {
        overlay.covered = covered
        place.cover(covered)
      },
      close: () => close(),
      keepsBack: () => (typeof keepsBack === 'function' ? keepsBack() : keepsBack),
    }
    open.push(overlay)
    options.signal?.addEventListener('abort', overlay.close)
    drawNotice()
    place.draw({ ...props, onDone: close })
    // Some have nothing to show after all.
    if (open.includes(overlay)) place.cover(false)
    holdTaps()
  })
}

/** Code that a tap has asked for didn't come. */
export const tellLost = () => void showToast({ title: '加载失败，请检查网络后重试' })

/** The same for a component whose code is fetched when it is first needed. */
export async function openSheet<Result>(
  load: () => Promise<{ default: Component }>,
  props?: object,
  options?: OverlayOptions,
) {
  const component = await load().catch(() => undefined)
  if (component) return openOverlay<Result>(component.default, props, options)
  return tellLost()
}

/** For the back key. True: it has been dealt with here, and the pages stay as they are. */
export function closeTopOverlay() {
  const top = open.findLast((overlay) => !overlay.covered)
  if (!top?.keepsBack()) top?.close()
  return !!top
}

export interface ModalOptions {
  title?: string
  /** Line breaks are kept. */
  content?: string
  showCancel?: boolean
  cancelText?: string
  confirmText?: string
}

export async function showModal(options: ModalOptions, settings?: OverlayOptions) {
  return (await openOverlay<{ confirm: boolean }>(ModalBox, options, settings)) ?? { confirm: false }
}

/** The index of the chosen item, -1 when the sheet was dismissed. */
export async function showActionSheet(options: { items: string[]; title?: string }) {
  return (await openSheet<number>(() => import('./overlays/ActionSheet.vue'), options)) ?? -1
}
