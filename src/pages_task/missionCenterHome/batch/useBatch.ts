import { computed, ref } from 'vue'
import { useIntention } from '@/common/use/useIntention'
import { usePagedList } from '@/common/use/usePagedList'
import { useSubmit } from '@/common/use/useSubmit'
import { showModal } from '@/platform/overlay'
import { $http, $message, $Route } from '@/services'
import type { ApiResponse, PageResult } from '@contract/envelope'
import type { Intention } from '@contract/intention'
import { someInTheWay, type MerchantTake, type ReviewList } from '@contract/tasks/reviews'

/** How many talents one decision can be about. */
const mostAtOnce = 20

interface Options {
  /** The page leaves after a success. */
  leaves?: boolean
}

/** The talents of a task who wait for the same decision, and those of them whom the merchant has chosen for it. */
export function useBatch(tabType: ReviewList, { leaves }: Options = {}) {
  const taskId = `${$Route<'batchProcessing'>().query.id ?? ''}`
  const list = usePagedList<MerchantTake>(
    (page) => {
      const answer = $http.get('/merchant/tasks/findTaskUserByStatus', { ...page, taskId, tabType, eType: 0 })
      // The same path lists evaluations, under another tab type.
      return answer as Promise<ApiResponse<PageResult<MerchantTake>>>
    },
    { pageSize: mostAtOnce },
  )
  void list.load()

  /** Ids in the order in which they were tapped. */
  const marked = ref<string[]>([])
  /** Who has left the list meanwhile is no longer chosen. */
  const chosen = computed(() =>
    marked.value.flatMap((marked) => list.items.value.find(({ id }) => id === marked) ?? []),
  )
  /** Comma-joined, as they are sent. */
  const ids = computed(() => chosen.value.map(({ id }) => id).join(','))
  const isChosen = (take: MerchantTake) => marked.value.includes(take.id)

  type Answered = Promise<ApiResponse<unknown>>
  const { confirmed } = useIntention()
  const { busy, submit } = useSubmit(
    async (send: () => Answered) => {
      $message.loading()
      const answer = await send().finally($message.loaded)
      // The list shows how things stand now.
      if (!answer.success) void list.refresh()
      // Names take longer to read than a notice stays.
      if (answer.code === someInTheWay) {
        await showModal({ title: '提示', content: answer.message, showCancel: false, confirmText: '我知道了' })
      }
      return answer
    },
    { leaves, recheck: list.refresh },
  )

  return {
    taskId,
    list,
    chosen,
    ids,
    /** For decisions about their work, as the page shows it. */
    asRead: () => ({ listMap: ids.value, versions: chosen.value.map(({ version }) => version).join(',') }),
    isChosen,
    toggle(take: MerchantTake) {
      marked.value = isChosen(take) ? marked.value.filter((id) => id !== take.id) : [...marked.value, take.id]
    },
    chooseAll: () => void (marked.value = list.items.value.map(({ id }) => id)),
    /** Whether there is anybody to decide about. */
    check(notice: string) {
      if (!chosen.value.length) $message.error(notice)
      return chosen.value.length > 0
    },
    busy,
    decide: <Fields extends object>(fields: Fields, send: (sent: Fields & Intention) => Answered) =>
      submit(() => confirmed(fields, send)),
  }
}

export type Batch = ReturnType<typeof useBatch>
