/*
 * Keeps a talent's picks for one task in a form, from loading them to sending them back. `begin`
 * has to succeed first: until then `picks` is undefined and `toggle` does nothing. After that
 * `toggle` changes the form's values, from which `all` and `isPicked` are derived, and `save`
 * sends the ids of the whole selection.
 */
import { computed, ref } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { useForm } from '@/common/use/useForm'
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
  const { values, fill, saved } = useForm<Chosen>(
    { video: [], picture: [] },
    { about: `${selected.task_id} ${selected.type}`, question: false },
  )
  // Tells an empty selection that the server has confirmed from one that hasn't been read yet.
  const isRead = ref(false)
  const picks = computed(() => (isRead.value ? values : undefined))
  const all = computed(() => (picks.value ? allOf(picks.value) : []))
  const downloaded = isDownloaded(selected.type)

  async function begin() {
    // Reset before loading, so that a failed reload leaves nothing to toggle instead of outdated
    // picks.
    isRead.value = false
    if (!(await load())) return
    fill(result.value!)
    isRead.value = true
  }

  const isPicked = ({ id }: GoodsMaterial) => all.value.some((pick) => pick.id === id)

  // The order of the checks matters. Downloaded material can't be removed, and removal comes
  // before the limit so that a full selection can still shrink. The limit counts videos and
  // pictures together.
  function toggle(material: GoodsMaterial, kind: MaterialKind) {
    if (!picks.value) return
    if (downloaded(material)) return $message.error('您已下载过该素材!')
    // Assigns into the form's own object, because `picks` hands out that very object.
    if (isPicked(material)) Object.assign(values, without(values, material))
    else if (all.value.length >= mostMaterials) $message.error(full)
    else values[kind] = [...values[kind], material]
  }

  const { busy, submit: save } = useSubmit(async () => {
    if (none && !all.value.length) {
      $message.error(none)
      return false
    }
    // Videos come first, then pictures, as in "4,9". If `none` wasn't given, an empty selection is
    // sent as an empty string.
    const material_id = all.value.map(({ id }) => id).join()
    const answer = await $http.post('/materialModule/collectionMaterials', { ...selected, material_id })
    // The form counts as saved only once the server has agreed; after a refusal the picks remain
    // as they are.
    if (answer.success) saved()
    else $message.error(answer.message)
    return answer
  })

  return { status, picks, all, begin, isPicked, downloaded, toggle, busy, save }
}
