import { computed, shallowRef } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { useSubmit } from '@/common/use/useSubmit'
import { $http, $message } from '@/services'
import { mostMaterials, selections, type Chosen, type GoodsMaterial, type Selection } from '@contract/goods/promotion'
import { allOf, without, type MaterialKind } from './chosen'

interface Selected {
  task_id: string
  type: Selection
}

/** What is downloaded stays downloaded; a recommendation can be made anew. */
export const isDownloaded = (type: Selection) => (material: GoodsMaterial) =>
  type === selections.download && material.download_status === 1

/**
 * What a talent picks for one task. It begins with what the server keeps: saving before that is known would replace it
 * with less.
 */
export function usePicks(
  selected: Selected,
  { full, none }: { full: string; /** Said when nothing is picked, if that won't do. */ none?: string },
) {
  const { status, result, load } = useAnswer(() => $http.get('/materialModule/listCollectionMaterials', selected))
  const picks = shallowRef<Chosen>()
  const all = computed(() => (picks.value ? allOf(picks.value) : []))
  const downloaded = isDownloaded(selected.type)

  async function begin() {
    picks.value = undefined
    if (await load()) picks.value = result.value
  }

  const isPicked = ({ id }: GoodsMaterial) => all.value.some((pick) => pick.id === id)

  function toggle(material: GoodsMaterial, kind: MaterialKind) {
    if (!picks.value) return
    if (downloaded(material)) return $message.error('您已下载过该素材!')
    if (isPicked(material)) picks.value = without(picks.value, material)
    else if (all.value.length >= mostMaterials) $message.error(full)
    else picks.value = { ...picks.value, [kind]: [...picks.value[kind], material] }
  }

  const { busy, submit: save } = useSubmit(async () => {
    if (none && !all.value.length) {
      $message.error(none)
      return false
    }
    const material_id = all.value.map(({ id }) => id).join()
    const answer = await $http.post('/materialModule/collectionMaterials', { ...selected, material_id })
    if (!answer.success) $message.error(answer.message)
    return answer
  })

  return { status, picks, all, begin, isPicked, downloaded, toggle, busy, save }
}
