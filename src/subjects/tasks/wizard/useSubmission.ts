import { useIntention } from '@/common/use/useIntention'
import { usePage } from '@/platform/page'
import { $message } from '@/services'
import { wizardKey } from './handBack'
import type { WrittenTask } from './record'
import type { WizardVersion } from './versions'

/** Sends the task to the audit. */
export function useSubmission(version: WizardVersion, task: WrittenTask, id: string) {
  const { confirmed, isUnanswered } = useIntention(wizardKey(usePage().record))
  function send() {
    $message.loading()
    return confirmed(task, (sent) => (id ? version.edit({ ...sent, id }) : version.add(sent))).finally($message.loaded)
  }
  return { send, isUnanswered: () => isUnanswered(task) }
}
