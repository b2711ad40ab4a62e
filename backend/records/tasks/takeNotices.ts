import { messageKinds } from '../../../contract/messages'
import { reviewLists, type ReviewList } from '../../../contract/tasks/reviews'
import { storedTerms } from '../goods/promotions'
import { notifyUser, type Notice } from '../messages/notifications'
import { roadFor, type Road } from '../messages/pagePaths'
import { closeCards, finishCards, type News } from '../messages/processingCards'
import { talentName, type Take } from './takes'
import { findTask } from './tasks'

const titleOf = (take: Take) => findTask(take.task_id)?.task_title ?? ''

/**
 * Tells the talent what has become of their work, and leads there: to the task's own page before it began. Of news
 * about one work the last counts; that something is to be done, a standing card says.
 */
export function tellTalent(take: Take, title: string, content: string, page: 'work' | 'task' | 'to do' = 'work') {
  const [task, visit] = [findTask(take.task_id) ?? {}, { taskId: take.task_id, feedbackId: take.id }]
  const goodsId = storedTerms(take.task_id)?.product_id
  const work: Road = goodsId
    ? ['myTasksTaskDetail', { feedbackId: take.id, goodsId }]
    : roadFor(task, 'myTasksDetailsnew', visit)
  notifyUser(take.user_id, {
    // The messages of the task centre are for merchants.
    kind: messageKinds.user,
    title,
    content: `“${titleOf(take)}”${content}`,
    door: ['查看工作', ...(page === 'task' ? roadFor(task, 'bountyTaskIndexNew', visit) : work)],
    card: page !== 'to do' && { kind: 'workNews', about: take.id, profile_picture: '/static/images/pages_mine/rw.png' },
  })
}

/** It is in time, though the talent may look at their cards much later. */
export const endWorkCard = ({ user_id, id }: Take) => finishCards(user_id, 'work', id)
/** Its talent can't open it any more. */
export const closeWorkCard = ({ user_id, id }: Take) =>
  ['work', 'workNews'].forEach((kind) => closeCards(user_id, kind, id))

/**
 * Tells the merchant what has become of a talent's work. The button opens the task with the list that holds it. What
 * waits there stands on a standing card already; news brings one of its own. With a `door` both lead elsewhere.
 */
export function tellMerchant(
  take: Take,
  title: string,
  content: (work: string) => string,
  told: ReviewList | News = reviewLists.all,
  door?: Notice['door'],
) {
  const isNews = typeof told === 'object'
  const list = isNews ? reviewLists.all : told
  const road = roadFor(findTask(take.task_id) ?? {}, 'newTasksDetail', { id: take.task_id, currentIndex: list, list })
  notifyUser(take.merchant_id, {
    kind: messageKinds.work,
    title,
    content: `${talentName(take.user_id)}${content(`“${titleOf(take)}”`)}。`,
    button: [isNews ? '查看工作' : '去处理', ...road],
    door,
    card: isNews && { profile_picture: '/static/images/employees/visit_icon_10.png', ...told },
  })
}
