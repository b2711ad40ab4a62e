import { onScopeDispose } from 'vue'

/**
 * What distant parts of the app tell each other, with what goes along. A part that has an event of its own adds it:
 * `declare module '@/platform/events' { interface AppEvents { changeTab: string } }`
 */
export interface AppEvents {
  /** False: something covers the page, which must not scroll underneath. */
  noScroll: boolean
  getPaySuccess: boolean
  /** The id of the entry that its list drops. */
  delItem: string
  updateChoosedBankCard: object
  onButton: 'confirm' | 'cancel'
}

type Name = keyof AppEvents
/** Written as a method, so that a handler may know more of a record than this map does. */
type Handler<Detail> = { handle(detail: Detail): void }['handle']

/** Each handler, and whether it is asked once only. */
const listening = new Map<Name, Map<Handler<never>, boolean>>()

function listen<N extends Name>(name: N, handler: Handler<AppEvents[N]>, single: boolean) {
  const handlers = listening.get(name) ?? new Map<Handler<never>, boolean>()
  listening.set(name, handlers.set(handler, single))
  const stop = () => off(name, handler)
  // Made while a component is set up, a subscription ends with it.
  onScopeDispose(stop, true)
  return stop
}

export const on = <N extends Name>(name: N, handler: Handler<AppEvents[N]>) => listen(name, handler, false)
export const once = <N extends Name>(name: N, handler: Handler<AppEvents[N]>) => listen(name, handler, true)

/** Without a handler, everybody stops listening. */
export function off<N extends Name>(name: N, handler?: Handler<AppEvents[N]>) {
  if (handler) listening.get(name)?.delete(handler)
  else listening.delete(name)
}

export function emit<N extends Name>(name: N, detail: AppEvents[N]) {
  for (const [handler, single] of [...(listening.get(name) ?? [])]) {
    if (single) off(name, handler)
    try {
      ;(handler as Handler<AppEvents[N]>)(detail)
    } catch (error) {
      // One listener's fault must not keep the news from the others, nor stop the sender.
      console.error(error)
    }
  }
}
