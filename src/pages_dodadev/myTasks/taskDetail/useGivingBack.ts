/*
 * Lets a talent cancel a taken task in two stages. `askToCancel` looks for a sample order that
 * belongs to this work and hands a question to `ask`; nothing is cancelled until the `submit`
 * inside that question runs `taskCancel`, which then leaves the page or reads the work again.
 */
import { useIntention } from '@/common/use/useIntention'
import { useSubmit } from '@/common/use/useSubmit'
import type { Texts } from '@/components/CustomModalCard.vue'
import { usePage } from '@/platform/page'
import { $http, $message } from '@/services'
import { statesOnTheWay, type SampleOrder } from '@contract/goods/orders'
import type { WorkAddress } from './road'
import type { Promotion } from './usePromotion'

/** A talent gives the work back. Whoever has bought a sample for it hears first that its price stays away then. */
export function useGivingBack(
  { feedbackId }: WorkAddress,
  { take, load }: Promotion,
  ask: (question: Texts & { submit: () => void }) => void,
) {
  const { back } = usePage()
  const { confirmed } = useIntention()

  const { busy: leaving, submit: taskCancel } = useSubmit(
    async () => {
      // `task_id` is read without a check, so the take has to be loaded before this runs.
      const answer = await confirmed({ taskId: take.value!.task_id }, (sent) =>
        $http.get('/user/tasks/delUserApplicationStatus', sent),
      )
      if (!answer.success) {
        $message.error(answer.message)
        void load()
      } else {
        $message.success(answer.message)
        back()
      }
      return answer
    },
    { leaves: true, recheck: load },
  )

  // A failed request counts as no sample: the question then comes without the warning, and the
  // talent can still go on.
  async function hasPaidSample() {
    const orders = await $http
      .post('/sample/orderList', { orderStatus: '', pageNum: 1, pageSize: 50 })
      .catch(() => undefined)
    const isItsSample = (order: SampleOrder) =>
      order.task_feedback_id === feedbackId && statesOnTheWay.includes(order.order_status)
    return !!orders?.success && orders.result.records.some(isItsSample)
  }
  const { busy: asking, submit: askToCancel } = useSubmit(async () => {
    const subDesc = (await hasPaidSample()) ? '您为该任务购买的样品将不再返现' : ''
    ask({ desc: '是否确认取消领取该任务？', subDesc, submit: () => void taskCancel() })
  })

  // `busy` is a function that reads both refs when called, so it covers the search for the sample
  // as well as the cancelling.
  return { busy: () => leaving.value || asking.value, askToCancel }
}
