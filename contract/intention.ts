/**
 * Goes along with whatever pays, orders or places: the key of what the user has confirmed, made when they confirm
 * and the same in every repetition. The back end acts once for a key and answers repetitions alike.
 */
export interface Intention {
  intention_key: string
}

export const isIntentionKey = (text: string) => /^[\w-]{16,64}$/.test(text)
