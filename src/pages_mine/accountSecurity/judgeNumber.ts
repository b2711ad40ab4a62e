import { isMobileNumber } from '@/common/util/checks'
import { $message } from '@/services'

/** Tells the user what is wrong with a number; false when nothing should be sent. */
export function judgeNumber(phone: string) {
  const problem = !phone ? '手机号码不能为空！' : isMobileNumber(phone) ? '' : '请输入正确的手机号!'
  if (problem) $message.toast(problem)
  return !problem
}
