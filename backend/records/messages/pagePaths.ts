import { pageFor } from '../../../contract/tasks/firstVersion'

/** Notifications open pages by their route name, cards by their path. */
const paths: Record<string, string> = {
  createPostTask: '/pages_createtask/postTask/index',
  postTask: '/pages_task/postTask/index',
  toBePublishedNew: '/pages_task/missionCenterHome/toBePublishedNew',
  toBePublished: '/pages_task/missionCenterHome/toBePublished',
  newTasksDetail: '/pages_task/missionCenterHome/newTasksDetail',
  tasksDetail: '/pages_task/missionCenterHome/tasksDetail',
  bountyTaskIndexNew: '/pages_dodadev/bountyTask/indexnew',
  bountyTaskIndex: '/pages_dodadev/bountyTask/index',
  myTasksDetailsnew: '/pages_dodadev/myTasks/detailsnew',
  myTasksDetails: '/pages_dodadev/myTasks/details',
}

/** The address of a task's page, for its version of the work. */
export const pathFor = (...[task, page, query]: [...Parameters<typeof pageFor>, Record<string, string>]) =>
  `${paths[pageFor(task, page)]}?${new URLSearchParams(query)}`
