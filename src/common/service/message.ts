import { hideLoading, isLoading, showLoading, showModal, showToast } from '@/platform/overlay'

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))
const longestLoading = 10_000

let closing: ReturnType<typeof setTimeout> | undefined

/** Short notices, the confirmation dialog and the app's one loading indicator. */
export const $message = {
  success(text: string, duration = 1000) {
    setTimeout(() => showToast({ title: text, duration, mask: true }), 300)
    return duration > 0 ? wait(duration) : undefined
  },

  /** Resolves with what `onConfirm` gives, rejects with what `onCancel` gives. */
  async confirm<Done, Left>(
    content: string,
    onConfirm: () => Done = () => undefined as Done,
    onCancel: () => Left = () => undefined as Left,
    _options?: unknown,
    title = '提示',
  ): Promise<Awaited<Done>> {
    const { confirm } = await showModal({ title, content })
    return confirm ? await onConfirm() : await Promise.reject(onCancel())
  },

  toast(text: string, seconds?: number, callback?: () => void, icon: 'none' | 'success' = 'none') {
    setTimeout(() => showToast({ title: text, duration: (seconds || 1) * 1000, mask: true, icon }), 300)
    if (callback) setTimeout(callback, 500)
  },

  alert: (text: string) => showToast({ title: text, duration: 1500, mask: true }),

  error(text: string, duration = 2000, callback?: () => void) {
    showToast({ title: text, duration, mask: true })
    if (callback) setTimeout(callback, 500)
  },

  warning: (text: string) => $message.error(text),

  /** For buttons that lead nowhere yet. */
  comingSoon: (duration?: number) => $message.error('该功能还在开发中，敬请期待。', duration),

  loading(title = '加载中') {
    // One that has ended with its page is no reason to leave the next page without.
    if (closing && isLoading()) return
    clearTimeout(closing)
    showLoading({ title, mask: true })
    closing = setTimeout($message.loaded, longestLoading)
  },

  loaded() {
    if (!closing) return
    clearTimeout(closing)
    closing = undefined
    hideLoading()
  },
}
