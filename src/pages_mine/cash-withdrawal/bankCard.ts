import { $http, getStoredUserInfo } from '@/services'
import type { ApiResponse, PageResult } from '@contract/envelope'
import type { BankCard } from '@contract/money'

/** The cards of the signed-in user, of which there is one as a rule. */
export const getBankCards = (): Promise<ApiResponse<PageResult<BankCard>>> =>
  $http.post('/application/pageList', {
    code: 'YXKGL',
    pageNo: 1,
    pageSize: 100,
    searchFields: [{ fieldName: 'parent_id', compareSymbols: '=', value: getStoredUserInfo().staffId }],
  }) as Promise<ApiResponse<PageResult<never>>>
