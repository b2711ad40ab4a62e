import { reactive, watch } from 'vue'
import { useFilesCheck, askAboutUploads } from '@/common/use/useFiles'
import { useForm } from '@/common/use/useForm'
import { useSubmit } from '@/common/use/useSubmit'
import { usePage } from '@/platform/page'
import { $http, $message } from '@/services'
import { renewStaff } from '@/store/staff'
import { promotionKinds as kinds } from '@contract/goods/promotion'
import { isIn } from '@contract/states'
import { atWork } from '@contract/tasks/takes'
import type { WorkAddress } from './road'
import type { Promotion } from './usePromotion'

/** What the talent hands in. Their text stays on the phone until the server has it; files lie there at once. */
export function useFeedback({ feedbackId }: WorkAddress, { take, kind, load }: Promotion) {
  const { values, fill, saved } = useForm({ content: '' }, { about: feedbackId, question: false, keptDays: 60 })
  const files = reactive<{ pictures?: string[]; videos?: string[] }>({})
  const filesArrived = useFilesCheck()
  const { back } = usePage()
  askAboutUploads()

  watch(take, (now) => {
    if (now && isIn(atWork, now.status)) fill({ content: now.task_feedback ?? '' })
    // The answer to it may have been lost.
    else if (now?.task_feedback === values.content) saved()
  })

  function problem() {
    if (kind.value === kinds.copy) return values.content.trim() ? '' : '文案不能为空！'
    if (!files.pictures || !files.videos) return '文件还没有加载出来，请稍后重试'
    return files.pictures.length + files.videos.length ? '' : '请上传图片或视频！'
  }

  const { busy, submit } = useSubmit(
    async () => {
      if (!filesArrived()) return false
      const told = problem()
      if (told) {
        $message.error(told)
        return false
      }
      $message.loading()
      const answer = await $http
        .post('/user/tasks/updateUserSubmitInfo/new', {
          feedbackId,
          content: values.content,
          attachment: files.pictures?.join() ?? '',
          material_video_attachment: files.videos?.join() ?? '',
        })
        .finally($message.loaded)
      if (!answer.success) {
        // It stands otherwise than shown, or its time is over.
        void load()
        return answer
      }
      saved()
      $message.success(answer.result)
      back()
      // The first work is done: from now on other prices hold.
      renewStaff().catch(() => {})
      return answer
    },
    { leaves: true, recheck: async () => (await load(), !isIn(atWork, take.value?.status) && 'done') },
  )

  return { values, files, busy, submit }
}

export type Feedback = ReturnType<typeof useFeedback>
