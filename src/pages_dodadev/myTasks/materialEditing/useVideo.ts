import { ref, shallowRef, watch } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { useSubmit } from '@/common/use/useSubmit'
import { $http, $message } from '@/services'
import { clipLimits, type Track } from '@contract/goods/videos'

export const steps = { clips: 0, copy: 1, result: 2 } as const

/** The video that a talent makes for a work: of which clips, with which music and text, and what came of it. */
export function useVideo({ goodsId, work_id, used: usedBefore }: { goodsId: string; work_id: string; used: number }) {
  const {
    result: goods,
    status,
    load,
  } = useAnswer(() => $http.get('/wxdistribution/distributionGoodsInfo', { id: goodsId }))
  void load()

  const stepsIndex = ref<number>(steps.clips)
  /** The furthest step that can be opened. */
  const completeStepIndex = ref<number>(steps.clips)
  function open(step: number) {
    stepsIndex.value = completeStepIndex.value = step
  }

  /** In the order in which they will be seen. */
  const videoList = ref<string[]>([])
  function toggle(clip: string) {
    if (videoList.value.includes(clip)) videoList.value = videoList.value.filter((one) => one !== clip)
    else if (videoList.value.length >= clipLimits.most) $message.error(`最多只能选择${clipLimits.most}段视频!`)
    else videoList.value = [...videoList.value, clip]
  }
  function finishClips() {
    if (videoList.value.length < clipLimits.least) $message.error(`最少选择${clipLimits.least}个视频进行拼接!`)
    else open(steps.copy)
  }

  const music = shallowRef<Track>()
  const text = ref('')
  watch(goods, (now) => void (text.value ||= now?.video_synthesis_copywriting ?? ''))

  /** How often clips have been merged for this work. */
  const used = ref(usedBefore)
  const splicingVideoSrc = ref('')

  /** What the server has made of it, as far as it has told. */
  async function look() {
    const answer = await $http.get('/user/tasks/getMyTaskInfo', { feedbackId: work_id }).catch(() => undefined)
    if (!answer?.success) return
    const isNew = answer.result.video_generate_count > used.value
    used.value = answer.result.video_generate_count
    return isNew ? answer.result.composite_video : undefined
  }
  // The page's address still names the count of its first opening after a reload.
  void look()

  const { busy: merging, submit: merge } = useSubmit(async () => {
    splicingVideoSrc.value = ''
    open(steps.result)
    const answer = await $http
      .get('/materialModule/materialsAlignment', {
        text: text.value,
        video: videoList.value.join(),
        bgMusic: music.value?.audio_address ?? '',
        work_id,
      })
      .catch(() => undefined)
    if (answer?.success) used.value++
    // The answer can get lost on the way, long after the talent has begun to wait for it.
    const made = answer?.success ? answer.result : await look()
    splicingVideoSrc.value = made ?? ''
    if (made) $message.toast('合成视频成功!')
    else {
      open(steps.copy)
      $message.error((!answer?.success && answer?.message) || '视频合成失败，没有消耗合并次数，请稍后重试')
    }
    return !!made
  })

  return {
    goods,
    status,
    load,
    stepsIndex,
    completeStepIndex,
    videoList,
    toggle,
    finishClips,
    music,
    text,
    used,
    merging,
    merge,
    splicingVideoSrc,
  }
}

export type Video = ReturnType<typeof useVideo>
