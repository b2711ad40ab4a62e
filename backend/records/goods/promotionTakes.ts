/*
 * Takes in what talents hand in for promotion work and lets the platform accept it or send it
 * back. The endpoint finds the caller's take, reads its task and picks a hand-in action by the
 * kind of task, while the two operator commands start from a take's id. The checks and changes of
 * state are left to `takes`, which knows its actions by the strings given here.
 */
import { isPromotion } from '../../../contract/goods/promotion'
import { firstVersionSteps, isFirstVersion } from '../../../contract/tasks/firstVersion'
import { answerLimits } from '../../../contract/tasks/steps'
import { endpoint } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { takes } from '../tasks/takeLife'
import { findTake, myTake } from '../tasks/takes'
import { taskById } from '../tasks/tasks'

const long = {
  content: answerLimits.content,
  task_feedback: answerLimits.content,
  attachment: 5000,
  material_video_attachment: 5000,
}

endpoint('POST /user/tasks/updateUserSubmitInfo/new', { for: 'user', long }, (caller, sent) => {
  const take = myTake(caller, sent.feedbackId)
  const task = taskById(take.task_id)
  // Asked first, so a task that met both conditions would be handed in as steps.
  if (isFirstVersion(task))
    takes.ask(caller, take.id, 'hand in', { ...sent, feedback_content_and_attachment: stepsFrom(sent, task.task_type) })
  else if (isPromotion(task.task_classification)) takes.ask(caller, take.id, 'hand in promotion', sent)
  // Its steps may have to pass the merchant one by one.
  else refuse('请在工作详情中按步骤提交。')
  return '提交成功，请等待审核。'
})

/** One text and the files, in the places of the steps that first-version work has. */
function stepsFrom({ content, attachment, material_video_attachment }: Record<string, unknown>, taskType: number) {
  // The order is that of the steps: text, files, videos. For a type with two steps the slice drops
  // the videos.
  const given = [content, attachment, material_video_attachment].map((value) => ({ feedbackVal: text(value) }))
  return JSON.stringify(given.slice(0, firstVersionSteps(taskType).length))
}

const idOf = (id: unknown) => findTake(id)?.id ?? refuse('No such work.')

operator(
  'POST promotion/FEEDBACK/approve',
  'The platform accepts what a talent has handed in for goods, and pays it.',
  (sent) => {
    takes.pass(idOf(sent.FEEDBACK), 'approve promotion')
  },
)
operator('POST promotion/FEEDBACK/return', 'It goes back to the talent: {"reason": "…"}.', (sent) => {
  takes.pass(idOf(sent.FEEDBACK), 'return promotion', sent)
})
