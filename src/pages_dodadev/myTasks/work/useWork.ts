import { computed } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { onShow } from '@/platform/page'
import { $Route } from '@/services'
import { stepsToEdit } from '@/subjects/tasks/stepText'
import { talentSteps } from '@contract/tasks/stepList'
import type { TaskFeedback } from '@contract/tasks/takes'
import { hasAnswers } from '@contract/tasks/workKinds'
import { workVersions, type WorkVersion } from './versions'

/** The steps with what has been sent for them; those of the task while nothing has. Undefined: unreadable. */
function stepsOf(take: TaskFeedback) {
  const sent = stepsToEdit(take.feedback_content_and_attachment)
  if (!sent || sent.length) return sent
  return stepsToEdit(take.feedback_requirements_content)?.map((step) => ({ ...step, feedbackVal: '' }))
}

/** The task and the talent's take of it, as new as the last look at the page. */
export function useWork(name: WorkVersion) {
  const version = workVersions[name]
  const { query } = $Route<'myTasksDetailsnew'>()
  const [taskId, feedbackId] = [`${query.taskId ?? ''}`, `${query.feedbackId ?? ''}`]

  const { result: task, status: readingTask, load: loadTask } = useAnswer(() => version.task(taskId))
  const { result: take, status: readingTake, load: loadTake } = useAnswer(() => version.take(feedbackId))
  const load = () => Promise.all([loadTake(), loadTask()])
  onShow(load)

  /** Undefined for a list that can't be read, in whose place nothing may be sent. */
  const list = computed(() => {
    if (!task.value || !take.value) return undefined
    const steps = hasAnswers(task.value) ? stepsOf(take.value) : []
    return steps && talentSteps(steps)
  })

  return {
    version,
    taskId,
    feedbackId,
    task,
    take,
    list,
    status: computed(() => [readingTake.value, readingTask.value].find((one) => one !== 'idle') ?? 'idle'),
    load,
  }
}

export type Work = ReturnType<typeof useWork>
