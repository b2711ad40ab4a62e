import { disputeKinds } from '../../../contract/disputes/complaints'
import { messageKinds } from '../../../contract/messages'
import { reviewLists } from '../../../contract/tasks/reviews'
import { db } from '../../core/database'
import { momentInWords, notifyUser } from '../messages/notifications'
import { pathOf, roadFor, type Road } from '../messages/pagePaths'
import { finishCards, type NewCard } from '../messages/processingCards'
import { talentName } from '../tasks/takes'
import { findTask } from '../tasks/tasks'
import { inWords, isPunished } from './penalties'
import { sidesOf, type StoredOrder } from './workOrders'

/** Where the penalty stands with its reason, for whoever has filed the order and for whom it is about. */
const decisionRoad = ({ id, user_id, delivery_type }: StoredOrder, userId: string): Road =>
  userId === user_id
    ? ['complaint-reportResult', { id, title: delivery_type === disputeKinds.report ? '举报' : '投诉' }]
    : ['reportsAndComplaints', { id, delivery_type }]

/** Where a side explains something: accused merchants where they have the talent's work before them. */
function answerRoad(order: StoredOrder, userId: string): Road {
  if (order.delivery_type === disputeKinds.report) return decisionRoad(order, userId)
  const { id, work_order, task_id, complaint_id } = order
  return userId === complaint_id && userId === sidesOf(order).merchant
    ? roadFor(findTask(task_id) ?? {}, 'newTasksDetail', { id: task_id, currentIndex: reviewLists.complaints })
    : ['complaint-merchantComplaint', { id, work_order }]
}

const cardKind = 'dispute'
export const staffCardKind = 'disputeWords'

export const answerButton = (order: StoredOrder, userId: string) => ({
  button_name: '查看并回复',
  button_path: pathOf(answerRoad(order, userId)),
})

const picture = '/static/images/pages_mine/kf.png'

/** Several talents of one task can complain: its merchant reads which of them it is about. */
function nameOf(order: StoredOrder, userId: string) {
  const { user, merchant } = sidesOf(order)
  const title = `“${findTask(order.task_id)?.task_title ?? ''}”`
  return userId === merchant && order.delivery_type === disputeKinds.complaint
    ? `${title}（${talentName(user)}）`
    : title
}

/** Tells one of the two sides of a complaint or report what has happened, and leads there. */
export function tell(order: StoredOrder, userId: string, title: string, content: string, card?: Partial<NewCard>) {
  const decision = decisionRoad(order, userId)
  const isMet = isPunished(order, userId)
  const door = isMet && { button_name: '查看详情', button_path: pathOf(decision) }
  const road = isMet ? decision : answerRoad(order, userId)
  notifyUser(userId, {
    kind: userId === sidesOf(order).merchant ? messageKinds.work : messageKinds.user,
    title,
    content: nameOf(order, userId) + content,
    button: ['查看详情', ...road],
    card: { kind: cardKind, about: order.id, profile_picture: picture, ...door, ...card },
  })
}

/** Tells the staff who deal with a complaint or an appeal what somebody else has written. */
export function tellStaff({ id, work_order, delivery_type }: StoredOrder, userId: string, content: string) {
  const [word, page] =
    delivery_type === disputeKinds.appeal ? (['申诉', 'grievance'] as const) : (['投诉', 'complaint'] as const)
  notifyUser(userId, {
    kind: messageKinds.user,
    title: `${word}有新的回复`,
    content: `工单${work_order}：${content}`,
    door: ['查看并回复', page, { id }],
    card: { kind: staffCardKind, about: id, profile_picture: picture },
  })
}

/** The decision with its reason is read where the card leads. */
export const tellOutcome = (order: StoredOrder, userId: string, title: string, content: string) =>
  tell(order, userId, title, content, { button_name: '查看结果', button_path: pathOf(decisionRoad(order, userId)) })

export const tellBoth = (order: StoredOrder, title: string, content: string, awaitsAnswer = false) =>
  [order.user_id, order.complaint_id].forEach((userId) =>
    tell(order, userId, title, content, awaitsAnswer ? answerButton(order, userId) : {}),
  )

/** Silence counts as consent, so the card stays until the reported side has answered. */
export function askForAnswer(order: StoredOrder, title: string, until: string) {
  const content = `被举报，平台拟作出处罚：${inWords(order)}。请在${momentInWords(until)}前确认或申诉，逾期未处理的，处罚自动生效。`
  tell(order, order.complaint_id, title, content, {
    title: `${title}，请确认或申诉`,
    task_end_time: until,
    result_verification_method: '2',
    button_name: '去处理',
  })
}

/** Until when they can answer, as they have read. */
export const toldToAnswer = ({ id, complaint_id }: StoredOrder) =>
  db.one<{ task_end_time: string | null }>(
    'SELECT task_end_time FROM processing_cards WHERE user_id = ? AND kind = ? AND about = ? AND complete_status = 0',
    complaint_id,
    cardKind,
    id,
  )?.task_end_time

export const hasAnswered = ({ id, complaint_id }: StoredOrder) => finishCards(complaint_id, cardKind, id)

/** Whoever has taken a complaint back waits for nothing more. */
export const hasWithdrawn = ({ id, user_id }: StoredOrder) => finishCards(user_id, cardKind, id)
