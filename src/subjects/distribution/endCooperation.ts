/*
 * Ends a cooperation after a confirmation and tells whether the server accepted it.
 */
import { showModal } from '@/platform/overlay'
import { $http, $tool } from '@/services'
import { cooperation, type Expert } from '@contract/distribution/experts'

/** Asks first. False when the cooperation goes on. */
export async function endCooperation({ id, num }: Pick<Expert, 'id' | 'num'>) {
  // The warning about links appears only for a count above zero; a count that is no number leaves
  // it out too.
  const lost = Number(num) > 0 ? '该达人的专属链接会立即失效，之后卖出的商品没有佣金。重新合作要重新生成链接。' : ''
  const content = `确认要终止合作吗？${lost}`
  if (!(await showModal({ title: '提示', content, confirmText: '确认' })).confirm) return false
  const { success } = await $http.post('/distribution/modify', { id, collaboration_status: cooperation.ended })
  if (success) $tool.toast('终止合作成功')
  return success
}
