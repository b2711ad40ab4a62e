import { openSheet, showToast } from '@/platform/overlay'
import { $message } from '@/services'
import type { Poster } from './draw'

/**
 * Draws a poster and shows it to be saved or shared:
 *
 *     openPoster({
 *       width: 750,
 *       height: 1250,
 *       parts: [
 *         { picture: goods.image, x: 0, y: 0, width: 750, height: 750 },
 *         { text: goods.name, x: 20, y: 790, size: 45 },
 *         { code: link, x: 520, y: 1010, width: 180, height: 180 },
 *       ],
 *     })
 */
export async function openPoster(wanted: Poster) {
  $message.loading('海报生成中...')
  const poster = await import('./draw')
    .then(({ drawPoster }) => drawPoster(wanted))
    .catch(() => undefined)
    .finally($message.loaded)
  if (poster) return openSheet<void>(() => import('./PosterSheet.vue'), { poster })
  showToast({ title: '海报生成失败，请检查网络后重试', duration: 2000 })
}
