import { moment } from '@/common/util/moment'

export const presets = [5, 10, 50, 100, 200]

export const notes = [
  '当日累计提现在50元及以内，提现在1分钟内到账。',
  '当日累计提现金额超过50元，需要人工确认，预计1-2个工作日到账。',
  '每日只能提现3次。',
]

/** When the money is expected. */
export const arrivalOf = (amount: number, now = moment()) =>
  (amount <= 50 ? now.add(1, 'minutes') : now.add(2, 'days')).format('MM-DD HH:mm')
