import { openOverlay } from './overlay'
import TopModalBox from './overlays/TopModalBox.vue'

/** Whatever is absent, empty or false takes its default. */
export interface TopModalOptions {
  /** Darkness of the mask, from 0 to 1. */
  opacity?: number
  title?: string
  content?: string
  align?: 'left' | 'center' | 'right'
  cancelVal?: string
  confirmVal?: string
  cancelColor?: string
  confirmColor?: string
  /** Leaves the button out. */
  delCancel?: boolean
  delconfirm?: boolean
  /** A tap on the mask closes it, with the answer "cover". */
  IsclickEvent?: boolean
  /** The phone's back key does not close it. */
  backOff?: boolean
}

export interface TopModalAnswer {
  res: boolean
  types: 'confirm' | 'cancel' | 'cover'
}

let last: AbortController | undefined

/** Resolves when the user confirms and rejects with any other answer. Closed without one, it stays silent. */
export async function showTopModal(options: TopModalOptions = {}) {
  last = new AbortController()
  const settings = { keepsBack: options.backOff, signal: last.signal }
  const answer = await openOverlay<TopModalAnswer>(TopModalBox, { options }, settings)
  if (!answer) return new Promise<never>(() => {})
  if (!answer.res) throw answer
  return answer
}

/** Closes the dialog that was opened last, without an answer. */
export const hide = () => last?.abort()
