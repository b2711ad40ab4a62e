import type { PartnerIndicator } from '../../../contract/partners/accounts'
import { endpoint } from '../../core/endpoint'
import { activationOf, isPartner, partnerLevel } from './accounts'
import { monthSpan } from './months'

endpoint('GET /indicator_statistics/queryPersonalIndicatorByStaffId', { for: 'user' }, (caller, sent): PartnerIndicator => {
  const { from, to } = monthSpan(sent.yearMonth)
  return {
    activation_status: activationOf(caller),
    user_level: partnerLevel(caller),
    start_date_time: from,
    stop_date_time: to,
    completion_score: 0,
    cmpletion_progress: 0,
    list: [],
  }
})

endpoint('GET /user/public/query_user_info', { for: 'user' }, (caller) => ({ complete_status: isPartner(caller) ? 1 : 0 }))
