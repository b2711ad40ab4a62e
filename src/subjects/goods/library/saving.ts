import { saveToAlbum } from '@/platform/localFiles'
import { askForAlbum, fetchOriginal } from '@/common/util/saveFile'
import { $message } from '@/services'
import { noteKinds, type GoodsNote } from '@contract/goods/library'

/** How the saving of one file ended: its user may have saved it, it couldn't be fetched, or the album didn't take it. */
export type Saved = 'saved' | 'offered' | 'unreachable' | 'refused'

/** Puts all that have arrived into the album. */
export async function saveMedia(places: readonly (string | undefined)[]): Promise<Saved[]> {
  const arrived = places.filter((place) => place !== undefined)
  const outcome =
    arrived.length &&
    (await saveToAlbum(arrived).then(
      (isSaved) => (isSaved ? 'saved' : 'offered'),
      () => 'refused' as const,
    ))
  return places.map((place) => (place && outcome) || 'unreachable')
}

/** What of a note goes to the album: its one video, or every picture. */
export const mediaOf = ({ upload_type, content }: GoodsNote) =>
  (content?.view_content ?? []).slice(0, upload_type === noteKinds.video ? 1 : undefined)

/** Says once, at the end, what has become of all of them. */
export function summaryOf(outcomes: readonly Saved[], isVideo: boolean): { text: string; ok: boolean } {
  const saved = outcomes.filter((outcome) => outcome === 'saved').length
  const unreachable = outcomes.filter((outcome) => outcome === 'unreachable').length
  if (outcomes.includes('offered'))
    return { ok: !unreachable, text: unreachable ? `${unreachable}张图片下载失败，请稍后重试` : '' }
  const lost = outcomes.length - saved
  if (saved) return { ok: !lost, text: isVideo ? '视频已保存' : `已保存${saved}张图片${lost ? `，${lost}张失败` : ''}` }
  return { ok: false, text: '下载失败' }
}

/** Once everything is there, `done` is said in place of how much it was. */
export async function downloadMaterial(note: GoodsNote, done = '') {
  const media = mediaOf(note)
  if (!media.length) return $message.error('暂无可下载素材')
  $message.loading('保存中...')
  const outcomes = await saveMedia(await Promise.all(media.map(fetchOriginal)).finally($message.loaded))
  if (outcomes.includes('refused')) return askForAlbum()
  const { text, ok } = summaryOf(outcomes, note.upload_type === noteKinds.video)
  if (text) return ok ? $message.success(done || text) : $message.error(text)
}
