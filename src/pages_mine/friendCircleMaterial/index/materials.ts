/*
 * Brings the material data into the shapes used for display and saving: options with text values,
 * media with a flag for video, and a sentence on how the saving went. Codes and sort values may
 * come as numbers or as text.
 */
import type { MaterialOption, MomentsMaterial } from '@contract/goods/library'

export interface Option {
  value: string
  name: string
}

/** Entries without a value are dropped; the others stand in their order. */
export const cleanOptions = (options?: MaterialOption[] | null): Option[] =>
  (options ?? [])
    .filter(({ value }) => value !== null && value !== undefined && value !== '')
    .map(({ value, name, sort }) => ({ value: `${value}`, name: name || `${value}`, sort: Number(sort) || 0 }))
    .sort((one, other) => one.sort - other.sort)
    .map(({ value, name }) => ({ value, name }))

/**
 * The query is cut off first, so "a.MP4?v=1" is tested as "a.MP4". An address without one of these
 * endings counts as a picture.
 */
const isVideo = (address: string) => /\.(mp4|mov|m4v|avi|wmv|flv|mkv|3gp|webm)$/i.test(address.split('?')[0]!)

export interface Medium {
  src: string
  isVideo: boolean
}

/** The pictures and videos of a material, whichever form they come in. */
export function mediaOf({
  media = [],
  media_list: listed,
}: Partial<Pick<MomentsMaterial, 'media' | 'media_list'>>): Medium[] {
  // An empty list falls back to the older form just as a missing one does.
  const all = listed?.length
    ? listed.map(({ src, type }, at) => ({ src: src || media[at] || '', isVideo: Number(type) === 2 }))
    : media.map((src) => ({ src, isVideo: isVideo(src) }))
  // Empty addresses go only after the pairing by place; dropping them earlier would shift the
  // places.
  return all.filter(({ src }) => !!src)
}

export const isProduct = ({ material_type }: Pick<MomentsMaterial, 'material_type'>) => `${material_type}` === '2'

/** What has become of the files of one saving, "已保存2张图片、1个失败". */
export function savedText(files: readonly { isVideo: boolean; saved: boolean }[]) {
  const count = (video: boolean) => files.filter(({ isVideo, saved }) => saved && isVideo === video).length
  const [pictures, videos] = [count(false), count(true)]
  // When nothing was saved, the number of failures is not told.
  if (!pictures && !videos) return '保存失败，请检查网络后重试'
  const parts: [number, string][] = [
    [pictures, '张图片'],
    [videos, '个视频'],
    [files.length - pictures - videos, '个失败'],
  ]
  // Counts of zero are left out: of three pictures with one failed, the parts are 2, 0 and 1, and
  // videos go unmentioned.
  return `已保存${parts.flatMap(([number, what]) => (number ? `${number}${what}` : [])).join('、')}`
}
