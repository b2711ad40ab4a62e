/*
 * Gives typed access to generic tables through four shared endpoints. The code passed to `records`
 * goes along with each request and also picks the record type, so callers get typed fields without
 * casts of their own. Answers come through `$http` as whole envelopes, whose `code` callers still
 * have to check.
 */
import type { ApiResponse, PageResult } from '@contract/envelope'
import type { SearchField, TableCode, TableRecords } from '@contract/forms/tables'
import { $http } from './http'

type Answered<Result> = Promise<ApiResponse<Result>>

interface PageWish<Item> {
  pageNo?: number
  pageSize?: number
  searchFields?: (SearchField & { fieldName: keyof Item })[]
  rankBy?: keyof Item & string
}

/**
 * The records of one generic table, under the type that the contract gives its code:
 * `records('RWSJZDB').page({ pageNo: 1, searchFields })`
 */
export const records = <Code extends TableCode>(code: Code) => ({
  // `code` stands after the spread, so no field of the wish can replace it. The step through
  // `unknown` only changes the type; nothing checks the records at run time.
  page: (wish: PageWish<TableRecords[Code]>) =>
    $http.post('/application/pageList', { ...wish, code }) as Answered<unknown> as Answered<
      PageResult<TableRecords[Code]>
    >,

  /** All that have these values. */
  list: (values: Partial<TableRecords[Code]> = {}) =>
    $http.get('/application/list', { ...values, code }) as Answered<unknown> as Answered<TableRecords[Code][]>,

  byId: (id: string) =>
    $http.get('/application/queryById', { code, id }) as Answered<unknown> as Answered<TableRecords[Code] | null>,

  byKey: (key: keyof TableRecords[Code] & string, value: string | number) =>
    $http.get('/application/queryByKey', { code, key, value }) as Answered<unknown> as Answered<
      TableRecords[Code] | null
    >,
})
