import { computed, reactive, shallowReactive, shallowRef, type Component } from 'vue'
import { closeTopOverlay, followPages } from './overlay'

/**
 * The phone's stack of pages, and its picture in the browser's history.
 *
 * Pages below the top stay alive. A page keeps the parameters it was opened with: they lie in the
 * history entry, types intact, so they survive a reload; the address shows their plain part.
 * The history only counts depth: each change of the stack is carried out at once, and the browser
 * follows as soon as it can (going back in it takes a moment). Below the lowest page lies one more entry, the one
 * that the app was opened with, so that the phone's back key closes a dialog there as well before it leaves the app.
 */
export interface PageRecord {
  readonly id: number
  path: string
  params: Record<string, unknown>
  /** What the opener wants kept with the page besides its parameters. */
  extra?: Record<string, unknown>
}

/** What the user goes back with: the page's own arrow, or the phone's key and its edge swipe. */
export type BackReason = 'arrow' | 'backbutton'

export interface PageWindow {
  title?: string
  pullDownRefresh?: boolean
  /** False: the page as a whole does not scroll. */
  scroll?: false
  /** Drawn over the page below it. */
  transparent?: boolean
}

export interface PageRules {
  /** The path to open for this one, or nothing when no such page exists. */
  resolve(path: string): string | undefined
  isTab(path: string): boolean
  window(path: string): PageWindow
  /** The page's component; loaded when it is first needed. */
  load(path: string): Promise<Component>
  entry: string
  /** Back was asked for on the only page, and it is no tab: where the app goes then. */
  afterLast(): void
}

interface Opening {
  params?: object
  extra?: Record<string, unknown>
}

interface HistoryState {
  depth: number
  stack: PageRecord[]
}

let rules: PageRules
export const windowOf = (path: string) => rules.window(path)
export const isTab = (path: string) => rules.isTab(path)

const loaded = new Map<string, Component>()
export const loadedPage = (path: string) => loaded.get(path)
/** Fetches a page's code ahead of the tap that opens it. */
export async function preloadPage(path: string) {
  const component = loaded.get(path) ?? (await rules.load(path))
  loaded.set(path, component)
  return component
}

let nextId = 1
/** The stack, lowest first. A tab page is always its lowest. */
export const stack = shallowReactive<PageRecord[]>([])
/** Tab pages that have been opened; they live until the app is relaunched. */
export const tabs = shallowReactive(new Map<string, PageRecord>())

export const topPage = () => stack.at(-1)
export const isTop = (page: PageRecord) => topPage()?.id === page.id

/** The last change of the stack while it is being shown: a page slides in over another one, or out again. */
export const moving = shallowRef<{ way: 'in' | 'out'; over?: PageRecord }>()

/** The pages that can be seen, from the top down. */
export const drawnPages = computed(() => {
  const backdrop = stack.findLastIndex(({ path }) => !windowOf(path).transparent)
  const covered = moving.value?.over
  return [...stack.slice(Math.max(0, backdrop)).reverse(), ...(covered ? [covered] : [])]
})

/** Pages that the user has left by going back, and not the app. */
const left = new Set<number>()
export const wasLeft = (page: PageRecord) => left.has(page.id)

type BackHandler = (reason: BackReason) => boolean
const backHandlers = new Map<number, BackHandler[]>()
/** Whoever wants to be asked before a page closes answers true to keep it; the latest to ask for it is asked first. */
export function askBeforeBack(page: PageRecord, handler: BackHandler) {
  const others = () => (backHandlers.get(page.id) ?? []).filter((one) => one !== handler)
  backHandlers.set(page.id, [handler, ...others()])
  return () => {
    if (others().length) backHandlers.set(page.id, others())
    else backHandlers.delete(page.id)
  }
}

const waiting = new Map<number, (result: unknown) => void>()
/** By the opener. Nobody waits any more once the phone has closed the app in between. */
const unclaimed = new Map<number, { from: PageRecord; result: unknown }>()
/** What a page of this path has handed back while its opener was not there. */
export function claimResult(opener: PageRecord, path: string) {
  const late = unclaimed.get(opener.id)
  if (late?.from.path !== path) return undefined
  unclaimed.delete(opener.id)
  return late
}

const longestValueInAddress = 300
/** Addresses are seen by others and kept in histories. */
const hiddenNames = new Set(['bank_card_number', 'id_number', 'mobile', 'mobile_phone_number'])

/** A record, also one that was written down as a text. */
const isRecord = (value: unknown) => typeof value === 'object' || /^\s*[[{]/.test(`${value}`)

/** "/a/b?x=1" from a path and its parameters; records, empty, private and very long values stay out of it. */
function addressOf(path: string, params: Record<string, unknown> = {}) {
  const plain = new URLSearchParams()
  for (const [name, value] of Object.entries(params)) {
    if (value && !isRecord(value) && `${value}`.length <= longestValueInAddress && !hiddenNames.has(name)) {
      plain.append(name, `${value}`)
    }
  }
  return plain.size ? `${path}?${plain}` : path
}

/** Servers put a web address behind "url=" as it is: all that follows belongs to it, its own "?" and "&" too. */
const bareUrl = /(?:^|&)url=((?:https?:\/)?\/.*)$/is

export function readAddress(address: string) {
  const [path = '', query = ''] = address.split(/\?(.*)/s)
  const url = query.match(bareUrl)?.[1]
  const params = Object.fromEntries(new URLSearchParams(query.replace(bareUrl, '')))
  return { path: path.startsWith('/') ? path : `/${path}`, params: url ? { ...params, url } : params }
}

/** A page keeps a copy of its own, without functions and reactive wrappers, which the history would refuse. */
const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))

function makePage(address: string, { params, extra }: Opening): PageRecord | undefined {
  const target = readAddress(address)
  const path = rules.resolve(target.path)
  if (!path) return undefined
  return { id: nextId++, path, ...copyOf({ params: { ...target.params, ...params }, extra }) }
}

/** The browser shows a motion of its own for its edge swipe. */
let browserMoves = false
const likesMotion = () => !matchMedia('(prefers-reduced-motion: reduce)').matches

function motionTo(next: PageRecord[]) {
  const [from, to] = [topPage(), next.at(-1)!]
  const seesThrough = [from, to].some((page) => page && windowOf(page.path).transparent)
  if (!from || from === to || seesThrough || browserMoves || !likesMotion()) return undefined
  if (next.includes(from)) return { way: 'in', over: from } as const
  return stack.includes(to) ? ({ way: 'out' } as const) : undefined
}

function put(pages: PageRecord[]) {
  moving.value = motionTo(pages)
  const staying = new Set(pages.map((page) => page.id))
  const closed = stack.filter((page) => !staying.has(page.id))
  stack.splice(0, stack.length, ...pages)
  followPages([...tabs.values(), ...stack].map((page) => page.id))
  for (const page of closed) {
    waiting.get(page.id)?.(undefined)
    waiting.delete(page.id)
    unclaimed.delete(page.id)
  }
  followInHistory()
}

/** Opens a page on top. False when there is no such page, or when it is a tab. */
export function navigateTo(address: string, opening: Opening = {}) {
  const page = makePage(address, opening)
  if (!page || rules.isTab(page.path)) return false
  put([...stack, page])
  return true
}

/** Opens a page on top and waits for what it hands back with `closePage`; nothing when it was just left. */
export function openForResult<Result>(address: string, opening: Opening = {}) {
  return new Promise<Result | undefined>((resolve) => {
    if (!navigateTo(address, opening)) return resolve(undefined)
    waiting.set(topPage()!.id, resolve as (result: unknown) => void)
  })
}

export function redirectTo(address: string, opening: Opening = {}) {
  const page = makePage(address, opening)
  if (!page || rules.isTab(page.path)) return false
  put([...stack.slice(0, -1), page])
  return true
}

/** Closes every page, tabs included, and opens this one. */
export function reLaunch(address: string, opening: Opening = {}) {
  const page = makePage(address, opening)
  if (!page) return false
  tabs.clear()
  if (rules.isTab(page.path)) tabs.set(page.path, page)
  put([page])
  return true
}

/** A tab that is open already takes over the new parameters: each switch to it is an opening. */
export function switchTab(address: string, opening: Opening = {}) {
  const page = makePage(address, opening)
  if (!page || !rules.isTab(page.path)) return false
  const tab = tabs.get(page.path) ?? page
  tabs.set(tab.path, Object.assign(tab, { params: page.params, extra: page.extra }))
  put([tab])
  return true
}

/** Whether the page on top stays: it said so, or it has led the user elsewhere by itself. */
const staysOpen = (top: PageRecord, reason: BackReason) =>
  !!backHandlers.get(top.id)?.some((stays) => stays(reason) || !isTop(top))

/**
 * Closes that many pages; it stops at the lowest one. With a reason it is the user who goes back, and the page is
 * asked first. Without one the app does so by itself, and nothing holds it up.
 */
export function navigateBack(count = 1, reason?: BackReason) {
  const top = topPage()
  // The phone's back key closes what lies on top first.
  const closed = reason === 'backbutton' && closeTopOverlay()
  if (!top || closed || (reason && staysOpen(top, reason))) return followInHistory()
  if (reason && stack.length > 1) left.add(top.id)
  if (stack.length > 1) put(stack.slice(0, Math.max(1, stack.length - Math.max(1, Math.floor(count)))))
  else if (reason === 'backbutton') leaveApp()
  else if (!rules.isTab(top.path)) rules.afterLast()
}

/** Closes a page without asking it and hands its opener a result. Nothing happens when it is not on top. */
export function closePage(page: PageRecord, result?: unknown) {
  if (!isTop(page)) return
  const opener = stack.at(-2)
  if (!waiting.has(page.id) && opener && result !== undefined) unclaimed.set(opener.id, { from: page, result })
  waiting.get(page.id)?.(result)
  waiting.delete(page.id)
  if (stack.length > 1) put(stack.slice(0, -1))
  else if (!rules.isTab(page.path)) rules.afterLast()
}

/* The browser's history */

let browserDepth = 0
let travelling = false

/**
 * Browsers pass over an entry that was laid without a tap: "back" would leave the app while a question is open on the
 * lowest page. So that page's entry waits for the next tap.
 */
function followInHistory(tap?: Event) {
  if (travelling || !stack.length) return
  const depth = stack.length
  if (browserDepth > depth) {
    travelling = true
    history.go(depth - browserDepth)
    return
  }
  if (!browserDepth && depth === 1 && !tap) {
    // A finger's "pointerdown" is no tap to them yet.
    addEventListener('click', followInHistory, { capture: true, once: true })
    return write('replaceState', 0, stack)
  }
  while (browserDepth < depth) {
    browserDepth++
    write('pushState', browserDepth)
  }
  write('replaceState', depth)
}

/** Whoever has no page to go back to stays, and with the next tap all is as before. */
function leaveApp() {
  followInHistory()
  history.back()
}

function write(how: 'pushState' | 'replaceState', depth: number, pages = stack.slice(0, depth)) {
  const top = pages.at(-1)!
  const address = addressOf(top.path, top.params)
  const state: HistoryState = { depth, stack: [...pages] }
  try {
    history[how](state, '', address)
  } catch {
    // Some browsers limit the size of an entry. Then a reload finds the plain values of the address.
    history[how]({ depth, stack: pages.map(({ id, path }) => ({ id, path, params: {} })) }, '', address)
  }
}

function onPopState(event: PopStateEvent) {
  const depth = (event.state as HistoryState | null)?.depth ?? 0
  const steps = browserDepth - depth
  browserDepth = depth
  if (travelling) travelling = false
  else if (steps > 0) {
    // Browsers that don't tell may have shown one.
    browserMoves = event.hasUAVisualTransition ?? true
    navigateBack(steps, 'backbutton')
    browserMoves = false
    return
  }
  // A phone knows no "forward": the browser is brought back to where the app is.
  followInHistory()
}

/**
 * Takes over the window: the stack of the history entry after a reload, else the page of the address. False when
 * there is no such page and the first one is opened in its place.
 */
export function startPageStack(pageRules: PageRules) {
  rules = pageRules
  addEventListener('popstate', onPopState)
  const state = history.state as HistoryState | null
  const kept = state?.stack?.filter((page) => rules.resolve(page.path)) ?? []
  browserDepth = state?.depth ?? 0
  if (kept.length) {
    nextId = Math.max(...kept.map((page) => page.id)) + 1
    for (const page of kept) if (rules.isTab(page.path)) tabs.set(page.path, page)
    put(kept)
    return true
  }
  if (reLaunch(location.pathname === '/' ? rules.entry : location.pathname + location.search)) return true
  reLaunch(rules.entry)
  return false
}

/* What the tab bar's icons are marked with */

export const tabMarks = reactive<Record<number, string>>({})
export const setTabBarBadge = (index: number, text: string) => void (tabMarks[index] = text)
export const removeTabBarBadge = (index: number) => void delete tabMarks[index]
