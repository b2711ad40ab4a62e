import { isEmpty } from '@/common/util/empty'
import type { SearchField } from '@contract/forms/tables'

/** Filters that the host and the list share: the month, the state of the chosen tab, and what was searched for. */
export interface ExtraParam {
  state?: string
  month?: string
  mobile_code?: string
  [field: string]: unknown
}

interface Wishes {
  /** Of the chosen tab. */
  tab?: readonly SearchField[]
  searchFieldName: string
  searchValue: string
  searchModel: Record<string, unknown>
  extraParam: ExtraParam
}

const equals = ([fieldName, value]: [string, unknown]): SearchField => ({ fieldName, compareSymbols: '=', value })

/** What the server is asked for, the tab's own filters first. */
export const listFilters = ({
  tab = [],
  searchFieldName,
  searchValue,
  searchModel,
  extraParam,
}: Wishes): SearchField[] => [
  ...tab,
  ...(searchFieldName && searchValue ? [equals([searchFieldName, searchValue])] : []),
  ...Object.entries(searchModel).map(equals),
  ...(isEmpty(extraParam.state) ? [] : Object.entries(extraParam).map(equals)).map((filter) =>
    filter.fieldName === 'mobile_code' ? { ...filter, compareSymbols: 'like' as const } : filter,
  ),
]

/** The state that each tab stands for, in lists that have one. */
export const stateOfTab = (tab: number) => ['未拍照', '已拍照', '未确认'][tab] ?? '已确认'
