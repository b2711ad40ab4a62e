import { useIntention } from '@/common/use/useIntention'
import { hideToast, showModal } from '@/platform/overlay'
import { usePage } from '@/platform/page'
import { $message } from '@/services'
import { draftGone } from '@contract/tasks/drafts'
import { sentInBefore } from '@contract/tasks/tasks'
import { wizardKey } from './handBack'
import type { WrittenTask } from './record'
import type { WizardVersion } from './versions'

/** Sends the task to the audit. */
export function useSubmission(version: WizardVersion, task: WrittenTask, id: string) {
  const { confirmed, isUnanswered } = useIntention(wizardKey(usePage().record))

  async function send(isNew = !id): ReturnType<WizardVersion['add']> {
    $message.loading()
    const asked = confirmed(task, (sent) => (isNew ? version.add(sent) : version.edit({ ...sent, id })))
    const answer = await asked.finally($message.loaded)
    if (answer.success || ![draftGone, sentInBefore].includes(answer.message)) return answer
    // The question says it too, and pages of before know the toast alone.
    hideToast()
    // It may have gone out from another phone, and whoever sends it once more pays once more.
    const content = `您填写的内容还在，要作为新的${version.what}提交吗？费用会另外冻结。`
    if (!(await showModal({ title: answer.message, content, confirmText: '提交' })).confirm) return answer
    delete task.draftsID
    return send(true)
  }

  return { send: () => send(), isUnanswered: () => isUnanswered(task) }
}
