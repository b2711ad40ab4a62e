import { showModal } from '@/platform/overlay'
import { navigateTo } from '@/platform/pageStack'

/** Tells why something can't be done, and leads to where that can be mended. */
export async function offerWay(refusal: string, way: string, path: string) {
  const { confirm } = await showModal({ title: '提示', content: refusal, confirmText: way })
  if (confirm) navigateTo(path)
}
