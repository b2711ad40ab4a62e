import type { Sent } from '@contract/envelope'
import { $http } from './http'

export const fetchStaffInfo = (query: Sent<'GET /user/getStaff'>) => $http.get('/user/getStaff', query)

/** Only other builds of the app call it. */
export const fetchPublicUserInfo = (query: Sent<'GET /user/public/query_user_info'>) =>
  $http.get('/user/public/query_user_info', query)

/** The figures of any month. What the app keeps of the partner comes from `renewPartner`. */
export const fetchPartnerIndicator = (query: Sent<'GET /indicator_statistics/queryPersonalIndicatorByStaffId'>) =>
  $http.get('/indicator_statistics/queryPersonalIndicatorByStaffId', query)
