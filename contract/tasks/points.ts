import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { ApplicationRecord } from '../forms/tables'

/** Money figures of a talent. */
export interface ProfitData {
  balance: number
  cumulativeIncome: number
  numberTasksCompleted: number
  freezeBalance: number
}

export interface StationMessage {
  id: string
  title: string
  isHaveRead?: number
  [field: string]: unknown
}

/** The older points features: task hall, lotteries and messages. */
export interface PointsApi {
  'GET /vl/buVlPersonalIncomeStatement/queryById': Endpoint<{ id: string }, ProfitData>
  'POST /space/station/user/task': Endpoint<PageRequest & { state?: number | string }, PageResult<ApplicationRecord>>
  'POST /space/station/all/task': Endpoint<
    PageRequest & { code: 'JFRW'; is_it_over: number },
    PageResult<ApplicationRecord>
  >
  'POST /lottery/list': Endpoint<PageRequest & { code: 'XYCJ' }, PageResult<ApplicationRecord>>
  'POST /lottery/user/list': Endpoint<
    PageRequest & { code: 'YHCJ'; state?: number | string },
    PageResult<ApplicationRecord>
  >
  'GET /message/sysSms/pageList': Endpoint<
    PageRequest & { receiver: string; code: string },
    PageResult<StationMessage>
  >
  'GET /message/sysSms/template': Endpoint<Nothing, { title: string; badge: number }[]>
  'POST /message/sysSms/isHaveRead': Endpoint<{ id: string; is_have_read: number }, null>
}

declare module '../envelope' {
  interface Api extends PointsApi {}
}
