import { showModal } from '@/platform/overlay'
import { $http, $tool } from '@/services'
import { cooperation, type Expert } from '@contract/distribution/experts'

/** Asks first. False when the cooperation goes on. */
export async function endCooperation({ id }: Pick<Expert, 'id'>) {
  if (!(await showModal({ title: '提示', content: '确认要终止合作吗？', confirmText: '确认' })).confirm) return false
  const { success } = await $http.post('/distribution/modify', { id, collaboration_status: cooperation.ended })
  if (success) $tool.toast('终止合作成功')
  return success
}
