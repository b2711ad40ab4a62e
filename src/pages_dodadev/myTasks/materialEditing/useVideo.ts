import { ref, toRefs, watch } from 'vue'
import { isNoAnswer } from '@/common/service/http'
import { useAnswer } from '@/common/use/useAnswer'
import { useForm } from '@/common/use/useForm'
import { useIntention } from '@/common/use/useIntention'
import { useSubmit } from '@/common/use/useSubmit'
import { $http, $message } from '@/services'
import { clipLimits, type Track } from '@contract/goods/videos'

export const steps = { clips: 0, copy: 1, result: 2 } as const

const failed = '视频合成失败，没有消耗合并次数，请稍后重试'

interface Outcome {
  made?: string
  problem?: string
}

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

  const { values, propose } = useForm(
    { videoList: [] as string[], music: undefined as Track | undefined, text: '' },
    { about: work_id, question: false },
  )
  /** The clips are in the order in which they will be seen. */
  const { videoList, music, text } = toRefs(values)
  function toggle(clip: string) {
    if (videoList.value.includes(clip)) videoList.value = videoList.value.filter((one) => one !== clip)
    else if (videoList.value.length >= clipLimits.most) $message.error(`最多只能选择${clipLimits.most}段视频!`)
    else videoList.value = [...videoList.value, clip]
  }
  function finishClips() {
    if (videoList.value.length < clipLimits.least) $message.error(`最少选择${clipLimits.least}个视频进行拼接!`)
    else open(steps.copy)
  }

  watch(goods, (now) => propose({ text: now?.video_synthesis_copywriting ?? '' }))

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

  const { confirmed, renew } = useIntention(`video ${work_id}`)
  /** Sends the choice. Whoever tries it again after a lost answer gets that video, and uses no other merge. */
  async function ask(): Promise<Outcome> {
    const wish = {
      text: text.value,
      video: videoList.value.join(),
      bgMusic: music.value?.audio_address ?? '',
      work_id,
    }
    const answer = await confirmed(wish, (sent) => $http.get('/materialModule/materialsAlignment', sent))
    if (answer.success) used.value++
    else void look()
    return answer.success ? { made: answer.result } : { problem: answer.message || failed }
  }

  /** The answer can get lost on the way, long after the talent has begun to wait for it. */
  async function findOut() {
    const made = await look()
    if (made) renew()
    return { made, problem: '暂时不知道视频是否已合成，请稍后再试，相同内容不会重复消耗合并次数' }
  }

  const { busy: merging, submit: merge } = useSubmit(async () => {
    splicingVideoSrc.value = ''
    open(steps.result)
    const { made = '', problem } = await ask().catch((failure: unknown): Outcome | Promise<Outcome> =>
      isNoAnswer(failure) ? findOut() : { problem: failed },
    )
    splicingVideoSrc.value = made
    if (made) $message.toast('合成视频成功!')
    else {
      open(steps.copy)
      $message.error(problem ?? '')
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
