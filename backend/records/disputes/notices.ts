import { disputeKinds } from '../../../contract/disputes/complaints'
import { messageKinds } from '../../../contract/messages'
import { pageFor } from '../../../contract/tasks/firstVersion'
import { reviewLists } from '../../../contract/tasks/reviews'
import { notifyUser } from '../messages/notifications'
import { finishCards, type NewCard } from '../messages/processingCards'
import { pathFor } from '../tasks/pagePaths'
import { findTask } from '../tasks/tasks'
import { inWords, isPunished } from './penalties'
import { sidesOf, type StoredOrder } from './workOrders'

/** Where the penalty stands with its reason, for whoever has filed the order and for whom it is about. */
function decisionFor(
  { id, user_id, delivery_type }: StoredOrder,
  userId: string,
): { name: string; path: string; param: Record<string, string> } {
  return userId === user_id
    ? {
        name: 'complaint-reportResult',
        path: '/pages_mine/complaint/reportResult',
        param: { id, title: delivery_type === disputeKinds.report ? '举报' : '投诉' },
      }
    : {
        name: 'reportsAndComplaints',
        path: '/pages_message/reportsAndComplaints/reportsAndComplaints',
        param: { id, delivery_type: `${delivery_type}` },
      }
}

function decisionPath(order: StoredOrder, userId: string) {
  const { path, param } = decisionFor(order, userId)
  return `${path}?${new URLSearchParams(param)}`
}

/** Where each of the two sides reads on: the route name of a page, with its parameters. */
function roadFor(order: StoredOrder, userId: string): [page: string, param: object] {
  const { id, work_order, task_id, delivery_type } = order
  if (delivery_type === disputeKinds.report || isPunished(order, userId)) {
    const { name, param } = decisionFor(order, userId)
    return [name, param]
  }
  // Accused merchants answer where they have the talent's work before them.
  if (userId === order.complaint_id && userId === sidesOf(order).merchant) {
    return [pageFor(findTask(task_id) ?? {}, 'newTasksDetail'), { id: task_id, currentIndex: reviewLists.complaints }]
  }
  return ['complaint-merchantComplaint', { id, work_order }]
}

const cardKind = 'dispute'
export const staffCardKind = 'disputeWords'

/** For the side that is to explain something: where the accused merchant, and everybody else, goes on. */
export function answerButton(order: StoredOrder, userId: string) {
  const { id, work_order, task_id } = order
  const isAccusedMerchant = userId === order.complaint_id && userId === sidesOf(order).merchant
  const path = isAccusedMerchant
    ? pathFor(findTask(task_id) ?? {}, 'newTasksDetail', { id: task_id, currentIndex: `${reviewLists.complaints}` })
    : `/pages_mine/complaint/merchantComplaint?${new URLSearchParams({ id, work_order: `${work_order}` })}`
  return { button_name: '查看并回复', button_path: path }
}

const picture = '/static/images/pages_mine/kf.png'

/** Tells one of the two sides of a complaint or report what has happened, and leads there. */
export function tell(order: StoredOrder, userId: string, title: string, content: string, card?: Partial<NewCard>) {
  const [page, param] = roadFor(order, userId)
  const door = isPunished(order, userId) && { button_name: '查看详情', button_path: decisionPath(order, userId) }
  notifyUser(userId, {
    kind: userId === sidesOf(order).merchant ? messageKinds.work : messageKinds.user,
    title,
    content: `“${findTask(order.task_id)?.task_title ?? ''}”${content}`,
    button: { text: '查看详情', content: page },
    param,
    card: { kind: cardKind, about: order.id, profile_picture: picture, ...door, ...card },
  })
}

/** Tells the staff who deal with a complaint what one of its sides has written. */
export const tellStaff = ({ id, work_order }: StoredOrder, userId: string, content: string) =>
  notifyUser(userId, {
    kind: messageKinds.user,
    title: '投诉有新的回复',
    content: `工单${work_order}：${content}`,
    button: { text: '查看详情', content: 'complaint' },
    param: { id },
    card: {
      kind: staffCardKind,
      about: id,
      profile_picture: picture,
      button_name: '查看并回复',
      button_path: `/pages_mine/complaint/complaint?id=${id}`,
    },
  })

/** The decision with its reason is read where the card leads. */
export const tellOutcome = (order: StoredOrder, userId: string, title: string, content: string) =>
  tell(order, userId, title, content, { button_name: '查看结果', button_path: decisionPath(order, userId) })

export const tellBoth = (order: StoredOrder, title: string, content: string, awaitsAnswer = false) =>
  [order.user_id, order.complaint_id].forEach((userId) =>
    tell(order, userId, title, content, awaitsAnswer ? answerButton(order, userId) : {}),
  )

/** Silence counts as consent, so the card stays until the reported side has answered. */
export function askForAnswer(order: StoredOrder, title: string, until: string) {
  const content = `被举报，处罚结果：${inWords(order)}。请在${until.slice(0, 16)}前确认或申诉，逾期将默认执行。`
  tell(order, order.complaint_id, title, content, {
    title: `${title}，请确认或申诉`,
    task_end_time: until,
    result_verification_method: '2',
    button_name: '去处理',
  })
}

export const hasAnswered = ({ id, complaint_id }: StoredOrder) => finishCards(complaint_id, cardKind, id)
