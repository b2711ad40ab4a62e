/*
 * Builds the texts a talent reads around a task: what to agree to before applying, and when
 * settled pay arrives. `noticeFor` picks the wording by version, then by kind of work, and asks
 * the server for the talent's media accounts just for an announcement with a platform.
 */
import { isAhead } from '@/common/util/dateText'
import { moment } from '@/common/util/moment'
import { $http } from '@/services'
import { videoPlatform } from '@contract/distribution/platforms'
import { isFirstVersion } from '@contract/tasks/firstVersion'
import { evaluationDays } from '@contract/tasks/pay'
import { daysClosed, missesAllowed } from '@contract/tasks/takes'
import { taskTypes, type Task } from '@contract/tasks/tasks'

const usual =
  '尊敬的用户，工作领取成功后，您需要在规定的时间内完成工作反馈，超出规定时间未完成，将自动取消您的报名信息。'

const firstNotice = `尊敬的用户，任务领取成功后，您需要在规定的时间内完成任务反馈。如领取任务后超过${missesAllowed.first}次未能按时完成任务反馈，您的账号将被禁止领取任务${daysClosed}天。`

const binding = (platform: string) =>
  `尊敬的用户，工作领取成功后，您需要在规定的时间内完成工作反馈。如领取工作后超过${missesAllowed.announcement}次未能按时完成工作反馈，您的账号将被禁止领取工作${daysClosed}天。\n\n` +
  `该工作在您提交反馈信息后会自动绑定您${platform}平台的个人信息，绑定后3个月内不可更改，后续发布工作也需要发布在您的绑定账号。如您不接受此协议，请勿领取工作。`

export const declaration =
  '为保障您的权益并维护平台秩序，特此声明：在Tarvo合伙 APP 内的所有工作，旨在助力您更高效、便捷地获取 BOSS 分销收益。务必知悉，本平台不提供任何委外兼职工作。'

/** Why a settled pay isn't in the balance yet. Its merchant may have put it off. */
export function payWaits(payday?: string | null) {
  // The date is named when `isAhead` puts the payday beyond now plus evaluationDays; otherwise the
  // text gives that number of days.
  const isLater = isAhead(payday, moment().add(evaluationDays).valueOf())
  const time = isLater ? moment(payday).format('M月D日') : `${evaluationDays}天内`
  return `该项工作已经预结算完毕，需待商家评价后，结算薪资将即时转至账户余额。如商家未评价，结算薪资将在${time}自动转至账户余额。`
}

/** What a talent has to agree to before applying. Published work ties an account of its platform to them. */
export async function noticeFor(task: Pick<Task, 'task_type' | 'platform' | 'task_function_version'>) {
  if (isFirstVersion(task)) return { desc: firstNotice, subDesc: '是否确定继续领取任务？' }
  return { desc: await currentNotice(task), subDesc: '是否确定继续领取工作？' }
}

async function currentNotice({ task_type, platform }: Pick<Task, 'task_type' | 'platform'>) {
  // Number() lets both fields arrive as strings; a platform of '', '0' or null turns into 0 and
  // gets the usual text.
  if (Number(task_type) !== taskTypes.announcement || !Number(platform)) return usual
  const accounts = await $http.get('/mine/find/media').catch(() => undefined)
  // A failed request leaves this falsy, so the talent reads the binding warning rather than
  // missing it.
  const isBound =
    accounts?.success &&
    accounts.result.some((account) => Number(account.platform) === Number(platform) && Number(account.band_flag) !== 0)
  return isBound ? usual : binding(videoPlatform(platform)?.short ?? '发布')
}
