import { offerWay } from '@/common/service/offerWay'
import { partner, whyClosed } from '@/store/partner'

/** For whoever is no active partner, where only partners go on. */
export const offerPartnership = (refusal = whyClosed()) =>
  offerWay(refusal, partner.hasEnded.value ? '去续期' : '去开通', '/pages_mine/activateBenefits/activateBenefits')
