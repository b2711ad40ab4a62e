/*
 * Serves the talent's side of a take: listing their work, applying, withdrawing, sending steps,
 * handing in, evaluating and clearing away. Requests about one take first fetch it for the caller
 * through myTake or taken.of. Changes of status then go through applyFor or takes.ask, while the
 * recycle bin is written directly, as it leaves the status alone. Refusals from endpoints wrapped
 * in toldByPage are sent on with code 400.
 */
import { answerLimits } from '../../../contract/tasks/steps'
import {
  atWork,
  resumeMissing,
  takeFilters as filters,
  takeStates as states,
  notApplied,
  type MyTaskRow,
  type TakeFilter,
  type TakeState,
  type TaskFeedback,
} from '../../../contract/tasks/takes'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { containing, text, whole } from '../../core/read'
import { Refusal } from '../../core/refuse'
import { needSameVersion } from '../../core/sameVersion'
import { readAbout } from '../messages/notifications'
import { dictText } from '../system/dictionaries'
import { isUnjudged } from './applications'
import { evaluateMerchant } from './evaluations'
import { promotionWork } from '../goods/promotionWork'
import { videoOf } from '../goods/videos'
import { combinationOf } from '../materials/combinations'
import { evaluationTexts } from './ratings'
import { paidFor } from './settlements'
import { soldThrough } from './soldThrough'
import { applyFor, mayLeave, takes } from './takeLife'
import { closeWorkCard } from './takeNotices'
import { bins, myTake, taken, type SeenTake, type Take } from './takes'
import { taskById } from './tasks'

/** The talent's own work: what they apply for, do, hand in and clear away. */

const { applied, rejected, failed, instalments } = states

/** Besides the one with all, each take stands in one list. */
const listOf: Record<TakeState, TakeFilter> = {
  [states.applied]: filters.applied,
  [states.accepted]: filters.toDo,
  [states.rejected]: filters.ended,
  [states.failed]: filters.ended,
  [states.submitted]: filters.handedIn,
  [states.underReview]: filters.handedIn,
  [states.returned]: filters.toDo,
  [states.instalments]: filters.handedIn,
  [states.settling]: filters.handedIn,
  [states.settled]: filters.toEvaluate,
  [states.merchantEvaluated]: filters.toEvaluate,
  [states.talentEvaluated]: filters.ended,
  [states.completed]: filters.ended,
  [states.underComplaint]: filters.handedIn,
}
/**
 * No state is assigned to filters.all, so that filter gives an empty list, which the query below
 * reads as no restriction.
 */
const statesIn = (list: number) => Object.values(states).filter((state) => listOf[state] === list)

/** What ends next comes first, then all others with the newest at the top. */
const bySoonestEnd = `status NOT IN (${atWork.join()}), iif(status IN (${atWork.join()}), coalesce(feedback_deadline, '9'), ''),`
/**
 * In bySoonestEnd, work in progress sorts first, by deadline. A missing deadline counts as '9',
 * which as text comes after a year starting with 2. All other takes get the same empty key, so the
 * id decides among them. Each order ends in a comma because the query adds the id after it.
 */
const urgentFirst: Partial<Record<number, string>> = {
  [filters.toDo]: bySoonestEnd,
  [filters.handedIn]: 'feedback_time DESC,',
}

/**
 * The two fields left out don't come from the query; complete adds them.
 */
type Row = Omit<MyTaskRow, 'amount' | 'task_type_name'>

endpoint('GET /user/tasks/findMyTaskList', { for: 'user' }, (caller, sent) => {
  const wanted = containing(sent.taskTitle)
  const filter = whole(sent.status, filters.all)
  // An unknown filter number matches no state either and so shows everything, just as filters.all
  // does.
  const shown = statesIn(filter)
  // Someone who has applied or was rejected has no deadline of their own yet, so the task's last
  // day is shown in its place. A nonzero recently_endwork overrides the order that belongs to the
  // filter. A taskType that arrives as the text null is emptied, and an empty one matches tasks of
  // every type.
  const found = taken.of(caller).page<Row>(
    sent,
    `SELECT mine.id, task_id AS taskId, status, mine.merchant_id AS merchantId, shown_name AS name, task_function_version,
       task_title AS taskTitle, task_number AS taskNumber, task_level, is_level_system_task, task_type, end_date,
       mine.create_time, iif(status IN (${applied}, ${rejected}), work_end_date, feedback_deadline) AS feedback_deadline,
       feedback_time, freeze_end_time AS revenue_settlement_time,
       mine.recycle_bin, mine.recycle_bin_time, overview, task_classification,
       coalesce((SELECT product_id FROM promotion_terms WHERE promotion_terms.task_id = mine.task_id), '') AS product_id
     FROM mine JOIN tasks ON tasks.id = task_id JOIN merchants ON merchants.id = mine.merchant_id
     WHERE mine.recycle_bin = ? AND status ${shown.length ? `IN (${shown.join()})` : '>= 0'}
       AND (task_title LIKE ? ESCAPE '\\' OR task_number LIKE ? ESCAPE '\\') AND ? IN ('', cast(task_type AS text))
     ORDER BY ${whole(sent.recently_endwork) ? bySoonestEnd : (urgentFirst[filter] ?? '')} mine.id DESC`,
    whole(sent.recycle_bin) ? bins.bin : bins.none,
    wanted,
    wanted,
    text(sent.taskType).replace('null', ''),
  )
  // This relies on the numeric order of the states: below instalments the amount is null, which
  // differs from having been paid 0.
  const complete = (row: Row): MyTaskRow => ({
    ...row,
    task_type_name: dictText('dict_jfrw_task_type', row.task_type),
    amount: row.status >= instalments ? yuan(paidFor(row.id)) : null,
  })
  return { ...found, records: found.records.map(complete) }
})

/**
 * Fields are named one by one, so a new column of takes stays inside until it is added here. The
 * stored requirements and work go out under the longer names that pages expect. The spreads come
 * last and would win over an equal name above them.
 */
const read = (take: SeenTake): TaskFeedback => ({
  id: take.id,
  version: take.version,
  task_id: take.task_id,
  user_id: take.user_id,
  merchant_id: take.merchant_id,
  status: take.status,
  status_description: take.status_description,
  recycle_bin: take.recycle_bin,
  create_time: take.create_time,
  feedback_deadline: take.feedback_deadline,
  feedback_time: take.feedback_time,
  may_leave: mayLeave(take),
  completion_income: take.status >= instalments ? yuan(paidFor(take.id)) : null,
  extend_time: take.extend_time,
  freeze_end_time: take.freeze_end_time,
  feedback_requirements_content: take.requirements,
  feedback_content_and_attachment: take.work,
  third_party_platform_account: take.third_party_platform_account,
  invite_num: take.invite_num,
  combination_info: combinationOf(take.id) ?? null,
  ...promotionWork(take.id),
  ...videoOf(take.id),
  ...soldThrough(take),
})

const paths = ['GET /user/tasks/findMyTaskInfo', 'GET /user/tasks/getMyTaskInfo'] as const
for (const path of paths) {
  endpoint(path, { for: 'user' }, (caller, sent) => {
    const take = myTake(caller, sent.feedbackId)
    // This comes after myTake, so an id that isn't the caller's marks nothing as read.
    readAbout(caller, 'feedbackId', take.id)
    return read(take)
  })
}

/** For pages that show an answer's message themselves. */
function toldByPage<Result>(work: () => Result) {
  // The work must run synchronously, as a promise that fails later would get past this catch.
  try {
    return work()
  } catch (error) {
    // Only the code changes and the message stays. Errors other than refusals pass through
    // untouched, so that real failures aren't shown as advice to the talent.
    throw error instanceof Refusal ? new Refusal(error.message, 400) : error
  }
}

endpoint('GET /user/tasks/updateUserApplicationStatus', { for: 'user' }, (caller, sent) =>
  toldByPage(() => {
    const taskId = text(sent.taskId)
    // Checked before applyFor, so that a refused application leaves no take behind.
    if (isUnjudged(taskById(taskId))) refuse('推广商品的工作还没有开通，请先看看其他工作。')
    const take = applyFor(caller, taskId, whole(sent.isDefaultResume) === 1)
    // A missing resume is answered with a message and no id, not refused, so the page can tell it
    // from a failure.
    if (!take) return answer(null, { message: resumeMissing })
    // Some takes start without the merchant's decision: any status but applied means that work can
    // begin at once.
    const message = take.status === applied ? '您已经申请报名，请等待工作报名审核。' : '报名成功，可以开始工作了。'
    return answer(take.id, { message })
  }),
)

endpoint('GET /user/tasks/delUserApplicationStatus', { for: 'user' }, (caller, sent) =>
  toldByPage(() => {
    // Only an application or work in progress can be withdrawn. An ended take of the same task
    // isn't found and leads to the refusal below.
    const [take] = taken
      .of(caller)
      .all(`SELECT * FROM mine WHERE task_id = ? AND status IN (${[applied, ...atWork].join()})`, text(sent.taskId))
    if (!take) return refuse(notApplied)
    // If the merchant has accepted the talent since the page was loaded, the version differs and
    // they are told so. Without this check, withdrawing would give up a job they didn't know they
    // had.
    needSameVersion(take, sent, '商家刚刚录用了您，请查看工作详情。')
    takes.ask(caller, take.id, 'withdraw')
    return answer(null, { message: '已取消报名' })
  }),
)

/**
 * The answers to all steps arrive as one JSON text, which needs far more room than a single
 * answer. Each answer is measured on its own once the text has been parsed.
 */
const long = { ...answerLimits, feedback_content_and_attachment: 100_000 }

// Sends the steps up to a gate for review, while the rest of the work stays open. Refusals keep
// their usual code here, as this isn't wrapped in toldByPage.
endpoint('POST /user/tasks/examine', { for: 'user', long }, (caller, sent) => {
  takes.ask(caller, myTake(caller, sent.feedbackId).id, 'send steps', sent)
  return '提交成功，请等待商家审核。'
})

endpoint('POST /user/tasks/feedBack/submitInfo', { for: 'user', long }, (caller, sent) =>
  toldByPage(() => {
    const { id, task_id } = myTake(caller, sent.feedbackId)
    // Tasks that settle several times take the work in parts, so the same request leads to a
    // different step for them.
    takes.ask(caller, id, taskById(task_id).is_multiple_settlement ? 'hand in a part' : 'hand in', sent)
    return null
  }),
)

endpoint('POST /user/tasks/saveEvaluateInfo', { for: 'user', long: evaluationTexts }, (caller, sent) => {
  // The step is asked for first, so a take that can't be evaluated in its present state is refused
  // before any evaluation is stored.
  const take = takes.ask(caller, myTake(caller, sent.feedbackId).id, 'evaluate')
  evaluateMerchant(take, sent.evaluateList)
  return answer(true, { message: '评价成功' })
})

endpoint('POST /user/tasks/delMyTaskToRecycleBin', { for: 'user' }, (caller, sent) => {
  const { id, status } = myTake(caller, sent.id)
  // Other takes have to stay in view, since money or an evaluation may still depend on them.
  if (status !== failed) refuse('只能删除失败的工作。')
  db.update('takes', id, { recycle_bin: bins.bin, recycle_bin_time: now() })
  return answer(null, { message: '已移到回收站' })
})

/**
 * Gives back the id, so the check can stand right where an update needs one: a take outside the
 * bin is refused before anything is written.
 */
const inBin = (take: Take) => (take.recycle_bin === bins.bin ? take.id : refuse('这条工作不在回收站里。'))

endpoint('POST /user/tasks/recoverTaskForRecycleBin', { for: 'user' }, (caller, sent) => {
  db.update('takes', inBin(myTake(caller, sent.id)), { recycle_bin: bins.none, recycle_bin_time: null })
  return answer(null, { message: '恢复成功' })
})

/** The merchant still sees that the talent has failed. */
endpoint('POST /user/tasks/delRecycleBinTask', { for: 'user', long: { id: 5000 } }, (caller, sent) => {
  // Each id is checked for owner and bin by itself, so one that fails stops the loop there.
  for (const id of text(sent.id).split(',')) {
    const take = myTake(caller, id)
    // The row is only marked, not removed, and can't be restored afterwards because inBin no
    // longer accepts it.
    db.update('takes', inBin(take), { recycle_bin: bins.deleted })
    closeWorkCard(take)
  }
  return answer(null, { message: '删除成功' })
})
