/*
 * Gives a merchant's page one set of calls, tabs and menu entries for each version of tasks. Both
 * sets have the same shape, so callers pick one with reviewVersionOf and can use its members
 * without knowing which it is. A member added to one therefore belongs in the other too.
 */
import { $http } from '@/services'
import type { PageRequest, Sent } from '@contract/envelope'
import { isFirstVersion } from '@contract/tasks/firstVersion'
import { reviewLists as lists, type ReviewList } from '@contract/tasks/reviews'
import type { Task } from '@contract/tasks/tasks'
import { reviewTabs } from './tabs'

type Change = Sent<'GET /merchant/tasks/changeTaskFeedBackStatus'>

/**
 * The order is that of the arguments, not of reviewTabs. A list without a tab is left out, as
 * flatMap drops the empty array. The tabs are the very objects of reviewTabs, so changing one
 * changes it for both versions.
 */
const inOrder = (...order: ReviewList[]) =>
  order.flatMap((value) => reviewTabs.find((tab) => tab.value === value) ?? [])

/** How a merchant's page of a task differs by the task's version. */
export const reviewVersions = {
  current: {
    task: (taskId: string) => $http.get('/user/tasks/getTaskInfo', { taskId }),
    list: (page: PageRequest, taskId: string, statusType: ReviewList) =>
      $http.get('/merchant/tasks/findTaskFeedBackInfo', { ...page, taskId, statusType }),
    change: (sent: Change) => $http.get('/merchant/tasks/changeTaskFeedBackStatus', sent),
    figures: (id: string, settles: 0 | 1) => $http.get('/user/tasks/refresh/task/arrayData', { id, settles }),
    tabs: reviewTabs,
    /** The list that code 0 opens: most callers mean none in particular. */
    zero: lists.all as ReviewList,
    menu: { cancel: '撤销', renew: '工作续费', export: '反馈导出', stop: '终止' },
  },
  first: {
    task: (taskId: string) => $http.get('/user/tasks/findTaskInfo', { taskId }),
    // The list travels as tabType here and as statusType in the current version; callers pass it
    // in the same place.
    list: (page: PageRequest, taskId: string, tabType: ReviewList) =>
      $http.get('/merchant/tasks/findTaskUserByStatus', { ...page, taskId, tabType, eType: 0 }),
    // Takes the same fields as the current call, whose request type it shares, so useDecisions can
    // send to either.
    change: (sent: Change) => $http.get('/merchant/tasks/changeTaskUserStatus', sent),
    figures: (id: string, settles: 0 | 1) => $http.get('/user/tasks/refresh/task/data', { id, settles }),
    tabs: inOrder(lists.all, lists.applications, lists.submissions, lists.settled, lists.complaints),
    zero: lists.applications as ReviewList,
    menu: { renew: '更改', stop: '终止' },
  },
}
export const reviewVersionOf = (task: Pick<Task, 'task_function_version'>) =>
  reviewVersions[isFirstVersion(task) ? 'first' : 'current']
