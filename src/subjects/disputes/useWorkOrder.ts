/*
 * Loads a work order and, through a watcher on it, the dialogue, outcome and former decision that
 * the page wants. `load` runs on each showing and may then mark the order as taken up and read it
 * again. The watcher fetches the rest without being awaited, so `load` can finish before those
 * parts arrive.
 */
import { ref, shallowRef, watch } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { onShow } from '@/platform/page'
import { $http } from '@/services'
import type { PenaltyRecord } from '@contract/disputes/results'
import type { WorkOrder } from '@contract/disputes/workOrders'
import { isDecided, type OrderPage } from './orderPages'
import { useDialogue } from './useDialogue'

/** A work order with what belongs to it, read anew whenever the page is shown. */
export function useWorkOrder(id: string, page: OrderPage) {
  const {
    result: order,
    status,
    load: read,
  } = useAnswer(() => $http.get('/complaints/taskComplaintFormInfo', { complaint_form_id: id }))
  const { conversation, readDialogue, say } = useDialogue(id, page.writes?.as ?? 0)
  const former = shallowRef<PenaltyRecord[]>([])
  const outcome = shallowRef<PenaltyRecord[]>([])
  const report = shallowRef<WorkOrder>()
  const reached = ref(1)

  async function readOutcome() {
    const asked = { complaint_form_id: id, in_the_end: true }
    const answer = await $http.post('/complaints/punishData', asked).catch(() => undefined)
    // Only a successful answer replaces the outcome; after a failure the previous one stays.
    if (answer?.success) outcome.value = answer.result ?? []
  }

  async function readFormer(complaint_form_id: string) {
    // Each request catches its own failure, so one that fails doesn't cost the other. `order` is
    // the former one here and hides the ref outside.
    const [order, penalties] = await Promise.all([
      $http.get('/complaints/taskComplaintFormInfo', { complaint_form_id }).catch(() => undefined),
      $http.post('/complaints/punishData', { complaint_form_id }).catch(() => undefined),
    ])
    if (order?.success) report.value = order.result
    if (penalties?.success) former.value = penalties.result ?? []
  }

  watch(order, (now) => {
    if (!now) return
    // A progress value without an entry in `page.reached` keeps the step shown so far, which is 1
    // at first.
    reached.value = page.reached[now[page.progress]] ?? reached.value
    void readDialogue()
    if (page.showsOutcome && isDecided(page, now)) void readOutcome()
    if (page.showsFormer && now.parent_id) void readFormer(now.parent_id)
  })

  async function load() {
    const { takesUp } = page
    // The read has to come first, because the checks after it look at the order just loaded.
    if (!(await read()) || !takesUp || !order.value || order.value.needs_other_staff) return
    // Lists take up what they open. Whoever comes by a card finds it as new as it was.
    if (Number(order.value[takesUp.code]) >= takesUp.to) return
    // An order at or past `takesUp.to` has returned above, so none is set back: with `to` at 2,
    // one at 1 is moved and one at 3 is left.
    const answer = await $http
      .post('/complaints/taskComplaintFormUpdateStatus', { id, [takesUp.code]: takesUp.to })
      .catch(() => undefined)
    if (answer?.success) await read()
  }
  onShow(load)

  return { order, status, conversation, former, outcome, report, reached, load, say }
}
