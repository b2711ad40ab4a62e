/*
 * Types the requests and answers for a talent's figures, paged lists of records and messages, and
 * the read mark of a message. Each paged request joins the shared page fields with its own
 * filters, and its rows come back in a `PageResult`. Where `code` is a literal, no other code
 * compiles for that path.
 */
import type { Endpoint, PageResult } from './api'
import type { ApplicationRecord } from './tables'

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
  /**
   * Lets further fields through as `unknown`, to be narrowed before use; a misspelt field name
   * therefore compiles too.
   */
  [field: string]: unknown
}

interface Page {
  pageNo: number
  pageSize: number
}

/** The older points features: task hall, lotteries and messages. */
export interface PointsApi {
  'GET /vl/buVlPersonalIncomeStatement/queryById': Endpoint<{ id: string }, ProfitData>
  'POST /space/station/user/task': Endpoint<Page & { state?: number | string }, PageResult<ApplicationRecord>>
  'POST /space/station/all/task': Endpoint<
    Page & { code: 'JFRW'; is_it_over: number },
    PageResult<ApplicationRecord>
  >
  'POST /lottery/list': Endpoint<Page & { code: 'XYCJ' }, PageResult<ApplicationRecord>>
  'POST /lottery/user/list': Endpoint<
    Page & { code: 'YHCJ'; state?: number | string },
    PageResult<ApplicationRecord>
  >
  'GET /message/sysSms/pageList': Endpoint<
    Page & { receiver: string; code: string },
    PageResult<StationMessage>
  >
  'GET /message/sysSms/template': Endpoint<Record<string, never>, { title: string; badge: number }[]>
  'POST /message/sysSms/isHaveRead': Endpoint<{ id: string; is_have_read: number }, null>
}
