import { getStoredUserInfo } from '@/services'
import { targets, type PenaltyRecord } from '@contract/disputes/results'
import type { ComplaintFormDialogue, WorkOrder } from '@contract/disputes/workOrders'

type Named = Pick<WorkOrder, 'type' | 'drivingUserName' | 'passiveName'>

const isByTalent = ({ type }: Named) => Number(type) === 0

/** Who complains about, or reports, whom: nobody may punish the wrong side. */
export function sidesOf(order: Named, word = '投诉') {
  const [filing, other] = isByTalent(order) ? ['用户', '商家'] : ['商家', '用户']
  return [
    { label: word + filing, text: order.drivingUserName },
    { label: `被${word}${other}`, text: order.passiveName },
  ]
}

/** The talent among the two, where the merchant is named already. */
export const talentIn = (order: Named) => sidesOf(order)[isByTalent(order) ? 0 : 1]!

/** Whom a penalty meets, for a reader who may be the one. */
export function punishedIn(order: WorkOrder, { target_punishment }: PenaltyRecord) {
  const isMerchant = Number(target_punishment) === targets.merchant
  const { merchant_uinid: merchant, user_id, complaint_id } = order
  const punished = isMerchant ? merchant : user_id === merchant ? complaint_id : user_id
  if (punished === getStoredUserInfo().id) return '您'
  return isMerchant ? '商家' : '用户'
}

/** Whoever judges between the two, or answers, has to know which of them speaks. */
export const speakerOf = ({ type, by_merchant }: Pick<ComplaintFormDialogue, 'type' | 'by_merchant'>) =>
  Number(type) === 0 ? '客服' : by_merchant ? '商家' : '用户'
