import type { PickKind } from './pickFiles'

/** How the uploaders for the files of a record differ. */
export interface Differences {
  kind: PickKind
  mp4Only?: boolean
  /** Takes design files beside pictures. */
  designs?: boolean
  /** "change" tells that the user has changed the list; the others bring the list, or the files of a pick. */
  event?: 'change' | 'onGetImageList' | 'onGetVideoList' | 'pictureUpload' | 'videoUpload'
  /** Draws nothing but an area with this text, and shows no files. */
  area?: string
  /** A later `reset` says where the next files go, and leaves those at hand in place. */
  keepsFiles?: boolean
  /** Shows the way to the camera's permission whatever the status of the work. */
  asksAlways?: boolean
}
