/*
 * Shows merchants the takes of their tasks and carries out what they decide about them. Lists find
 * the task through `myTask`, select takes by state in `takesIn` and build each record in
 * `readForMerchant`. Decisions find the take through `takeForMe` and end in `takes.ask` with a
 * named action. Accepting, rejecting, returning, paying and ending work pass through `change`,
 * which compares the version first. Batches run the same steps for one take after the other inside
 * `each`, which undoes everything if one of them is refused.
 */
import { reasonLimits } from '../../../contract/reasons'
import { pricesInteractions } from '../../../contract/tasks/budget'
import { isIn } from '../../../contract/states'
import { extensionDays } from '../../../contract/tasks/pay'
import {
  reviewLists as lists,
  reviewRequests as requests,
  someInTheWay,
  type MerchantTake,
} from '../../../contract/tasks/reviews'
import {
  atWork,
  beforeWork,
  handedIn,
  payHeld,
  takeStates as states,
  withMerchant,
  type TakeState,
} from '../../../contract/tasks/takes'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { db } from '../../core/database'
import { answer, endpoint, refuse, refuseUnknown } from '../../core/endpoint'
import { page, text, whole } from '../../core/read'
import { Refusal } from '../../core/refuse'
import { needSameVersion } from '../../core/sameVersion'
import { complaintsIn } from '../disputes/complaints'
import { readAbout, readComplaints } from '../messages/notifications'
import { preferredLevel } from '../people/levelRules'
import { regard } from '../people/relations'
import { isMemberNow } from '../people/staff'
import { deliveryOf } from './deliveries'
import { figuresOf } from './figures'
import { stepsOf } from './handIn'
import { evaluationTexts, ratingOf } from './ratings'
import { setAsideFor, settlementsOf } from './settlements'
import { soldThrough } from './soldThrough'
import { takes } from './takeLife'
import { canBePaid, takeForMe, waitingIn, type SeenTake, type Take } from './takes'
import { ownTasks, taskById } from './tasks'

/** What merchants do with the work of talents. */

const { applied, accepted, underReview, instalments } = states

/** Which takes each list holds. Lists for many at once have only what one decision fits. */
const held: Partial<Record<number, readonly TakeState[]>> = {
  [lists.applications]: [applied, underReview],
  [lists.submissions]: withMerchant,
  [lists.settled]: payHeld,
  [lists.working]: [...atWork, underReview],
}
/**
 * Narrower than `held`: applications under review are left out, and there is no entry for those at
 * work, so `listForMany` refuses that list.
 */
const heldForMany: Partial<Record<number, readonly TakeState[]>> = {
  [lists.applications]: [applied],
  [lists.submissions]: handedIn,
  [lists.settled]: payHeld,
}

/** The caller's own task, with its takes as they are now. */
export const myTask = (caller: Caller, taskId: unknown) =>
  ownTasks.of(caller).get(taskId, '没有找到这项工作，请返回后重试。')

/**
 * Looks at the ending only, in either case, and allows '-original' after it: 'a.MP4' and
 * 'a.mp4-original' are videos, 'a.mp4.jpg' isn't.
 */
const isVideo = (address: string) => /\.(mp4|mov|m4v|webm|avi)(-original)?$/i.test(address)

/** Current work has no text or files of its own: they are those of the steps. */
function workOf(take: Take) {
  // Steps of type 1 hold files, as addresses joined by commas; the others hold text. The answers
  // 'done' and 'a.jpg,b.mp4' become the text 'done', the attachment 'a.jpg' and the video 'b.mp4'.
  // Steps without an answer are skipped, so they leave no empty lines.
  const steps = stepsOf(take)
  const answers = (isFile: boolean) =>
    steps.flatMap(({ feedbackType, feedbackVal }) =>
      (feedbackType === 1) === isFile && feedbackVal ? [feedbackVal] : [],
    )
  const files = answers(true).flatMap((value) => value.split(','))
  return {
    taskFeedback: answers(false).join('\n'),
    attachment: files.filter((file) => !isVideo(file)).join(),
    material_video_attachment: files.filter(isVideo).join(),
  }
}

interface Person {
  realname: string
  name: string
  photo: string
}

/**
 * The `!` relies on the user existing and being linked to a staff row. For any other id the result
 * is undefined in spite of its type.
 */
export const personOf = (userId: string) =>
  db.one<Person>(
    'SELECT realname, name, photo FROM staff JOIN users ON staff_id = staff.id WHERE users.id = ?',
    userId,
  )!

/** When the talent has applied, was accepted or has handed something in: what their state is about. */
function timeOf({ status, feedback_time, accept_time, create_time }: Take) {
  // An application has only its creation time. Later states go by the acceptance or by what was
  // handed in, and a time that isn't set becomes ''.
  if (isIn(beforeWork, status)) return create_time
  return (status === accepted ? accept_time : feedback_time) ?? ''
}

/**
 * Relies on the numbers of the states: from `instalments` upwards a take can have income, and no
 * payment yet is shown as zero. Below that it is null.
 */
const income = (take: Take, cents: number) => (take.status >= instalments ? yuan(cents) : null)

function readForMerchant(take: SeenTake): MerchantTake {
  // Name and picture of the application win over those of the profile. An empty one counts as
  // missing, because of the `||` below. A take without a resume gets empty texts and an empty
  // list. The reads from here on run once for every take on the page.
  const person = personOf(take.user_id)
  const resume = deliveryOf(take.delivery_id)
  const payments = settlementsOf(take.id)
  const task = taskById(take.task_id)
  const sold = soldThrough(take)
  return {
    id: take.id,
    version: take.version,
    taskId: take.task_id,
    task_type: task.task_type,
    userId: take.user_id,
    status: take.status,
    status_description: take.status_description,
    avatar: resume?.avatar || person.photo,
    nickname: resume?.nickname || person.name,
    name: person.realname,
    time: timeOf(take).slice(0, 16),
    isAttention: regard('merchant', take.merchant_id, take.user_id) === 1 ? 1 : 0,
    resumeId: resume?.resume_id ?? '',
    advantages: resume?.advantages ?? '',
    resumeName: resume?.resume_name ?? '',
    delivery_id: take.delivery_id,
    personalSkills: resume?.personalSkillsList ?? [],
    workable_time: resume ? `${resume.start_time}-${resume.end_time}` : '',
    alternate_field_one: '',
    feedback_content_and_attachment: take.work,
    ...workOf(take),
    feedbackOfficialInfo: figuresOf(take),
    third_party_platform_account: take.third_party_platform_account,
    invite_num: take.invite_num,
    sales_volume: sold.sales_volume,
    sales_revenue: sold.sales_revenue,
    sales_update_time: sold.sales_update_time,
    feedback_deadline: take.feedback_deadline,
    set_aside: canBePaid(take) ? yuan(setAsideFor(task, take.id)) : null,
    completionIncome: income(
      take,
      payments.reduce((sum, { cents }) => sum + cents, 0),
    ),
    revenue_details: payments.map(({ create_time, cents }) => ({ time: create_time, amount: yuan(cents) })),
    freeze_end_time: take.freeze_end_time,
    extend_time: take.extend_time,
    evaluatorInfo: ratingOf(take.id),
  }
}

/** Higher levels and members are shown to merchants first. */
const isPreferred = () =>
  `status = ${applied} AND (SELECT work_level >= ${preferredLevel} OR ${isMemberNow('staff')}
    FROM staff JOIN users ON staff_id = staff.id WHERE users.id = takes.user_id)`

/** In the list of all, whoever waits for the merchant stands first. */
const waits = [applied, ...withMerchant, ...payHeld].join()

/** Who has waited longest for their pay, and whose time ends first. */
const urgentFirst: Partial<Record<number, string>> = {
  [lists.submissions]: 'feedback_time, id',
  [lists.working]: "coalesce(feedback_deadline, '9'), id",
}

/**
 * Without `held`, takes of every state from 0 upwards are listed. An empty list of states matches
 * nothing, which SQLite accepts as `IN ()`. `held` and `order` go into the SQL as they are, so
 * they must come from constants and not from a request. Passing undefined as `order` gives the
 * default order.
 */
export function takesIn(
  taskId: string,
  held: readonly TakeState[] | undefined,
  sent: { pageNo?: unknown; pageSize?: unknown },
  order = `status IN (${waits}) DESC, ${isPreferred()} DESC, id DESC`,
) {
  const found = page<SeenTake>(
    sent,
    `SELECT * FROM takes WHERE task_id = ? AND status ${held ? `IN (${held.join()})` : '>= 0'}
     ORDER BY ${order}`,
    taskId,
  )
  return { ...found, records: found.records.map(readForMerchant) }
}

type ListWish = { taskId?: unknown; pageNo?: unknown; pageSize?: unknown }

function listOf(caller: Caller, sent: ListWish, kind: number) {
  // The task is looked up first in every kind of list, so the complaints and takes below are read
  // only for a task of the caller.
  const { id } = myTask(caller, sent.taskId)
  if (kind === lists.complaints) {
    readComplaints(caller, id)
    return complaintsIn(id, sent)
  }
  // An unknown kind gives an empty page here. Only the kind for all passes undefined, and so drops
  // the filter by state.
  return takesIn(id, kind === lists.all ? undefined : (held[kind] ?? []), sent, urgentFirst[kind])
}
endpoint('GET /merchant/tasks/findTaskFeedBackInfo', { for: 'user' }, (caller, sent) =>
  listOf(caller, sent, whole(sent.statusType, lists.all)),
)

export function listForMany(caller: Caller, sent: ListWish & { tabType?: unknown }) {
  const kind = whole(sent.tabType, -1)
  // These two are the same lists as for a single take. Any other kind must be in `heldForMany`:
  // unlike in `listOf`, an unknown one is refused, and no number sent at all becomes -1 and is
  // refused too.
  if (kind === lists.all || kind === lists.complaints) return listOf(caller, sent, kind)
  const { id } = myTask(caller, sent.taskId)
  return takesIn(id, heldForMany[kind] ?? refuseUnknown(), sent, urgentFirst[kind])
}

endpoint('GET /merchant/tasks/findPendingMattersNum', { for: 'user' }, (caller, sent) => {
  const { id } = myTask(caller, sent.taskId)
  readAbout(caller, 'id', id)
  const { applications, submissions, evaluations, working, disputed } = waitingIn(id)
  // The answer has no names, so the position tells which number is which. Changing this order
  // changes what the page shows.
  return [applications, submissions, evaluations, working, disputed].map((num) => ({ num }))
})

/** Work can have come in anew since the merchant has looked at it. */
const needSeen = (take: Take, sent: Record<string, unknown>) =>
  needSameVersion(take, sent, '这位用户的工作已有变化，请查看最新内容后再处理。')

/** What a merchant asks for a take; the same number means one thing or another by where the take stands. */
function change(caller: Caller, take: Take, sent: Record<string, unknown>) {
  const request = whole(sent.status, -1)
  // Whoever turns an application down dismisses nobody whom a colleague has taken on meanwhile.
  if (request === requests.reject && text(sent.status_description_type) === '0' && take.status === accepted)
    refuse('这位用户已被录用，请刷新后再处理。')
  // Comes after the check above, so that whoever turns down somebody already accepted reads that
  // reason and not the general one about changes.
  needSeen(take, sent)
  // Stopping work means two things: a take in instalments that has had no payment yet is
  // dismissed, and any other is finished. Both facts are read now and not taken from the request.
  const isOpen = take.status === instalments
  const hasPay = settlementsOf(take.id).length > 0
  const named = {
    [requests.accept]: 'accept',
    [requests.reject]: 'reject',
    [requests.return]: 'send back',
    [requests.settle]: 'settle',
    [requests.settleMore]: 'settle more',
    [requests.stopWork]: isOpen && !hasPay ? 'dismiss' : 'finish',
  } as const
  // A number without an entry gives undefined and is refused. The whole request goes along, since
  // the action may need more of it, such as reasons or the amount.
  takes.ask(caller, take.id, named[request as keyof typeof named] ?? refuseUnknown(), sent)
}

for (const path of [
  'GET /merchant/tasks/changeTaskFeedBackStatus',
  'GET /merchant/tasks/changeTaskUserStatus',
] as const) {
  endpoint(path, { for: 'user', long: reasonLimits }, (caller, sent) => {
    myTask(caller, sent.taskId)
    change(caller, takeForMe(caller, sent.feedbackId), sent)
    return null
  })
}

endpoint('POST /merchant/tasks/examineTaskUserStatus', { for: 'user', long: reasonLimits }, (caller, sent) => {
  const take = takeForMe(caller, sent.feedbackId)
  needSeen(take, sent)
  // The cast in the next line is only for the compiler. Any value besides 2 and 3 finds no entry
  // and is refused.
  const request = { 2: 'pass steps', 3: 'return steps' } as const
  takes.ask(caller, take.id, request[whole(sent.isPass) as 2] ?? refuseUnknown(), sent)
  return null
})

endpoint('POST /global/overtimeFrozen', { for: 'user', long: reasonLimits }, (caller, sent) => {
  takes.ask(caller, takeForMe(caller, sent.feedback_id).id, 'extend', sent)
  return answer(null, { message: `已延长${extensionDays}天` })
})

const most = 100
/**
 * Room for a hundred entries of 20 characters each, the comma included: 2000 in all. Longer ids
 * would need a higher factor.
 */
const listMap = most * 20

function takesNamed(caller: Caller, ids: unknown, taskId?: string) {
  // An id named twice is handled once, and empty entries are dropped: 'a,,b,a' gives a and b. The
  // limit of a hundred counts what is left.
  const named = [...new Set(text(ids).split(',').filter(Boolean))]
  if (!named.length) refuse('请先选择达人。')
  if (named.length > most) refuse(`一次最多处理${most}位。`)
  const found = named.map((id) => takeForMe(caller, id))
  // With `taskId`, all takes must belong to that one task. Payment needs this, because it pays
  // everybody the wage of the task it was called for.
  return taskId && found.some(({ task_id }) => task_id !== taskId) ? refuse('其中有记录不属于这项工作。') : found
}

/** As the merchant has read this one of many. */
const versionIn = ({ listMap, versions }: Record<string, unknown>, { id }: Take) =>
  text(versions).split(',')[text(listMap).split(',').indexOf(id)]

/**
 * Everything in a batch happens, or nothing of it. Whoever is in the way is named, all of them at once, so that the
 * merchant can go on without them.
 */
function each(batch: SeenTake[], what: (take: SeenTake) => void) {
  // Names are gathered by message, so two talents with the same problem share one line:
  // 'A、B：reason'.
  const inTheWay = new Map<string, string[]>()
  for (const take of batch) {
    try {
      // A transaction for each take undoes what a refused one had already written, so the next
      // starts from a sound state. The changes of earlier takes stay in place meanwhile, and later
      // ones are judged with them.
      db.transaction(() => what(take))
    } catch (refusal) {
      // Only refusals are gathered. Any other error ends the batch at once.
      if (!(refusal instanceof Refusal)) throw refusal
      inTheWay.set(refusal.message, [...(inTheWay.get(refusal.message) ?? []), readForMerchant(take).nickname])
    }
  }
  const reasons = [...inTheWay].map(([why, names]) => `${names.join('、')}：${why}`)
  // The endpoint's transaction takes back what has worked. The page shows the names until they have been read.
  if (reasons.length) refuse(`${reasons.join('\n')}\n本次没有处理任何人。`, someInTheWay)
}

/**
 * `versions` runs parallel to `listMap` and gets the same room. With 'a,b,c' as the list and
 * '3,1,7' as the versions, take b is compared with '1'. The position is looked up in the list as
 * it was sent, so dropping repeated ids shifts nothing.
 */
const longBatch = { ...reasonLimits, listMap, versions: listMap }

endpoint('GET /merchant/tasks/changeTaskUserStatusList', { for: 'user', long: longBatch }, (caller, sent) => {
  myTask(caller, sent.taskId)
  const { accept, reject } = requests
  // Only these two decisions are open to this batch. Paying many has an endpoint of its own, with
  // more checks.
  const status = [accept, reject].find((one) => one === whole(sent.status)) ?? refuseUnknown()
  // Type 0 marks this as a decision on an application, so `change` refuses to reject anybody who
  // has been accepted meanwhile. It stands after `sent` and overrides whatever type was sent.
  const application = { ...sent, status, status_description_type: 0 }
  each(takesNamed(caller, sent.listMap), (take) =>
    change(caller, take, { ...application, version: versionIn(sent, take) }),
  )
  return answer(null, { message: '操作成功' })
})

/** Everybody gets the task's own pay. One that the page has shown otherwise isn't paid at all. */
endpoint('GET /merchant/tasks/changeTaskFeedBackStatusList', { for: 'user', long: longBatch }, (caller, sent) => {
  const task = myTask(caller, sent.taskId)
  if (pricesInteractions(task)) refuse('这项工作按互动数据付酬，请逐个结算。')
  const { id, minimum_wage: income } = task
  if (whole(sent.status) !== requests.settle) refuseUnknown()
  // Compared in cents, so that different spellings of one amount are equal. If the page sent no
  // amount, there is nothing to compare.
  if (text(sent.income) && centsOf(sent.income) !== centsOf(income)) refuse('酬劳金额已变化，请刷新后重新确认。')
  const batch = takesNamed(caller, sent.listMap, id)
  // All others can be paid only once, and are named below.
  const open = batch.filter(({ status }) => status === instalments)
  const paidBefore = open.reduce((sum, take) => sum + settlementsOf(take.id).length, 0)
  // If the page counted two earlier payments and there are now three, somebody was paid in
  // between, and going on could pay them twice. Fewer payments than the page has counted are no
  // obstacle.
  if (whole(sent.settledBefore) < paidBefore) refuse('其中有达人刚刚又结算了一笔，请核对后再决定是否继续付款。')
  each(batch, (take) => {
    // Takes in instalments are paid once more, and all others get their single settlement, so one
    // batch can hold both kinds.
    const status = take.status === instalments ? requests.settleMore : requests.settle
    // The number sent is a sum over the batch, but each action concerns one take, so it gets that
    // take's own count. Only the four fields of the next line reach it, and nothing else from the
    // request.
    const settledBefore = settlementsOf(take.id).length
    change(caller, take, { income, status, settledBefore, version: versionIn(sent, take) })
  })
  return null
})

endpoint('POST /merchant/tasks/evaluateFeedbackUser', { for: 'user', long: evaluationTexts }, (caller, sent) => {
  takes.ask(caller, takeForMe(caller, sent.feedbackId).id, 'evaluate', sent)
  return null
})

endpoint(
  'GET /merchant/tasks/evaluateFeedbackUserList',
  { for: 'user', long: { feedbackIdList: listMap } },
  (caller, sent) => {
    // The same text goes to everybody. No stars are sent along, and where an aspect has none,
    // `starsOf` counts five.
    const evaluateList = [{ type: 1, typeInfo: text(sent.evaluate) }]
    each(takesNamed(caller, sent.feedbackIdList), ({ id }) => takes.ask(caller, id, 'evaluate', { evaluateList }))
    return null
  },
)
