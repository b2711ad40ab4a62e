import type { Endpoint, PageResult } from '../envelope'

/** One row of a generic table, under the server's field names. */
export interface ApplicationRecord {
  id: string
  create_time?: string
  [field: string]: unknown
}

export interface SearchField {
  fieldName: string
  compareSymbols: '=' | 'like'
  value: unknown
}

/** A table code, with plain field filters or the record's fields beside it. */
export interface TableRequest {
  code: string
  [field: string]: unknown
}

export interface TablePageRequest extends TableRequest {
  pageNo?: number
  pageSize?: number
  searchFields?: SearchField[]
  listFields?: string[]
  /** The highest first, where a table can be ranked by this column. */
  rankBy?: string
}

/**
 * The record behind each table code. A subject adds its tables where their records are:
 * `declare module '../forms/tables' { interface TableRecords { YXKGL: BankCard } }`
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type -- the subjects fill it
export interface TableRecords {}
export type TableCode = keyof TableRecords & string

export interface TablesApi {
  'POST /application/pageList': Endpoint<TablePageRequest, PageResult<ApplicationRecord>>
  'GET /application/list': Endpoint<TableRequest, ApplicationRecord[]>
  'GET /application/queryById': Endpoint<TableRequest & { id: string }, ApplicationRecord | null>
  'GET /application/queryByKey': Endpoint<
    TableRequest & { key: string; value: string | number },
    ApplicationRecord | null
  >
  'POST /application/isOnly': Endpoint<TableRequest & { searchFields: SearchField[] }, ApplicationRecord[]>
  'POST /application/add': Endpoint<TableRequest, ApplicationRecord>
  'POST /application/edit': Endpoint<TableRequest, ApplicationRecord>
  'DELETE /application/delete': Endpoint<TableRequest & { id: string }, null>
  'GET /tarvoPartner/public/application/list': Endpoint<TableRequest, ApplicationRecord[]>
  'POST /tarvoPartner/public/application/add': Endpoint<TableRequest, ApplicationRecord>
  'POST /tarvoPartner/public/application/edit': Endpoint<TableRequest, ApplicationRecord>
}

declare module '../envelope' {
  interface Api extends TablesApi {}
}
