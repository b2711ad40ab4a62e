import { now, today } from '../../core/clock'
import { refuse } from '../../core/refuse'
import { merchantRow } from './merchants'

/** Whether the membership holds; its last day counts as a whole. */
export function isMember(merchantId: string) {
  const end = merchantRow(merchantId)?.end_time
  return !!end && end.slice(0, 10) >= today()
}

/** Staff can bar a merchant from publishing, for a time. */
export function needPublisher(merchantId: string) {
  const { sealing_state, end_time_sealing } = merchantRow(merchantId) ?? refuse('您还不是入驻商家。')
  if (sealing_state && (!end_time_sealing || end_time_sealing > now())) {
    refuse(`亲爱的商家，您被系统检测到存在违规行为，被禁止发布工作至${end_time_sealing ?? '另行通知'}。`)
  }
}
