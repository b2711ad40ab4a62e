import { pageFor } from '../../../contract/tasks/firstVersion'

/** Notifications open pages by their route name, cards by their path. */
export const paths: Record<string, string> = {
  createPostTask: '/pages_createtask/postTask/index',
  postTask: '/pages_task/postTask/index',
  toBePublishedNew: '/pages_task/missionCenterHome/toBePublishedNew',
  toBePublished: '/pages_task/missionCenterHome/toBePublished',
  newTasksDetail: '/pages_task/missionCenterHome/newTasksDetail',
  tasksDetail: '/pages_task/missionCenterHome/tasksDetail',
  allEvaluations: '/pages_task/missionCenterHome/allEvaluations',
  bountyTaskIndexNew: '/pages_dodadev/bountyTask/indexnew',
  bountyTaskIndex: '/pages_dodadev/bountyTask/index',
  myTasksDetailsnew: '/pages_dodadev/myTasks/detailsnew',
  myTasksDetails: '/pages_dodadev/myTasks/details',
  complaint: '/pages_mine/complaint/complaint',
  'complaint-merchantComplaint': '/pages_mine/complaint/merchantComplaint',
  'complaint-reportResult': '/pages_mine/complaint/reportResult',
  reportsAndComplaints: '/pages_message/reportsAndComplaints/reportsAndComplaints',
  orderSchedule: '/pages_dodadev/myTasks/orderSchedule',
  missionCenterHome: '/pages_task/missionCenterHome/index',
  customerServiceCenter: '/pages_mine/customerServiceCenter/customerServiceCenter',
  customerServiceManagementOperation: '/pages_mine/customerServiceManagement/operation',
  myfans: '/pages_mine/myfans/index',
  vipLevel: '/pages_mine/vipLevel/index',
  'cash-withdrawal-index': '/pages_mine/cash-withdrawal/index',
  fundTransferOut: '/pages_task/missionCenterHome/fundTransferOut',
}

/** A page, by its route name, with what it is opened with. */
export type Road = [page: string, query?: Record<string, string | number>]

/** The address to which a road leads. */
export function pathOf([page, query = {}]: Road) {
  const fields = new URLSearchParams(Object.entries(query).map(([name, value]) => [name, `${value}`]))
  return `${paths[page]}${fields.size ? `?${fields}` : ''}`
}

/** The address of a task's page, for its version of the work. */
export const pathFor = (...[task, page, query]: [...Parameters<typeof pageFor>, Road[1]]) =>
  pathOf([pageFor(task, page), query])
