import { showModal } from '@/platform/overlay'
import { $Router } from '@/services'

/** Only staff can help with this refusal, so it leads to them. */
export async function offerService(refusal: string) {
  const { confirm } = await showModal({ title: '提示', content: refusal, confirmText: '联系客服' })
  if (confirm) void $Router.push({ name: 'problemIndex' })
}
