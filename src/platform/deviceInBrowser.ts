import { onScopeDispose } from 'vue'
import { readAgent } from './agent'
import { atTap } from './atTap'
import type { Device, NetworkType, SystemInfo } from './device'
import { isKnownApp, targetOf, type Target } from './outsideApps'
import { openSheet } from './overlay'
import { randomKey } from './randomKey'

export function systemInfo(): SystemInfo {
  const root = globalThis.document?.documentElement
  const inset = (name: string) => (root && parseFloat(getComputedStyle(root).getPropertyValue(name))) || 0
  const safeArea = { top: inset('--status-bar'), bottom: inset('--home-bar') }
  return {
    ...readAgent(globalThis.navigator?.userAgent ?? ''),
    windowWidth: globalThis.document?.getElementById('frame')?.clientWidth || globalThis.innerWidth || 0,
    windowHeight: globalThis.innerHeight ?? 0,
    statusBarHeight: safeArea.top,
    safeArea,
  }
}

let id = ''
const tenYears = 10 * 365 * 24 * 3600

/** It lies in a cookie: signing out empties the whole storage. Writing it again at each start keeps it from expiring. */
export function deviceId() {
  if (id) return id
  id = /(?:^|; )device_id=(\w+)/.exec(globalThis.document?.cookie ?? '')?.[1] ?? randomKey()
  if (globalThis.document) document.cookie = `device_id=${id}; path=/; max-age=${tenYears}; samesite=lax`
  return id
}

function writeByCommand(text: string) {
  const before = document.activeElement as HTMLElement | null
  const field = document.createElement('textarea')
  field.value = text
  field.style.cssText = 'position: fixed; opacity: 0'
  document.body.append(field)
  field.select()
  const copied = document.execCommand('copy')
  field.remove()
  before?.focus({ preventScroll: true })
  return copied
}

/** Browsers inside other apps refuse, and pages without https have no clipboard. The old command works there. */
const write = (text: string) =>
  (async () => navigator.clipboard.writeText(text))().catch((refusal) => {
    if (!writeByCommand(text)) throw refusal
  })

export const setClipboard = (text: string) =>
  atTap(() => write(text), { content: '内容已准备好，点击“复制”即可使用。', confirmText: '复制' })

/** A phone asks by itself before it calls or writes; elsewhere, and for other apps, a sheet names the target. */
async function leaveFor(target: Target): Promise<boolean> {
  const asks = readAgent(navigator.userAgent).platform !== 'web'
  if (target.kind === 'web') {
    const tab = window.open(target.href, '_blank')
    if (tab) tab.opener = null
    if (tab) return true
  } else if (target.kind !== 'app' && asks) {
    location.href = target.href
    return true
  }
  return !!(await openSheet<boolean>(() => import('./overlays/LeaveSheet.vue'), target))
}

export function openUrl(address: string) {
  const target = targetOf(address)
  if (target) void leaveFor(target)
  return !!target
}

export async function leaveTo(address: string): Promise<boolean | undefined> {
  const target = targetOf(address)
  return target && leaveFor(target)
}

interface Connection extends EventTarget {
  type?: string
}
const connection = () => (navigator as Navigator & { connection?: Connection }).connection

export function networkType(): NetworkType {
  if (!navigator.onLine) return 'none'
  const type = connection()?.type
  return type === 'wifi' || type === 'cellular' ? type : 'unknown'
}

/** Calls back at each of the events until it is stopped, or until the component being set up has gone. */
function follow(sources: [EventTarget | null | undefined, string][], listener: (event: Event) => void) {
  for (const [source, event] of sources) source?.addEventListener(event, listener)
  const stop = () => {
    for (const [source, event] of sources) source?.removeEventListener(event, listener)
  }
  onScopeDispose(stop, true)
  return stop
}

/** What the window loses to anything less is the browser's own bar. */
const smallestKeyboard = 120

export function onKeyboardHeight(listener: (height: number) => void) {
  const view = window.visualViewport
  let width = 0
  let full = 0
  let last = 0
  const read = () => {
    if (!view) return
    // Without a field to type in, the window itself has changed: another app shares the screen.
    const isTyping = !!document.activeElement?.matches('input, textarea, [contenteditable=true]')
    full = isTyping && view.width === width ? Math.max(full, view.height) : view.height
    width = view.width
    const missing = Math.round(full - view.height)
    const height = missing > smallestKeyboard ? missing : 0
    if (height !== last) listener((last = height))
  }
  read()
  return follow([[view, 'resize']], read)
}

export const appVersion = () => __APP_VERSION__
export const getClipboard = async () => navigator.clipboard.readText()
export const makePhoneCall = (number: string) => /\d/.test(number) && openUrl(`tel:${number.replace(/[^\d+,-]/g, '')}`)
/** A browser can't tell. What has a name here can be opened, as a sheet. */
export const isAppInstalled = isKnownApp
export const vibrate = () => void navigator.vibrate?.(15)
export const restart = () => location.replace('/')

export function onNetworkChange(listener: Parameters<Device['onNetworkChange']>[0]) {
  // After a short break the line is back before anybody hears that it was gone.
  const tell = ({ type }: Event) =>
    listener({ isConnected: type !== 'offline' && navigator.onLine, networkType: networkType() })
  return follow(
    [
      [window, 'online'],
      [window, 'offline'],
      [connection(), 'change'],
    ],
    tell,
  )
}

export function exit() {
  window.close()
  // Only a window that a script has opened closes; any other is left empty.
  location.replace('about:blank')
}

export function lockPortrait() {
  const orientation = screen.orientation as ScreenOrientation & { lock?: (to: string) => Promise<void> }
  orientation?.lock?.('portrait-primary').catch(() => {})
}

let screenLock: Promise<WakeLockSentinel | undefined> | undefined
/** The browser itself lets go when the app is hidden, and may refuse when the battery is low. */
export function keepScreenOn(on: boolean) {
  void screenLock?.then((lock) => lock?.release())
  screenLock = on ? navigator.wakeLock?.request('screen').catch(() => undefined) : undefined
}
