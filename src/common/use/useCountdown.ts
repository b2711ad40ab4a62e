import { computed, ref, watch } from 'vue'
import { inForeground } from '@/platform/foreground'
import { useTimers } from '@/platform/page'
import { endTime, remainingTime } from '../util/dateText'
import { isEmpty } from '../util/empty'
import type { MomentInput } from '../util/moment'

/**
 * Counts down by the phone's clock, so it is right again at once after the phone has slept. `onEnd` runs
 * once for each end that is reached while counting, never for one that was over before.
 */
export function useCountdown(onEnd?: () => void) {
  const { after } = useTimers()
  const end = ref(0)
  const now = ref(Date.now())
  let running = false
  let cancel = () => {}

  function tick() {
    cancel()
    if (!running) return
    now.value = Date.now()
    const left = end.value - now.value
    // The next look comes when a whole number of seconds is left, so that none is skipped.
    if (left > 0) return void (cancel = after(left % 1000 || 1000, tick))
    running = false
    onEnd?.()
  }

  function countTo(time: MomentInput) {
    end.value = isEmpty(time) ? 0 : endTime(time) || 0
    now.value = Date.now()
    running = end.value > now.value
    tick()
  }

  watch(inForeground, (shown) => shown && tick())

  return {
    /** Days, hours, minutes and seconds that are left. */
    left: computed(() => remainingTime(end.value, now.value)),
    seconds: computed(() => Math.max(0, Math.round((end.value - now.value) / 1000))),
    /** A date alone ends with its day; nothing stops the countdown at zero. */
    countTo,
    countFrom: (seconds: number) => countTo(Date.now() + seconds * 1000),
    stop: () => countTo(undefined),
  }
}
