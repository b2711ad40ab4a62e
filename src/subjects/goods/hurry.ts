import { $message } from '@/services'

/** Whoever waits for a parcel wants it sent sooner. */
export const hurry = () => $message.error('平台客服将联系商家，请耐心等待')
