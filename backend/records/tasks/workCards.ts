import { disputeKinds } from '../../../contract/disputes/complaints'
import { reviewLists, type ReviewList } from '../../../contract/tasks/reviews'
import {
  atWork,
  takeFilters,
  takeStates as states,
  unpaid,
  withMerchant,
  type TakeState,
} from '../../../contract/tasks/takes'
import { taskStages, taskStates, type TaskStage } from '../../../contract/tasks/tasks'
import { hasAnswers, isInvitation, isShared } from '../../../contract/tasks/workKinds'
import { yuan } from '../../core/cents'
import { after, before, now, today } from '../../core/clock'
import { db } from '../../core/database'
import { dayInWords, momentInWords, sentence } from '../messages/notifications'
import { pathOf, pathFor } from '../messages/pagePaths'
import { standingCard } from '../messages/processingCards'
import { bannedUntil, isShutOut } from '../people/bans'
import { hasBeenPaid, patience, wasCompensated, type Take } from './takes'
import { publishableInWords } from './taskNotices'
import { promotesGoods, tasksInWords, type StoredTask } from './tasks'

/** What waits for talents and merchants on the message tab, for as long as it waits. */

const { applied, accepted, returned } = states
const { approved, stopped } = taskStates

type Work = Pick<
  Take,
  'id' | 'task_id' | 'status' | 'status_description' | 'accept_time' | 'feedback_time' | 'feedback_deadline'
> & {
  task_title: string
  task_status: number
  task_function_version: number
  goods: string | null
  /** When the last complaint of its talent was decided. */
  decided: string | null
  /** Staff still look into one of them, or have made good what was lost. */
  with_staff: number
} & Parameters<typeof hasAnswers>[0]

function pathTo({ id, task_id, goods, ...task }: Work) {
  const query = { taskId: task_id, feedbackId: id }
  if (!goods) return pathFor(task, 'myTasksDetailsnew', query)
  return pathOf(['myTasksTaskDetail', { feedbackId: id, goodsId: goods }])
}

const dayAfter = (day: string) => after('1d', day).slice(0, 10)

/** A phone shows some ten characters of a title: what to do comes first, what it is about stands below. */
function titleOf({ status, task_status, feedback_time, feedback_deadline: day }: Work) {
  if (day && day <= today()) return '工作今天截止，请尽快提交'
  if (day && day <= dayAfter(today())) return '工作明天截止，请尽快提交'
  if (task_status === stopped) return '工作即将结束，请尽快提交'
  if (status === returned) return '请修改工作，重新提交'
  return feedback_time ? '请继续完成工作' : '可以开始工作了'
}

function newsOf({ status, status_description: reason, feedback_time }: Work) {
  if (status === returned) return reason ? `需要修改：${sentence(reason)}` : '被退回。'
  return feedback_time ? '的步骤已通过审核。' : '的商家录用了您。'
}

/** Friends and readers who have come by then are handed in by time. */
const missed = (work: Work) =>
  work.status === accepted && (isInvitation(work) || isShared(work))
    ? '到期还没提交的，已有成果会自动提交，没有成果的工作会失败。'
    : '逾期工作会失败。'

/** Open work that has been paid once may rest. */
const workIn = (userId: string, states: readonly TakeState[]) =>
  db.all<Work>(
    `SELECT takes.id, task_id, status, status_description, accept_time, feedback_time, feedback_deadline, task_title,
       task_status, task_function_version, share_wexin, is_level_system_task, novice_task_number,
       do_you_want_to_invite_tasks, no_feedback_task,
       (SELECT product_id FROM promotion_terms WHERE promotion_terms.task_id = takes.task_id) AS goods,
       (SELECT max(end_time) FROM complaints WHERE take_id = takes.id AND complaints.user_id = takes.user_id
         AND delivery_type = ${disputeKinds.complaint}) AS decided,
       ${wasCompensated} OR EXISTS (SELECT 1 FROM complaints WHERE take_id = takes.id AND complaints.user_id = takes.user_id
         AND delivery_type = ${disputeKinds.complaint} AND end_time IS NULL) AS with_staff
     FROM takes JOIN tasks ON tasks.id = task_id
     WHERE user_id = ? AND takes.recycle_bin = 0 AND status IN (${states.join()}) AND NOT ${hasBeenPaid}`,
    userId,
  )

/** Each job is one card, from the acceptance until it is handed in. */
standingCard('work', ({ id }) =>
  workIn(id, atWork).map((work) => {
    const { feedback_deadline: day, status, task_title } = work
    const handIn = hasAnswers(work) ? '提交成果' : '点“提交”'
    return {
      about: work.id,
      ...(status === accepted && !work.feedback_time && { task_start_time: work.accept_time! }),
      title: titleOf(work),
      task_content: `“${task_title}”${newsOf(work)}${day ? `最晚${dayInWords(day)}${handIn}，${missed(work)}` : `完成后${handIn}，即可结算酬劳。`}`,
      profile_picture: '/static/images/pages_mine/rw.png',
      task_end_time: day && `${day} 23:59:59`,
      button_name: '去完成',
      button_path: pathTo(work),
    }
  }),
)

/** Whose finished work lies with its merchant reads what can be done. */
standingCard('unpaidWork', ({ id }) =>
  workIn(id, withMerchant)
    .filter(({ goods, feedback_time, decided, with_staff }) => {
      const since = [feedback_time, decided ?? ''].toSorted().at(-1)
      return !goods && !with_staff && feedback_time && since! <= before(patience)
    })
    .map((work) => ({
      about: `${work.id}${work.decided ? ` ${work.decided}` : ''}`,
      title: '商家还没有处理您提交的工作',
      task_content: work.decided
        ? `“${work.task_title}”的投诉处理后，商家仍没有结算。您可以再次投诉，由客服继续跟进。`
        : `“${work.task_title}”提交后已超过7天。请先联系商家；仍未处理的话，可以在工作详情右上角点“投诉”，由客服介入。`,
      profile_picture: '/static/images/pages_mine/kf.png',
      button_name: '查看工作',
      button_path: pathTo(work),
      result_verification_method: '1',
    })),
)

/** Whose merchant can neither look at work nor pay for it reads until when, and leaves in time what hasn't begun. */
standingCard('unattended', ({ id }) =>
  db
    .all<{ merchant_id: string; task_title: string; tasks: number }>(
      `SELECT takes.merchant_id, task_title, count(*) AS tasks FROM takes JOIN tasks ON tasks.id = task_id
       WHERE user_id = ? AND status IN (${unpaid.join()}) AND NOT ${promotesGoods} AND ${isShutOut('takes.merchant_id')}
       GROUP BY takes.merchant_id`,
      id,
      now(),
      now(),
    )
    .map((work) => {
      const end = bannedUntil(work.merchant_id, 'signing in')!
      return {
        about: `${work.merchant_id} ${end}`,
        title: '商家暂时不能结算',
        task_content: `${tasksInWords(work)}的商家账号已停用，${momentInWords(end)}后才能审核和结算。还没开始的工作，您可以取消报名。`,
        profile_picture: '/static/images/pages_mine/rw.png',
        button_name: '查看工作',
        button_path: pathOf(['myTasks', { status: takeFilters.all }]),
        result_verification_method: '1',
      }
    }),
)

interface Waiting {
  task_id: string
  task_title: string
  task_function_version: number
  /** Of this task, and of all. */
  people: number
  everybody: number
  tasks: number
  since: string
  last: string
}

/** The task that waits longest, with what waits in all. */
const waitingFor = (merchantId: string, states: readonly TakeState[]) =>
  db.one<Waiting>(
    `SELECT task_id, task_title, task_function_version, count(*) AS people, sum(count(*)) OVER () AS everybody,
       count(*) OVER () AS tasks, min(coalesce(feedback_time, takes.create_time)) AS since,
       max(max(coalesce(feedback_time, takes.create_time))) OVER () AS last
     FROM takes JOIN tasks ON tasks.id = task_id
     WHERE takes.merchant_id = ? AND status IN (${states.join()})
       AND NOT ${promotesGoods} AND NOT ${hasBeenPaid}
     GROUP BY task_id ORDER BY since LIMIT 1`,
    merchantId,
  )

/** Whoever reads of several tasks finds all of them, and the only one at once. */
const roadTo = ({ tasks }: { tasks: number }, stage: TaskStage, one: string) =>
  tasks > 1 ? pathOf(['allTasks', { stage }]) : one

function waitingCard(work: Waiting, list: ReviewList, stage: TaskStage) {
  return {
    latest: work.last,
    task_content: tasksInWords(work),
    profile_picture: '/static/images/employees/visit_icon_10.png',
    button_name: '去处理',
    button_path: roadTo(work, stage, pathFor(work, 'newTasksDetail', { id: work.task_id, currentIndex: list, list })),
  }
}

standingCard('applications', ({ id }) => {
  const work = waitingFor(id, [applied])
  if (!work) return
  const card = waitingCard(work, reviewLists.applications, taskStages.applications)
  return {
    ...card,
    title: `有${work.everybody}位达人正在等您审核`,
    task_content: `${card.task_content}收到了报名。尽快处理，好达人不会等太久。`,
  }
})

/** Who lets finished work wait is told again, each time more clearly. */
const reminders = [14, 7, 3]

standingCard('submissions', ({ id }) => {
  const work = waitingFor(id, withMerchant)
  if (!work) return
  const card = waitingCard(work, reviewLists.submissions, taskStages.submissions)
  const days = reminders.find((days) => work.since <= before(`${days}d`))
  return {
    ...card,
    ...(days && { latest: undefined }),
    title: days ? `有达人已等待结算超过${days}天` : `有${work.everybody}份工作成果等您审核`,
    task_content: `${card.task_content}收到了成果，请审核并结算酬劳。${days ? '长时间不处理，达人可以投诉并由客服介入。' : ''}`,
  }
})

type OwnTask = Pick<
  StoredTask,
  'id' | 'merchant_id' | 'task_title' | 'task_function_version' | 'task_status' | 'approval_time' | 'end_date'
> & {
  frozen: number
  /** Of how many. */
  tasks: number
}

/** The first to end of the merchant's tasks that fit a condition. */
const firstTask = (merchantId: string, condition: string, ...values: string[]) =>
  db.one<OwnTask>(
    `SELECT tasks.*, frozen, count(*) OVER () AS tasks
     FROM tasks JOIN task_balances ON task_id = tasks.id
     WHERE merchant_id = ? AND ${condition} ORDER BY end_date, tasks.id LIMIT 1`,
    merchantId,
    ...values,
  )

/** Approved work that its merchant wants to publish by hand. */
standingCard('publication', ({ id }) => {
  const task = firstTask(
    id,
    // With a plus, so that the merchant's own are looked at, not everybody's approved ones.
    `+task_status = ${approved} AND release_time IS NULL
       AND NOT EXISTS (SELECT 1 FROM task_releases WHERE task_id = tasks.id)`,
  )
  const isBarred = !!task && !!bannedUntil(id, 'publishing')
  return (
    task && {
      task_start_time: task.approval_time!,
      title: isBarred ? '工作暂时不能发布' : task.end_date <= dayAfter(today()) ? '请尽快发布工作' : '有工作等您发布',
      // The ban may outlast the applications of the first one alone.
      task_content: tasksInWords(isBarred ? { ...task, tasks: 1 } : task) + publishableInWords(task),
      profile_picture: '/static/images/employees/visit_icon_03.png',
      button_name: isBarred ? '查看工作' : '去发布',
      button_path: roadTo(task, taskStages.unpublished, pathFor(task, 'toBePublishedNew', { id: task.id })),
    }
  )
})

/** Open work goes on for as long as its merchant likes, so its money waits for nobody else. */
standingCard('openWork', ({ id }) => {
  const task = firstTask(
    id,
    `is_multiple_settlement AND frozen > 0
       AND (task_status = ${stopped} OR task_status = ${approved} AND release_time IS NOT NULL AND work_end_date < ?)`,
    today(),
  )
  if (!task) return
  const rest = `还冻结着${yuan(task.frozen)}元`
  const toEnd =
    '达人提交后，在“待结算”里付清酬劳，再点右侧的“…”停止工作；终止后一直没有提交的，会自动结束。全部结束后，剩余金额自动退回。'
  const list = reviewLists.submissions
  return {
    title: '工作还冻结着金额',
    task_content:
      task.task_status === stopped
        ? `“${task.task_title}”已终止，${rest}。${toEnd}`
        : `“${task.task_title}”的有效期已过，${rest}。要继续，照常结算即可；不再继续，请在右上角点“终止”。${toEnd}`,
    profile_picture: '/static/images/employees/visit_icon_10.png',
    button_name: '查看工作',
    button_path: pathFor(task, 'newTasksDetail', { id: task.id, currentIndex: list, list }),
  }
})
