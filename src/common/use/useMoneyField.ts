import { computed, ref } from 'vue'
import { gesture } from '@/platform/gesture'
import { useTimers } from '@/platform/page'
import { $message } from '../service/message'
import { cutMoney } from '../util/money'

/** An amount below or above what is possible. */
export interface Limit {
  below?: number
  above?: number
  /** What the amount becomes; without it the amount stays. */
  becomes?: number
  /** The notice, or what is done in place of one. */
  tell?: string | (() => void)
}

/** Digits and one point. Further decimals are dropped as they are typed, and a Chinese full stop is a point. */
export const typedAmount = (typed: string) =>
  /^\d*(\.\d{0,2})?/.exec(typed.replace(/[。．]/g, '.').replace(/[^\d.]/g, ''))![0]

/** The first limit that the amount is beyond. */
export const limitOf = (amount: number, limits: Limit[]) =>
  limits.find(({ below = -Infinity, above = Infinity }) => amount < below || amount > above)

/** The tap that leaves the field may itself choose other limits, or another amount. */
const untilTapIsOver = 200

/**
 * An amount of yuan that is typed, for `MoneyField`. When the field is left, the amount is written out and
 * brought within the limits. A correction is seen before it is acted on: the button that sends the amount asks
 * `stands()` first, and the tap that has brought about a correction is answered no.
 */
export function useMoneyField(
  limits: (typed: string) => Limit[] = () => [],
  {
    canBeEmpty = false,
  }: { /** Nothing typed is not 0, which can be meant: the field stays empty. */ canBeEmpty?: boolean } = {},
) {
  const text = ref('')
  const amount = computed(() => Number(text.value) || 0)
  const { after } = useTimers()
  let cancel = () => {}
  let correctedBy: number | undefined

  function correct(value: number | string, by: Limit[]) {
    const limit = limitOf(Number(value) || 0, by)
    text.value = canBeEmpty && value === '' ? '' : cutMoney(limit?.becomes ?? value)
    if (typeof limit?.tell === 'string') $message.error(limit.tell)
    else limit?.tell?.()
    return !limit
  }

  function settle(by = limits(text.value)) {
    cancel()
    if (!correct(text.value, by)) correctedBy = gesture()
  }

  return {
    text,
    amount,
    type: (typed: string) => void (text.value = typedAmount(typed)),
    enter() {
      cancel()
      if (!amount.value) text.value = ''
    },
    /** The field has been left, or other limits hold. */
    left() {
      cancel()
      cancel = after(untilTapIsOver, settle)
    },
    /** Puts everything there is into the field, as far as these limits and then the usual ones allow. */
    putAll(available: number | string, most: Limit[] = []) {
      if (correct(available, most)) settle()
    },
    clear() {
      cancel()
      text.value = ''
    },
    /** A page that says by itself what is wrong with an amount gives no limits. */
    stands(by?: Limit[]) {
      settle(by)
      const stands = correctedBy !== gesture()
      correctedBy = undefined
      return stands
    },
  }
}

export type MoneyFieldState = ReturnType<typeof useMoneyField>
