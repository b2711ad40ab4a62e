import { messageKinds } from '../../../contract/messages'
import { pageFor } from '../../../contract/tasks/firstVersion'
import { reviewLists } from '../../../contract/tasks/reviews'
import { db } from '../../core/database'
import { storedTerms } from '../goods/promotions'
import { notify } from '../messages/notifications'
import type { Take } from './takes'
import { findTask } from './tasks'

const staffIdOf = (userId: string) =>
  db.one<{ staff_id: string }>('SELECT staff_id FROM users WHERE id = ?', userId)!.staff_id

const titleOf = (take: Take) => findTask(take.task_id)?.task_title ?? ''
const roadTo = (take: Take, page: Parameters<typeof pageFor>[1]) => pageFor(findTask(take.task_id) ?? {}, page)

/** Tells the talent what has become of their work. The button opens it: the task's own page before it began. */
export function tellTalent(take: Take, title: string, content: string, page: 'work' | 'task' = 'work') {
  const goods = storedTerms(take.task_id)?.product_id
  const work = goods ? 'myTasksTaskDetail' : roadTo(take, 'myTasksDetailsnew')
  notify(staffIdOf(take.user_id), {
    // The messages of the task centre are for merchants.
    kind: messageKinds.user,
    title,
    content: `“${titleOf(take)}”${content}`,
    button: { text: '查看工作', content: page === 'work' ? work : roadTo(take, 'bountyTaskIndexNew') },
    param: { taskId: take.task_id, feedbackId: take.id, ...(goods && { goodsId: goods }) },
  })
}

type List = (typeof reviewLists)[keyof typeof reviewLists]

/** Tells the merchant what waits for them. The button opens the task with the list that holds it. */
export function tellMerchant(take: Take, title: string, content: string, list: List = reviewLists.all) {
  const talent =
    db.one<{ realname: string }>('SELECT realname FROM users WHERE id = ?', take.user_id)?.realname || '一位达人'
  notify(staffIdOf(take.merchant_id), {
    kind: messageKinds.work,
    title,
    content: `${talent}${content}“${titleOf(take)}”。`,
    button: { text: '去处理', content: roadTo(take, 'newTasksDetail') },
    param: { id: take.task_id, currentIndex: list },
  })
}
