import { taskStates } from '../../../contract/tasks/tasks'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { alone, asTimePasses } from '../../core/passing'
import { barredUntil } from '../merchants/standing'
import { endApplications } from './takes'
import { letTakesPass } from './takeTime'
import { binned, lives, nextPublication, planTask } from './taskLife'
import { applicationsEnd, bins, isPublic, liveTakes, taskById, type StoredTask } from './tasks'

const lookAgain = ({ id }: StoredTask) => void db.update('tasks', id, { due_time: after('1h') })

/** Talents are still at work, or the merchant may publish again before it is too late. */
const isHeldUp = (task: StoredTask) =>
  isPublic(task) ? liveTakes(task.id) > 0 : !!barredUntil(task.merchant_id) && now() < applicationsEnd(task)

function requestDue(task: StoredTask) {
  if (task.task_status === taskStates.audit) return 'miss audit'
  if (isPublic(task)) return 'finish'
  // A planned publication that nobody has looked at happens at its time.
  return nextPublication(task) && !barredUntil(task.merchant_id) ? 'publish' : 'miss publication'
}

/** Several releases of a task can be due. */
function passTime(task: StoredTask): void {
  if (!task.due_time || task.due_time > now()) return
  if (task.recycle_bin === bins.bin) binned.pass(task.id, 'delete')
  else if (isHeldUp(task)) {
    // Others may wait long for their pay, and nobody can begin any more.
    if (isPublic(task)) endApplications(task.id)
    return lookAgain(task)
  } else lives.pass(task.id, requestDue(task))
  planTask(task.id)
  passTime(taskById(task.id))
}

/** One task's trouble must not stop everybody. */
function tryToPass(task: StoredTask) {
  if (!alone(() => passTime(task))) lookAgain(task)
}

/** Tasks of others that one request brings up to date: nobody waits while thousands end together. */
const atOnce = 20

/** What time alone has done to a merchant's tasks since somebody last looked, or to anybody's. */
export function letTasksPass(merchantId?: string) {
  const due = merchantId
    ? db.all<StoredTask>(
        'SELECT * FROM tasks WHERE merchant_id = ? AND due_time <= ? ORDER BY due_time',
        merchantId,
        now(),
      )
    : db.all<StoredTask>('SELECT * FROM tasks WHERE due_time <= ? ORDER BY due_time LIMIT ?', now(), atOnce)
  due.forEach(tryToPass)
}

/** The last work that runs out ends its task, and the end of a task ends the applications for it. */
asTimePasses((caller) => {
  letTakesPass(caller)
  if (caller) letTasksPass(caller.id)
  letTasksPass()
  letTakesPass(caller)
})
