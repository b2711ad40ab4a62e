import { computed } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { useForm } from '@/common/use/useForm'
import { onShow } from '@/platform/page'
import { $http } from '@/services'
import { takeBack } from '@/subjects/tasks/wizard/handBack'
import type { TaskDraft } from '@contract/tasks/drafts'
import { taskStates, type Task } from '@contract/tasks/tasks'
import { fromDraft, fromTask, type WrittenTask } from './record'

interface Opening {
  /** A task that is corrected, or with `republish` published another time. */
  id: string
  republish: boolean
  /** A draft to go on with. */
  draftsID: string
}

/** The record that the wizard writes: where it comes from, and how it is kept as a draft. */
export function useWrittenTask({ id, republish, draftsID }: Opening) {
  const { values: task, fill, saved } = useForm<WrittenTask>({}, { about: id || draftsID, question: false })
  const wasLost = Object.keys(task).length > 0

  function replace(record: WrittenTask) {
    for (const name of Object.keys(task)) delete task[name as keyof WrittenTask]
    Object.assign(task, record)
  }

  const { result, status, load } = useAnswer<Task | TaskDraft>(() =>
    id ? $http.post('/task/info/query', { id }) : $http.post('/task/drafts/getInfo', { id: draftsID }),
  )
  const edited = computed(() => (id ? (result.value as Task | undefined) : undefined))
  const isRejected = computed(() => edited.value?.task_status === taskStates.rejected)

  /** Whether the record is there. What the phone has kept of it is newer than what the server has. */
  async function read() {
    const known = !id && (!draftsID || wasLost)
    if (!known && !(await load())) return false
    if (edited.value) fill(fromTask(edited.value, isRejected.value || republish))
    else if (!wasLost && result.value) replace(fromDraft({ ...JSON.parse((result.value as TaskDraft).others), id: draftsID }))
    return true
  }

  onShow(() => void Object.assign(task, takeBack()))

  let added: string | undefined
  /** A draft that this visit to the wizard has begun. */
  const isNewDraft = () => !!added && task.draftsID === added

  async function saveDraft() {
    const { draftsID: known, ...written } = task
    const answer = await $http.post('/task/drafts/save', { ...written, id: known })
    if (answer.success) task.draftsID = answer.result.id
    if (!known) added = task.draftsID
    return answer
  }

  return { task, replace, edited, isRejected, read, status, saveDraft, isNewDraft, saved }
}
