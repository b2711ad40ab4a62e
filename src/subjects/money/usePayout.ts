import { hideToast, showModal } from '@/platform/overlay'
import type { ApiResponse } from '@contract/envelope'
import { $message } from '@/common/service/message'
import { $cal } from '@/common/util/money'
import { useSubmit } from '@/common/use/useSubmit'

interface Payout<Paid> {
  /** What can be paid out, as it was last read. */
  balance: () => number | undefined
  /** Reads it anew; nothing when there is no answer. */
  read: () => Promise<number | undefined>
  send: (money: number) => Promise<ApiResponse<Paid>>
  /** The money has gone. There is no result when the answer was lost on the way. */
  paid: (money: number, result?: Paid) => unknown
  /** Where the user finds payouts listed. */
  list: string
}

/**
 * Pays money out once. When an answer is lost, what is left in the account tells whether the money has gone, and
 * nothing more is sent before that is known.
 */
export function usePayout<Paid>({ balance, read, send, paid, list }: Payout<Paid>) {
  let doubtful: { money: number; before?: number } | undefined

  /** True when nothing has gone and the amount may be sent. */
  async function isClear() {
    if (!doubtful) return true
    const left = await read()
    if (left === undefined) return false
    const { money, before = 0 } = doubtful
    doubtful = undefined
    if (left === before) return true
    hideToast()
    if (left === $cal.accSub(before, money)) await paid(money)
    else await showModal({ title: '提现结果待确认', content: `请先到${list}查看，不要重复提现。`, showCancel: false })
    return false
  }

  return useSubmit(
    async (money: number) => {
      if (!(await isClear())) return false
      doubtful = { money, before: balance() }
      $message.loading()
      const answer = await send(money).finally($message.loaded)
      doubtful = undefined
      if (answer.success) await paid(money, answer.result)
      return answer
    },
    { recheck: isClear },
  )
}
