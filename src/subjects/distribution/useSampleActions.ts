/*
 * Gives a page the actions on a sample order: cancelling asks, posts and then runs `changed`,
 * while tracking and the video only open pages.
 */
import { useSubmit } from '@/common/use/useSubmit'
import { showModal } from '@/platform/overlay'
import { $http, $message, $Router } from '@/services'
import { hurry } from '@/subjects/goods/hurry'
import type { InfluencerSample } from '@contract/distribution/samples'

type Order = Pick<InfluencerSample, 'id' | 'sample_sending_work_id' | 'product_id' | 'platform'>

/** What an agent does with a sample. `changed` runs once the server has it. */
export function useSampleActions(changed: () => unknown) {
  const { busy, submit: cancel } = useSubmit(
    async ({ id }: Pick<Order, 'id'>) => {
      // Declining ends here with false: nothing is posted and `changed` doesn't run.
      if (!(await showModal({ title: '提示', content: '确认取消该订单么？', confirmText: '确认' })).confirm)
        return false
      const answer = await $http.post('/distribution/cancel/order', { id })
      if (answer.success) void $message.success(answer.message)
      // Runs after a refusal by the server as well, and is awaited before the answer is handed
      // back.
      await changed()
      return answer
    },
    { recheck: changed },
  )
  return {
    busy,
    cancel,
    hurry,
    track: ({ id }: Pick<Order, 'id'>) => $Router.push({ name: 'sampleLogistics', params: { id } }),
    // The feedback page is opened with the id of the sending work, whereas `track` passes the
    // order's own.
    video: ({ sample_sending_work_id: id }: Order) => $Router.push({ name: 'sampleFeedback', params: { id } }),
  }
}
