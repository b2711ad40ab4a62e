import { computed, ref, watch } from 'vue'
import { inForeground } from '@/platform/foreground'
import { useTimers } from '@/platform/page'
import { endTime, remainingTime } from '../util/dateText'
import { isEmpty } from '../util/empty'
import type { MomentInput } from '../util/moment'
import { serverNow } from '../util/serverTime'

/**
 * Counts down by a clock, so it is right again at once after the phone has slept: to a time of the servers by theirs,
 * for a number of seconds by the phone's. `onEnd` runs once for each end that is reached while counting, never for one
 * that was over before.
 */
export function useCountdown(onEnd?: () => void) {
  const { after } = useTimers()
  const end = ref(0)
  let clock = serverNow
  const now = ref(clock())
  let running = false
  let cancel = () => {}

  function tick() {
    cancel()
    if (!running) return
    now.value = clock()
    const left = end.value - now.value
    // The next look comes when a whole number of seconds is left, so that none is skipped.
    if (left > 0) return void (cancel = after(left % 1000 || 1000, tick))
    running = false
    onEnd?.()
  }

  function countTo(time: MomentInput, by = serverNow) {
    clock = by
    end.value = isEmpty(time) ? 0 : endTime(time) || 0
    now.value = clock()
    running = end.value > now.value
    tick()
  }

  watch(inForeground, (shown) => shown && tick())

  return {
    /** Days, hours, minutes and seconds that are left. */
    left: computed(() => remainingTime(end.value, now.value)),
    seconds: computed(() => Math.max(0, Math.round((end.value - now.value) / 1000))),
    /** A date alone ends with its day; nothing stops the countdown at zero. */
    countTo: (time: MomentInput) => countTo(time),
    countFrom: (seconds: number) => countTo(Date.now() + seconds * 1000, Date.now),
    stop: () => countTo(undefined),
  }
}
