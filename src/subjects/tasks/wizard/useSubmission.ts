import { useIntention } from '@/common/use/useIntention'
import { $message } from '@/services'
import type { WrittenTask } from './record'
import type { WizardVersion } from './versions'

/** Sends the task to the audit. */
export function useSubmission(version: WizardVersion, task: WrittenTask, id: string) {
  const { confirmed } = useIntention()
  return () => {
    $message.loading()
    return confirmed(task, (sent) =>
      id ? version.edit({ ...sent, id }) : version.add(sent),
    ).finally($message.loaded)
  }
}
