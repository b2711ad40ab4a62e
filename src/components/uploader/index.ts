import type { PendingFiles } from '@/common/use/useFiles'
import type { UploadAttribution } from '@/common/util/uploadFile'
import type { Differences } from './differences'
import RecordUploader from './RecordUploader.vue'
import type { UploadedFile } from './uploadedFile'

/** The same component with its differences filled in, so that pages write no more than its name. */
const uploader = (differences: Differences) =>
  ({
    ...RecordUploader,
    props: { ...RecordUploader.props, differences: { type: Object, default: () => differences } },
  }) as unknown as typeof RecordUploader

export const WupUpload = uploader({ kind: 'any', event: 'change' })
export const WupUploadTwo = uploader({ kind: 'picture', designs: true, event: 'onGetImageList' })
export const WupUploadThree = uploader({ kind: 'video', mp4Only: true, event: 'onGetVideoList' })
export const wupUploadCeshi = uploader({ kind: 'any', asksAlways: true })
export const WupUploadFour = uploader({ kind: 'any', keepsFiles: true })
export const WupUploadPicture = uploader({ kind: 'picture', area: '上传图片', event: 'pictureUpload' })
export const WupUploadVideo = uploader({ kind: 'video', mp4Only: true, area: '上传视频', event: 'videoUpload' })

export { default as fileUpload } from './FileUpload.vue'
export type { UploadedFile } from './uploadedFile'

/** What a page reaches through its reference to one of them. */
export interface RecordUploads {
  /** Says which record the files belong to, and how many it may have. */
  reset(attribution: UploadAttribution): Promise<void>
  show(): void
  hide(): void
  readonly fileList: UploadedFile[]
  readonly number: number
  /** Whether the record's own files are there yet. */
  readonly reading: 'idle' | 'loading' | 'failed'
  /** What is still on its way, and what has failed. */
  readonly pending: PendingFiles
  forceRefresh: boolean
}
