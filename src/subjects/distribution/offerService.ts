import { offerWay } from '@/common/service/offerWay'

/** Only staff can help with this refusal, so it leads to them. */
export const offerService = (refusal: string) => offerWay(refusal, '联系客服', '/pages_mine/aboutUs/problemIndex')
