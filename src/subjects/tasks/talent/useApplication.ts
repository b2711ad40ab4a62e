import { useResultOf } from '@/common/use/useResultOf'
import { ref } from 'vue'
import { askToSignIn, isSignedIn, tellRefusal } from '@/common/service/guest'
import { useSubmit } from '@/common/use/useSubmit'
import type { Texts } from '@/components/CustomModalCard.vue'
import { usePage, useTimers } from '@/platform/page'
import { storage } from '@/platform/storage'
import { $http, $message, getStoredUserInfo } from '@/services'
import { staffInfo } from '@/store'
import { isBanned, renewStaff } from '@/store/staff'
import { isFirstVersion } from '@contract/tasks/firstVersion'
import { resumeLimits } from '@contract/tasks/resumes'
import { notApplied, takeStates, type TaskFeedback } from '@contract/tasks/takes'
import type { Task } from '@contract/tasks/tasks'
import { noticeFor } from './notice'

type Wanted = Pick<Task, 'id' | 'task_type_name' | 'task_function_version'>
type Ask = (question: Texts & { submit?: () => void }) => void

const lostByLeaving = '商家已录用您。取消后，已完成的部分不会结算，也不能恢复。'

/**
 * A talent applies for a task, or takes the application back. Whoever has no resume yet writes one on the way. `applied`
 * hears of the new take and of what the server says to it; `lookAgain` finds out how things stand after a refusal or a
 * lost answer.
 */
export function useApplication(
  ask: Ask,
  applied: (feedbackId: string, message: string) => void,
  lookAgain: () => Promise<void>,
) {
  const { back } = usePage()
  const { after } = useTimers()
  /** The name of the default resume, while the talent decides whether it is good enough for this kind of work. */
  const usualResume = ref('')
  let hasRoom = true

  const { busy: sending, submit: send } = useSubmit(
    async (task: Wanted, withUsual: boolean = !isFirstVersion(task)) => {
      usualResume.value = ''
      $message.loading()
      const answer = await $http
        .get('/user/tasks/updateUserApplicationStatus', {
          taskId: task.id,
          tourist_pattern: storage.get('tourist_pattern') ?? '',
          // Of first-version work the talent is asked first whether the default resume will do.
          ...(withUsual && { isDefaultResume: 1 }),
        })
        .finally($message.loaded)
      if (answer.success && answer.result) applied(answer.result, answer.message)
      else if (answer.success) await askForResume(task)
      else {
        tellRefusal(answer.message)
        await lookAgain()
      }
      return answer
    },
    { recheck: lookAgain },
  )

  const openResume = useResultOf('myTasksEditresume', (_: string, { wanted }) => void send(wanted!))
  function writeResume({ id, task_type_name, task_function_version }: Wanted) {
    // The default one can still be sent.
    if (!hasRoom) return void $message.success('最多只能添加三个简历哟~')
    usualResume.value = ''
    void openResume({ task_type_name, wanted: { id, task_type_name, task_function_version } })
  }

  async function askForResume(task: Wanted) {
    const resumes = await $http.get('/resume/findResumeList').catch(() => undefined)
    hasRoom = !resumes?.success || resumes.result.records.length < resumeLimits.resumes
    const usual = resumes?.success && resumes.result.records.find((resume) => resume.selected_by_default)
    if (usual) usualResume.value = usual.resume_name
    else ask({ desc: '请先创建对应简历才能报名!', submit: () => writeResume(task) })
  }

  const { busy: asking, submit: apply } = useSubmit(async (task: Task) => {
    if (!isSignedIn()) return askToSignIn()
    $message.loading()
    try {
      await renewStaff()
      const staff = staffInfo()
      // They have been told by now.
      if (staff && isBanned(staff)) return
      if (task.merchant_id === getStoredUserInfo().id) return $message.error('不能报名自己发布的任务')
      ask({ ...(await noticeFor(task)), submit: () => void send(task) })
    } finally {
      $message.loaded()
    }
  })

  const { busy: leaving, submit: leave } = useSubmit(
    async (sent: { taskId: string; version?: number }) => {
      const answer = await $http.get('/user/tasks/delUserApplicationStatus', sent)
      if (answer.success) void $message.success(answer.message)
      else $message.error(answer.message)
      if (answer.success || answer.message === notApplied) after(2000, back)
      else await lookAgain()
      return answer
    },
    { leaves: true, recheck: lookAgain },
  )
  /** The merchant may have taken them on since the application was read. */
  const withdraw = ({ task_id: taskId, version, status }: TaskFeedback) =>
    ask({
      desc: '确定要取消报名吗？',
      subDesc: status === takeStates.applied ? undefined : lostByLeaving,
      submit: () => void leave({ taskId, version }),
    })

  return { apply, withdraw, send, writeResume, usualResume, busy: () => sending.value || asking.value || leaving.value }
}
