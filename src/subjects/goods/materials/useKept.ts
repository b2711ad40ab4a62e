import { computed, ref } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { useSubmit } from '@/common/use/useSubmit'
import { $http, $message } from '@/services'
import { mostMaterials, selections, type GoodsMaterial, type Selection } from '@contract/goods/promotion'
import { allOf } from './chosen'
import { isDownloaded } from './usePicks'

/** What a talent has kept for one task, and which of it is now put to use. At first that is all of it. */
export function useKept(selected: { task_id: string; type: Selection }) {
  const { status, result: kept, load } = useAnswer(() => $http.get('/materialModule/listCollectionMaterials', selected))
  const all = computed(() => (kept.value ? allOf(kept.value) : []))
  const downloaded = isDownloaded(selected.type)
  const room = computed(() => mostMaterials - all.value.filter(downloaded).length)

  /** In the order in which they were chosen. */
  const ids = ref<string[]>([])
  const isChosen = ({ id }: GoodsMaterial) => ids.value.includes(id)

  async function begin() {
    if (!(await load())) return
    const open = all.value.filter((material) => !downloaded(material))
    ids.value = open.slice(0, room.value).map(({ id }) => id)
  }

  function toggle(material: GoodsMaterial) {
    if (downloaded(material)) $message.error('您已下载过该素材!')
    else if (isChosen(material)) ids.value = ids.value.filter((id) => id !== material.id)
    else if (ids.value.length >= room.value) $message.error('素材下载数量已达上限')
    else ids.value = [...ids.value, material.id]
  }

  const { busy: removing, submit: remove } = useSubmit(async (material: GoodsMaterial) => {
    const answer = await $http.post('/materialModule/cancleCollectionMaterials', {
      ...selected,
      material_id: material.id,
    })
    if (!answer.success) return answer
    ids.value = ids.value.filter((id) => id !== material.id)
    if (selected.type === selections.download) $message.toast('取消收藏成功')
    await load()
    return answer
  })

  /** Answers with what the server has taken down. */
  const { busy: using, submit: use } = useSubmit(
    async () => {
      const chosen = ids.value.flatMap((id) => all.value.find((material) => material.id === id) ?? [])
      const answer = await $http.post('/materialModule/downloadMaterials', {
        ...selected,
        material_id: ids.value.join(),
      })
      return answer.success && chosen
    },
    { leaves: true, recheck: load },
  )

  const busy = computed(() => removing.value || using.value)
  return { status, kept, room, ids, isChosen, downloaded, begin, toggle, remove, use, busy }
}
