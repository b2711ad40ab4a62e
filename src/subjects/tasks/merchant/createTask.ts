import { countStep } from '@/common/service/usage'
import { showModal } from '@/platform/overlay'
import { $config, $Router } from '@/services'
import type { Merchant } from '@contract/merchants'
import { pageFor } from '@contract/tasks/firstVersion'
import type { Standing } from './pages'

interface Beginning extends Standing {
  draftsID?: string
  /** The draft's version; a new task is of the current one. */
  task_function_version?: number
}

/** Opens the wizard, unless the platform has barred the merchant from publishing. */
export function createTask(
  merchant: Partial<Merchant> | undefined,
  { task_function_version = 1, ...params }: Beginning,
) {
  countStep('publication')
  if (Number(merchant?.sealing_state) === 1) {
    const until = merchant?.end_time_sealing
    const content = `亲爱的商家，您被系统检测到存在违规行为，被禁止发布工作至${until}。如有疑问请联系客服：\n${$config.hotline}`
    return void showModal({ title: '提示', content })
  }
  $Router.push({ name: pageFor({ task_function_version }, 'createPostTask'), params })
}
