import { deviceId } from './device'
import { facility } from './facility'

export interface PushMessage {
  title: string
  content: string
  /** The phone that caused the message. */
  device_id?: string
}

/** "receive": a message arrived while the app runs. "click": the user tapped the phone's notification of it. */
export type PushEvent = 'receive' | 'click'

export interface Push {
  pushClientId(): Promise<string>
  onPush(event: PushEvent, handler: (message: PushMessage) => void): () => void
}

const browser: Push = {
  pushClientId: async () => deviceId(),
  /** Whoever gets a message in a browser announces it: `dispatchEvent(new CustomEvent('push:receive', { detail }))`. */
  onPush(event, handler) {
    const listener = (announced: Event) => handler((announced as CustomEvent<PushMessage>).detail)
    addEventListener(`push:${event}`, listener)
    return () => removeEventListener(`push:${event}`, listener)
  },
}

export const { pushClientId, onPush, provide: providePush } = facility(browser)
