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

/** Tells a merchant whom the platform has barred from publishing. Answers whether it has. */
export function tellBarred(merchant?: Partial<Merchant> | null) {
  if (Number(merchant?.sealing_state) !== 1) return false
  const until = merchant?.end_time_sealing
  const content = `亲爱的商家，您被系统检测到存在违规行为，被禁止发布工作至${until}。如有疑问请联系客服：\n${$config.hotline}`
  void showModal({ title: '提示', content })
  return true
}

/** Opens the wizard, unless the merchant is barred. */
export function createTask(
  merchant: Partial<Merchant> | undefined,
  { task_function_version = 1, ...params }: Beginning,
) {
  countStep('publication')
  if (!tellBarred(merchant)) $Router.push({ name: pageFor({ task_function_version }, 'createPostTask'), params })
}
