import { computed } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { useForm } from '@/common/use/useForm'
import { onShow, usePage } from '@/platform/page'
import { takeBack } from './handBack'
import { taskStates } from '@contract/tasks/tasks'
import { fromTask, type WrittenTask } from './record'
import type { WizardVersion } from './versions'

interface Opening {
  /** A task that is corrected, or with `republish` published another time. */
  id: string
  republish: boolean
  /** A draft to go on with. */
  draftsID: string
}

/** The record that the wizard writes: where it comes from, and how it is kept as a draft. */
export function useWrittenTask(version: WizardVersion, { id, republish, draftsID }: Opening) {
  const { record } = usePage()
  /** It begins with the words of a task, and is another one. */
  const isNew = !id || (republish && version.republishes === 'new')
  const about = id && isNew ? `${id} again` : id || draftsID
  const { values: task, fill, saved } = useForm<WrittenTask>({}, { about, question: false })
  const wasLost = Object.keys(task).length > 0

  function clear() {
    for (const name of Object.keys(task)) delete task[name as keyof WrittenTask]
  }
  function replace(record: WrittenTask) {
    clear()
    Object.assign(task, record, { begun: Date.now() })
  }

  const tasks = useAnswer(() => version.task(id))
  const drafts = useAnswer(() => version.draft(draftsID), { once: true })
  const edited = tasks.result
  const isRejected = computed(() => edited.value?.task_status === taskStates.rejected)

  /** Whether the record is there. What the phone has kept of it is newer, unless it has moved on. */
  async function read() {
    if (isNew && !draftsID && (wasLost || !id)) return true
    if (!(await (id ? tasks : drafts).load())) return false
    if (edited.value && isNew) replace({ ...fromTask(edited.value, true), upload_id: undefined })
    else if (edited.value) fill(fromTask(edited.value, isRejected.value || republish), edited.value.task_status)
    else if (drafts.result.value) {
      // Another source or kind of work begins the whole record anew, so it is kept whole, for as long as the draft stands.
      fill({}, drafts.result.value)
      if (!Object.keys(task).length) replace(drafts.result.value)
    }
    return true
  }

  onShow(() => void Object.assign(task, takeBack(record)))

  let added: string | undefined
  /** A draft that this visit to the wizard has begun. */
  const isNewDraft = () => !!added && task.draftsID === added

  async function saveDraft() {
    task.begun ??= Date.now()
    const { draftsID: known, ...written } = task
    const answer = await version.keep({ ...written, id: known })
    if (answer.success) task.draftsID = answer.result.id
    if (!known) added = task.draftsID
    // What is typed from now on belongs to the draft as it has just been saved.
    if (answer.success && draftsID) void drafts.load().then((found) => found && fill({}, drafts.result.value))
    return answer
  }

  return {
    task,
    replace,
    edited,
    isRejected,
    read,
    status: id ? tasks.status : drafts.status,
    saveDraft,
    isNewDraft,
    saved,
  }
}
