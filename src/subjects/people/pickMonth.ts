import { moment } from '@/common/util/moment'
import { pickDate } from '@/components/picker'
import { staffInfo } from '@/store'

/**
 * One of the months since the signed-in user has an account, as "YYYY-MM". It begins with the one given, or with the
 * current one where that lies outside.
 */
export function pickMonth(chosen = '') {
  const [first, last] = [moment(staffInfo()?.create_time || undefined), moment()]
  const isOffered = chosen >= first.format('YYYY-MM') && chosen <= last.format('YYYY-MM')
  const begin = isOffered ? chosen : last.format('YYYY-MM')
  return pickDate({ title: '选择月份', unit: 'month', chosen: begin, first: first.valueOf(), last: last.valueOf() })
}
