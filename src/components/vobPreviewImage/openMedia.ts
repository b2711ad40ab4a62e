import { shallowRef } from 'vue'
import { fileSuffix } from '@/common/util/fileAddress'
import { fileThumbnail } from '@/common/util/fileThumbnail'
import { emit } from '@/platform/events'
import { openSheet } from '@/platform/overlay'

declare module '@/platform/events' {
  interface AppEvents {
    /** Whether the media viewer is open, from those who want it known. */
    tyshows: boolean
  }
}

/** One file of the viewer. Records of the servers' file tables serve as they are. */
export interface PreviewFile {
  fileSrc: string
  /** With its point: ".mp4". */
  fileSuffix?: string
  /** Shown for a file that is neither picture, video nor sound. */
  thumbUrl?: string
  fileName?: string
  /** Where the words lie that are shown over a video. */
  subtitles?: string
}

export interface MediaOptions {
  /** Of the black behind the files. */
  opacity?: number
  saveBtn?: boolean
  rotateBtn?: boolean
  /** After the last file comes the first. */
  circular?: boolean
  isCheck?: boolean
  /** Told the angle, 0 to 270, and the place of the file that was turned. */
  onRotated?: (angle: number, index: number) => void
}

export const previewFile = (address: string): PreviewFile => ({
  fileSrc: address,
  fileSuffix: `.${fileSuffix(address)}`,
  thumbUrl: fileThumbnail(address),
  fileName: '',
})

/** There is one viewer. Whoever empties this closes it. */
export const viewerOpen = shallowRef(false)

function announce(open: boolean, isCheck: boolean) {
  viewerOpen.value = open
  emit('noScroll', !open)
  if (isCheck) emit('tyshows', open)
}

/** Shows files full screen, above all pages, from the one at `index` on. Resolves when the user has closed it. */
export async function openMedia(files: readonly (string | PreviewFile)[], index = 0, options: MediaOptions = {}) {
  if (viewerOpen.value) return
  const { isCheck = true, ...looks } = options
  announce(true, isCheck)
  const fileList = files.map((file) => (typeof file === 'string' ? previewFile(file) : file))
  await openSheet(() => import('./MediaViewer.vue'), { fileList, start: index, ...looks })
  announce(false, isCheck)
}
