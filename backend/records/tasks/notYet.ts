/*
 * Hands these task routes to `notYet` in one call, each as method and path, so none of them has a
 * handler of its own written here.
 */
import { notYet } from '../../core/endpoint'

notYet(
  'GET /merchant/tasks/changeTaskStatusToStop',
  'GET /merchant/tasks/changeTaskTopStatus',
  'GET /merchant/tasks/findHomePageTaskList',
  'GET /merchant/tasks/findMerchantTaskList',
  'GET /merchant/tasks/publishTask',
  'POST /task/cancel',
  'POST /task/del/recycle/bin',
  'POST /task/del/to/recycle/bin',
  'POST /task/find/blance',
  'POST /task/find/recycle/bin',
  'POST /task/info/query',
  'POST /task/info/save',
  'POST /task/info/update',
  'POST /task/recover/recycle/bin',
  'POST /task/task/level/data',
)
