import { detailsToEdit, stepsToEdit } from '../stepText'
import { isFirstVersion, type FirstTaskForm, type PlainTask } from '@contract/tasks/firstVersion'
import type { TaskForm, TaskRequirements } from '@contract/tasks/tasks'
import type { Requirement, WrittenRequirement } from './requirements'

/**
 * The one record that every step edits. Another kind of work or another source begins it anew, and with that its tie
 * to a draft ends: the draft belongs to other work.
 */
export type WrittenTask = FirstTaskForm & {
  draftsID?: string
  /** When it was begun: tells what was typed for it from what was typed for new work before. */
  begun?: number
}

declare module '@contract/pageParameters' {
  interface PageParameters {
    demandEditing: { title: Requirement; task: WrittenTask }
    taskEditor: { title: WrittenRequirement; task: WrittenTask }
  }
}

type Sent = Omit<TaskForm, keyof TaskRequirements> & {
  [Name in keyof TaskRequirements]?: TaskRequirements[Name] | string
}

/** An announcement is always asked for anew: what it shares may be used up by now. */
const toEdit = (sent: Sent): WrittenTask => ({
  ...sent,
  task_requirements_content: stepsToEdit(sent.task_requirements_content),
  feedback_requirements_content: stepsToEdit(sent.feedback_requirements_content),
  promotion_requirements_content: filled(detailsToEdit(sent.promotion_requirements_content)),
  distribution_platform_content: filled(detailsToEdit(sent.distribution_platform_content)),
  announcement_requires_conrtent: undefined,
})

/** A task of the first version says the same in plain fields. */
const firstToEdit = (task: Omit<PlainTask, 'id'>): WrittenTask => ({
  ...task,
  task_requirements_content: undefined,
  feedback_requirements_content: undefined,
  promotion_requirements_content: undefined,
  distribution_platform_content: undefined,
  announcement_requires_conrtent: undefined,
})

const filled = <Details extends object>(details?: Partial<Details>) =>
  details && Object.keys(details).length ? (details as Details) : undefined

const noDates = { start_date: '', end_date: '', work_start_date: '', work_end_date: '' }

/** A task to correct, or with `anew` one to publish another time. */
export const fromTask = ({ id: _id, ...task }: PlainTask, anew: boolean): WrittenTask => ({
  ...(isFirstVersion(task) ? firstToEdit(task) : toEdit(task)),
  ...(anew ? noDates : {}),
})

/** Another task with the same words. */
export const copyOf = (task: PlainTask): WrittenTask => ({
  ...fromTask(task, true),
  publication_type: undefined,
  publication_json: undefined,
  // Its files are its own.
  upload_id: undefined,
})

export const fromDraft = ({ id, ...written }: Sent & { id: string }): WrittenTask => ({
  ...toEdit(written),
  draftsID: id,
})

export const fromFirstDraft = ({ id, ...written }: FirstTaskForm & { id: string }): WrittenTask => ({
  ...written,
  draftsID: id,
})

/** A source has been chosen, so there is content to go on with. */
export const hasSource = ({ professional_requirements, draftsID }: WrittenTask) =>
  professional_requirements !== undefined || !!draftsID

/** Something would be lost if the merchant just left. */
export const isWritten = (task: WrittenTask) =>
  [
    task.task_title,
    task.overview,
    task.task_requirements,
    task.feedback_requirements,
    task.task_requirements_content,
    task.feedback_requirements_content,
  ].some((written) => !!written?.length)
