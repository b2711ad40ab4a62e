import { downloadFile, saveToAlbum } from '@/platform/localFiles'
import { $message } from '@/services'
import { noteKinds, type GoodsNote } from '@contract/goods/library'

/** How the saving of one file ended: it couldn't be fetched, or the album didn't take it. */
export type Saved = 'saved' | 'unreachable' | 'refused'

export async function saveOne(address: string): Promise<Saved> {
  const answer = await downloadFile(address).catch(() => undefined)
  if (answer?.statusCode !== 200) return 'unreachable'
  return saveToAlbum(answer.file.path).then(
    () => 'saved',
    () => 'refused',
  )
}

/** What of a note goes to the album: its one video, or every picture. */
export const mediaOf = ({ upload_type, content }: GoodsNote) =>
  (content?.view_content ?? []).slice(0, upload_type === noteKinds.video ? 1 : undefined)

/** Says once, at the end, what has become of all of them. */
export function summaryOf(outcomes: readonly Saved[], isVideo: boolean): { text: string; ok: boolean } {
  const saved = outcomes.filter((outcome) => outcome === 'saved').length
  const lost = outcomes.length - saved
  if (saved) return { ok: !lost, text: isVideo ? '视频已保存' : `已保存${saved}张图片${lost ? `，${lost}张失败` : ''}` }
  return { ok: false, text: outcomes.includes('refused') ? '保存失败，请授权相册权限' : '下载失败' }
}

export async function downloadMaterial(note: GoodsNote) {
  const media = mediaOf(note)
  if (!media.length) return $message.error('暂无可下载素材')
  $message.loading('保存中...')
  const outcomes = await Promise.all(media.map(saveOne)).finally($message.loaded)
  const { text, ok } = summaryOf(outcomes, note.upload_type === noteKinds.video)
  return ok ? $message.success(text) : $message.error(text)
}
