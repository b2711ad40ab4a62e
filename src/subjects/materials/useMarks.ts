import { computed, ref } from 'vue'
import { useSubmit } from '@/common/use/useSubmit'
import type { PagedListState } from '@/common/use/usePagedList'
import { showModal } from '@/platform/overlay'
import { $message } from '@/services'
import type { ApiResponse } from '@contract/envelope'

interface Options<Item> {
  /** The list in sight: only what it shows is deleted. */
  list: () => PagedListState<Item>
  remove: (ids: string[]) => Promise<ApiResponse>
  /** Told when nothing is marked. */
  nothing: string
  done: () => unknown
}

/** Marks things of a list to delete them together. */
export function useMarks<Item extends { id: string }>({ list, remove, nothing, done }: Options<Item>) {
  const managing = ref(false)
  /** By id, so that a mark stays on its thing however the list moves. */
  const marked = ref(new Set<string>())
  const chosen = computed(() =>
    list()
      .items.value.filter(({ id }) => marked.value.has(id))
      .map(({ id }) => id),
  )

  const { busy, submit: discard } = useSubmit(
    async (ids: string[]) => {
      if (!ids.length) {
        $message.error(nothing)
        return false
      }
      if (!(await showModal({ title: '提示', content: '是否确认删除该素材？' })).confirm) return false
      const answer = await remove(ids)
      if (answer.success) {
        $message.toast('删除成功')
        ids.forEach((id) => marked.value.delete(id))
      }
      // Of what can't be deleted some may be gone already.
      await done()
      return answer
    },
    { recheck: async () => done() },
  )

  return {
    managing,
    busy,
    isMarked: (id: string) => marked.value.has(id),
    toggle: (id: string) => void (marked.value.delete(id) || marked.value.add(id)),
    discard,
    discardMarked: () => discard(chosen.value),
  }
}
