import { ref } from 'vue'
import { lookAgain, onReturn, onShow, pageAround, run, showAgain } from '@/platform/page'
import { isTop, wasLeft } from '@/platform/pageStack'
import { doubleTap, holdTaps } from '@/platform/tapGuard'
import { countLostAnswers, isNoAnswer } from '../service/http'

interface Options<Args extends unknown[]> {
  /** The page leaves after a success: the button stays locked until the user comes back to it. */
  leaves?: boolean
  /**
   * Learns how things stand after a call that got no answer, so that nobody acts twice. Gets what was sent, and answers
   * 'done' where it has happened: then nothing more is sent. It only reads, since it runs again, once the line is back or
   * before the next tap counts, until it has got an answer. Without it, the page reads again whatever it shows.
   */
  recheck?: (...args: Args) => unknown
  /** In place of it, sends the same once more. At once and never later: money would leave by itself. */
  repeat?: (...args: Args) => unknown
}

const isRefused = (result: unknown) =>
  typeof result === 'object' && result !== null && 'success' in result && !result.success
const failed = (result: unknown) => result === false || isRefused(result)

/**
 * Holds a button that changes something: one tap, one request. The action answers with the
 * server's envelope, or false when it has sent nothing.
 */
export function useSubmit<Args extends unknown[], Result>(
  action: (...args: Args) => Promise<Result>,
  { leaves = false, recheck, repeat }: Options<Args> = {},
) {
  const busy = ref(false)
  let underWay = false
  const page = pageAround()
  // On the way to another app and back the page is shown again too, long before there is an answer.
  if (leaves) onShow(() => void (busy.value = underWay))

  /** Asks what became of the last call, for as long as nobody knows. */
  let open: (() => unknown) | undefined
  /** Whether it is known by now that it wasn't done, and the user is still here. */
  async function isUndone() {
    const lost = countLostAnswers()
    const outcome = await (async () => open!())().catch(() => {})
    if (countLostAnswers() !== lost) return false
    open = undefined
    return outcome !== 'done' && (!page || isTop(page.record))
  }
  if (recheck)
    onReturn(async () => {
      if (!open || underWay) return
      busy.value = underWay = true
      await isUndone()
      busy.value = underWay = false
    })

  async function submit(...args: Args): Promise<Result | undefined> {
    if (busy.value) return undefined
    busy.value = underWay = true
    const tapped = performance.now()
    let stay = false
    try {
      if (open && !(await isUndone())) return undefined
      const result = await action(...args)
      // Somebody else may have changed it, and the page goes on offering what can't work.
      if (page && isRefused(result)) void run(page, 'look')
      stay = leaves && !failed(result)
      // A quick answer may have brought the next button to this place, such as the one that takes the change back.
      if (page && !failed(result) && performance.now() - tapped < doubleTap) holdTaps()
      return result
    } catch (failure) {
      if (failure instanceof Error) throw failure
      // The HTTP client has told the user by now.
      if (!isNoAnswer(failure)) return undefined
      if (recheck) {
        open = () => recheck(...args)
        await isUndone()
      } else await (async () => (repeat ? repeat(...args) : page && lookAgain(page)))().catch(() => {})
      return undefined
    } finally {
      underWay = false
      busy.value = stay
      // Whoever went back meanwhile sees a page that knows nothing of the change.
      if (page && wasLeft(page.record)) showAgain()
    }
  }
  return { busy, submit }
}
