/*
 * Keeps the dialogue of one work order: `readDialogue` replaces the list with the first page of up
 * to 999 entries, and `say` saves an entry and then reads again.
 */
import { shallowRef } from 'vue'
import { $http } from '@/services'
import type { ComplaintFormDialogue } from '@contract/disputes/workOrders'

/** What was said about a work order. Staff speak `as` 0, its sides as 1. */
export function useDialogue(task_complaint_form_id: string, as: 0 | 1) {
  const conversation = shallowRef<ComplaintFormDialogue[]>([])

  async function readDialogue() {
    const asked = { pageNo: 1, pageSize: 999, task_complaint_form_id, dialog_type: 0 }
    // A failed read is swallowed and leaves the list as it was.
    const answer = await $http.get('/complaints/complaintFormDialoguePage', asked).catch(() => undefined)
    if (answer?.success && answer.result) conversation.value = answer.result.records
  }

  /** Whether it is there now. */
  async function say(content: string, picture: string) {
    const said = { task_complaint_form_id, type: as, content, picture, dialog_type: 0 }
    // Not caught, unlike the read: a lost request rejects to whoever called `say`.
    const answer = await $http.post('/complaints/saveComplaintFormDialogue', said)
    if (!answer.success || !answer.result) return false
    await readDialogue()
    return true
  }

  return { conversation, readDialogue, say }
}
