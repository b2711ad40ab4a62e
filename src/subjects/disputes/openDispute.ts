import { topPage } from '@/platform/pageStack'
import { $http, $message, $Router, getStoredUserInfo } from '@/services'
import { disputeKinds } from '@contract/disputes/complaints'
import type { Task } from '@contract/tasks/tasks'

const pages = {
  complaint: { name: 'complaint-index', refused: '您已经投诉过了' },
  report: { name: 'report-index', refused: '您已经举报过了' },
} as const

/** A talent complains about a task's merchant or reports the task, or the merchant complains about one talent: once each. */
export async function openDispute(kind: keyof typeof pages, task: Task, talentId?: string) {
  const { name, refused } = pages[kind]
  const asked = topPage()
  const wish = { user_id: getStoredUserInfo().id ?? '', task_id: task.id, delivery_type: disputeKinds[kind] }
  const answer = await $http
    .get('/complaints/getRepetitionData', talentId ? { ...wish, complaint_id: talentId } : wish)
    .catch(() => undefined)
  // The app has told by itself what went wrong with the question, and a second tap opens nothing more.
  if (!answer?.success || topPage() !== asked) return
  if (!answer.result) return $message.error(refused)
  const side = talentId
    ? { complaintType: 1 as const, respondentComplaintID: talentId }
    : { complaintType: 0 as const, respondentComplaintID: task.merchant_id }
  $Router.push({ name, params: { ...side, taskId: task.id, formData: task } })
}
