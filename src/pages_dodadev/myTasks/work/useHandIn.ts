import { computed, reactive, shallowRef, watch } from 'vue'
import { tellRefusal } from '@/common/service/guest'
import { useFilesCheck, askAboutUploads } from '@/common/use/useFiles'
import { useForm } from '@/common/use/useForm'
import { useSubmit } from '@/common/use/useSubmit'
import { usePage } from '@/platform/page'
import { redirectTo } from '@/platform/pageStack'
import { $http, $message } from '@/services'
import type { ApiResponse } from '@contract/envelope'
import { isIn } from '@contract/states'
import { isFirstVersion } from '@contract/tasks/firstVersion'
import { canFill, fillIn, firstEmpty, stepStates, takesFiles } from '@contract/tasks/stepList'
import { stepStatus, type FeedbackStep } from '@contract/tasks/steps'
import { atWork, takeStates } from '@contract/tasks/takes'
import { taskTypes } from '@contract/tasks/tasks'
import type { Work } from './useWork'

/**
 * What the talent fills in, and how it goes to the merchant. Typed text stays on the phone until the server has it,
 * whatever happens to the page; files lie on the server from the moment they are picked.
 */
export function useHandIn({ version, feedbackId, task, take, list, load }: Work) {
  const {
    values: texts,
    fill,
    saved,
  } = useForm<Record<number, string>>({}, { about: feedbackId, apart: true, question: false, keptDays: 60 })
  /** Where the goods are sold, which distribution of the first version asks for. */
  const {
    values: seller,
    fill: fillSeller,
    saved: sellerSaved,
  } = useForm({ account: '' }, { about: `${feedbackId} account`, question: false, keptDays: 60 })
  const platform = computed(() =>
    task.value && isFirstVersion(task.value) && task.value.task_type === taskTypes.distribution
      ? task.value.distribution_platform_name
      : undefined,
  )
  const filesArrived = useFilesCheck()
  const { isTop } = usePage()
  askAboutUploads()
  const files = reactive<Record<number, string | undefined>>({})

  /** The step that kept the work from being sent. */
  const missing = shallowRef<{ at: number }>()
  function stopAt(at: number, problem: string) {
    missing.value = { at }
    $message.error(problem)
  }

  const states = () => stepStates(list.value?.steps ?? [], take.value?.status)
  const isOpen = (at: number) => canFill(states()[at], take.value?.status)

  watch(list, (now) => {
    if (take.value?.status === takeStates.failed) return saved()
    fillSeller({ account: take.value?.third_party_platform_account ?? '' })
    // While the merchant or customer service decides, the phone goes on keeping what is there.
    const open = now?.steps.flatMap(({ feedbackVal = '' }, at) => (isOpen(at) ? [[at, feedbackVal] as const] : []))
    if (!open?.length) {
      // Its answer may have been lost, but the merchant has it. Files lie on the server anyway.
      const isThere = (step: FeedbackStep, at: number) =>
        takesFiles(step) || !texts[at] || texts[at] === step.feedbackVal
      if (now?.steps.every(isThere)) saved()
      return
    }
    fill(Object.fromEntries(open))
    for (const at of Object.keys(texts).map(Number)) if (!isOpen(at)) delete texts[at]
  })

  /** The steps with everything that is filled in, or nothing after telling what is missing. */
  function filled(last = Infinity) {
    const steps = list.value?.steps
    if (!steps) return void $message.error('工作内容无法读取，请返回后重试。')
    if (!filesArrived()) return
    const unread = steps.findIndex(
      (step, at) => at <= last && takesFiles(step) && isOpen(at) && files[at] === undefined,
    )
    if (unread >= 0) return stopAt(unread, `第${unread + 1}步的文件还没有加载出来，请稍后重试`)
    const answers = steps.map((_, at) => ({ feedbackVal: files[at] ?? texts[at] }))
    const done = fillIn(steps, answers, take.value!.status)
    const empty = firstEmpty(done, last)
    if (empty < 0) return done
    stopAt(empty, version.missing(steps[empty]!, empty))
  }

  /** All of it, to be handed in now. */
  function complete() {
    const steps = filled()
    if (!steps || !platform.value || seller.account.trim()) return steps
    $message.error(`${platform.value}号不能为空！`)
  }

  const send = (steps: FeedbackStep[]) => ({ feedbackId, feedback_content_and_attachment: JSON.stringify(steps) })

  const { busy: handingIn, submit: handIn } = useSubmit(
    async () => {
      const steps = complete()
      if (!steps) return false
      const answer: ApiResponse<unknown> = await version.handIn(feedbackId, steps, seller.account)
      if (answer.success) {
        saved()
        sellerSaved()
        if (isTop()) redirectTo('/pages_dodadev/myTasks/success')
      } else {
        tellRefusal(answer.message)
        // It stands otherwise than shown, or its time is over.
        void load()
      }
      return answer
    },
    { leaves: true, recheck: async () => (await load(), !isIn(atWork, take.value?.status) && 'done') },
  )

  /** The merchant looks at the steps up to the gate before the talent goes on. */
  const { busy: sending, submit: sendSteps } = useSubmit(
    async () => {
      const steps = filled(list.value?.steps[0]?.showStep)
      if (!steps) return false
      const { passed, underReview } = stepStatus
      const answer = await $http.post(
        '/user/tasks/examine',
        send(
          steps.map((step, at) =>
            at > Number(step.showStep) || step.examineStatus === passed
              ? step
              : { ...step, examineStatus: underReview },
          ),
        ),
      )
      if (answer.success) {
        saved()
        $message.success(answer.result)
      }
      await load()
      return answer
    },
    { recheck: load },
  )

  return {
    texts,
    seller,
    writeAccount: (account: string) => void (seller.account = account),
    platform,
    /** Nothing but the text: some forget their files. */
    hasNoFiles: () => !Object.values(files).some(Boolean),
    missing,
    complete,
    write: (at: number, text = '') => void (texts[at] = text),
    attach: (at: number, addresses?: string) => void (files[at] = addresses),
    states,
    isOpen,
    busy: computed(() => handingIn.value || sending.value),
    handIn,
    sendSteps,
  }
}

export type HandIn = ReturnType<typeof useHandIn>
