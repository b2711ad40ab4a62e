import { storage } from '@/platform/storage'
import type { Sent } from '@contract/envelope'
import { $http } from './http'
import { sameSession } from './session'

declare module '@/platform/storage' {
  interface StoredValues {
    /** "0": the partner plan is active. */
    isVip: '0' | '1'
  }
}

export const fetchStaffInfo = (query: Sent<'GET /user/getStaff'>) => $http.get('/user/getStaff', query)

export const fetchPublicUserInfo = (query: Sent<'GET /user/public/query_user_info'>) =>
  $http.get('/user/public/query_user_info', query)

/** Also keeps whether the plan is active, which decides what the customer pages show: "0" it is, "1" it isn't. */
export async function fetchPartnerIndicator(
  query: Sent<'GET /indicator_statistics/queryPersonalIndicatorByStaffId'>,
) {
  const isSame = sameSession()
  const answer = await $http.get('/indicator_statistics/queryPersonalIndicatorByStaffId', query)
  const status = answer.result?.activation_status
  if (status && isSame()) storage.set('isVip', status === 'HAS_BEEN_ACTIVATED' ? '0' : '1')
  return answer
}
