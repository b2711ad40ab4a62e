import { offerWay } from '@/common/service/offerWay'
import { partner, whyClosed } from '@/store/partner'

/** Where a partner account is opened or extended, and what the button there is called. */
export const partnership = {
  path: '/pages_mine/activateBenefits/activateBenefits',
  way: () => (partner.hasEnded.value ? '去续期' : '去开通'),
}

/** For whoever is no active partner, where only partners go on. */
export const offerPartnership = (refusal = whyClosed()) => offerWay(refusal, partnership.way(), partnership.path)
