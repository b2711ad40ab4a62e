import { records } from '@/common/service/records'
import { getStoredUserInfo } from '@/services'

/** The cards of the signed-in user, of which there is one as a rule. */
export const getBankCards = () =>
  records('YXKGL').page({
    pageNo: 1,
    pageSize: 100,
    searchFields: [{ fieldName: 'parent_id', compareSymbols: '=', value: getStoredUserInfo().staffId }],
  })
