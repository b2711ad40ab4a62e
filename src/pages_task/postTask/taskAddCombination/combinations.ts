import { addressOf, fileKind } from '@/common/util/fileAddress'
import type { UploadedFile } from '@/components/uploader'
import { materialLimits, viewKinds, type NewCombination } from '@contract/materials'

/** A work that is being put together: a text with pictures, or with one video and its cover. */
export interface Draft {
  content: string
  /** Comma-joined pictures, or the video's cover. */
  src: string
  videoSrc: string
}
export type Media = Pick<Draft, 'src' | 'videoSrc'>

declare module '@contract/pageParameters' {
  interface PageParameters {
    editAssemblyMedium: { item: Media; place: number }
  }
}

declare module '@/platform/storage' {
  interface StoredValues {
    /** What was changed about the media of one draft: which one that is, and what it had before. */
    editingData: Media & { place: number; before: string }
  }
}

const most = materialLimits.combinations
export const tooMany = {
  combinations: '最多只能创建七个组合!',
  pictures: `每组图片最多上传${materialLimits.pictures}张!`,
}
export const emptyDraft = (): Draft => ({ content: '', src: '', videoSrc: '' })
export const labels = ['一', '二', '三', '四', '五', '六', '七'].map((number) => `组合${number}`)

export const picturesOf = ({ src, videoSrc }: Media) => (videoSrc ? [] : src.split(',').filter(Boolean))

type Files = readonly Pick<UploadedFile, 'fileSrc' | 'thumbUrl'>[]

/** Pictures join those of the draft they were picked for; what it can't hold stays out. */
function withPictures(drafts: Draft[], place: number, files: Files) {
  const pictures = files.map(({ fileSrc }) => addressOf.picture(fileSrc))
  return drafts.map((draft, at) =>
    at === place
      ? { ...draft, src: [...picturesOf(draft), ...pictures].slice(0, materialLimits.pictures).join(), videoSrc: '' }
      : draft,
  )
}

/** One video goes where it was picked for. Several fill the drafts that are still without media, and new ones. */
function withVideos(drafts: Draft[], place: number, videos: Files) {
  const [first] = videos
  const filled = (draft: Draft, { fileSrc, thumbUrl }: Files[number]) => ({
    ...draft,
    src: thumbUrl,
    videoSrc: fileSrc,
  })
  if (videos.length === 1) return drafts.map((draft, at) => (at === place ? filled(draft, first!) : draft))
  const free = drafts.filter(({ src }) => !src).length
  const more = Math.max(0, Math.min(videos.length - free, most - drafts.length))
  const waiting = [...videos]
  return [...drafts, ...Array.from({ length: more }, emptyDraft)].map((draft) => {
    const next = draft.src ? undefined : waiting.shift()
    return next ? filled(draft, next) : draft
  })
}

/** Each file is judged by itself, whatever picker it came from. */
export function withFiles(drafts: Draft[], place: number, files: Files) {
  const videos = files.filter(({ fileSrc }) => fileKind(fileSrc) === 'video')
  const pictures = files.filter(({ fileSrc }) => fileKind(fileSrc) === 'picture')
  const pictured = pictures.length ? withPictures(drafts, place, pictures) : drafts
  return videos.length ? withVideos(pictured, place, videos) : pictured
}

/** Why some of these files are in none of the drafts. */
export function whyLeftOut(drafts: Draft[], files: Files) {
  const held = drafts.flatMap((draft) => [draft.videoSrc, ...picturesOf(draft)])
  const left = files.find(({ fileSrc }) => ![fileSrc, addressOf.picture(fileSrc)].some((one) => held.includes(one)))
  return left && (fileKind(left.fileSrc) === 'video' ? tooMany.combinations : tooMany.pictures)
}

export const isUnfinished = ({ content, src }: Draft) => !content.trim() || !src

export const toSend = (drafts: Draft[]): NewCombination[] =>
  drafts.map(({ content, src, videoSrc }) => ({
    copywriting_content: content,
    type: videoSrc ? viewKinds.video : viewKinds.pictures,
    view_content: videoSrc || src,
  }))
