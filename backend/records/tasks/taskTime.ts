import { taskStates } from '../../../contract/tasks/tasks'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { asTimePasses, whenDue } from '../../core/passing'
import { barredUntil } from '../merchants/standing'
import { spreadLateReleases } from './releases'
import { endApplications } from './takes'
import { letTakesPass } from './takeTime'
import { binned, endOpenWork, lives, nextPublication, planTask } from './taskLife'
import { applicationsEnd, bins, isPublic, liveTakes, taskById, type StoredTask } from './tasks'

const lookAgain = ({ id }: StoredTask) => void db.update('tasks', id, { due_time: after('1h') })

/** Talents are still at work, or the merchant may publish again before it is too late. */
const isHeldUp = (task: StoredTask) =>
  isPublic(task) ? liveTakes(task.id) > 0 : !!barredUntil(task.merchant_id) && now() < applicationsEnd(task)

function requestDue(task: StoredTask) {
  if (task.task_status === taskStates.audit) return 'miss audit'
  if (isPublic(task)) return 'finish'
  if (barredUntil(task.merchant_id)) return 'miss publication'
  // A planned publication that nobody has looked at happens at its time, but not one that a ban has held up.
  if (task.due_time !== nextPublication(task)) spreadLateReleases(task.id)
  return nextPublication(task) ? 'publish' : 'miss publication'
}

function passTime(task: StoredTask) {
  if (task.recycle_bin === bins.bin) binned.pass(task.id, 'delete')
  else if (isHeldUp(task)) {
    // Others may wait long for their pay, and nobody can begin any more.
    if (isPublic(task)) endApplications(task.id)
    // Steps that were under review are back, or a complaint is over.
    if (task.task_status === taskStates.stopped) endOpenWork(task)
    return lookAgain(task)
  } else lives.pass(task.id, requestDue(task))
  planTask(task.id)
}

/** What time alone does to tasks. The last work that runs out ends its task. */
export const letTasksPass = whenDue('tasks', { own: 'merchant_id = ?' }, ({ id }) => passTime(taskById(id)))

/** The end of a task ends the applications for it. */
asTimePasses((caller) => caller && letTakesPass(caller))
