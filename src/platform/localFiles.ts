import { facility } from './facility'
import * as browser from './localFilesInBrowser'

/** A file on the phone: picked, taken with the camera, or downloaded. */
export interface LocalFile {
  /** What pictures and players can be given as their address. It lasts until the app is closed. */
  path: string
  name: string
  size: number
  type: string
  file: File
  /** Where it was downloaded from. */
  source?: string
  /** A photo goes up in its own size. */
  original?: boolean
  /** Makes what goes up in place of the file; nothing where this phone can't. Several at once could take all its memory. */
  make?: (tell: (part: number) => void) => Promise<File | undefined>
}

export type PickSource = 'album' | 'camera'

export interface ImageInfo {
  path: string
  width: number
  height: number
}

export interface Upload {
  url: string
  file: LocalFile
  /** The form field that carries the file. */
  name?: string
  formData?: Record<string, string>
  headers?: Record<string, string>
  /** The part that has gone up, from 0 to 1. */
  onProgress?: (part: number) => void
}

export interface UploadTask {
  /** Settles with whatever the server answered; it fails only when there was no answer. */
  done: Promise<{ statusCode: number; data: string }>
  abort(): void
}

export interface PickOptions {
  count?: number
  /** Without one the phone offers both. */
  source?: PickSource
  /** What is taken beside pictures, such as ".psd,.ai". */
  besides?: string
  /** Browsers let people pick more. What is left out is told at once, or here, where it may wait for a better moment. */
  leftOut?: (text: string) => void
}

/** A pick that the user leaves rejects with `cancelled`. */
export interface LocalFiles {
  /** Nine of them, unless a count is given. */
  chooseImage(options?: PickOptions): Promise<LocalFile[]>
  /** One, unless a count is given. */
  chooseVideo(options?: PickOptions): Promise<LocalFile[]>
  chooseFile(options?: { accept?: string }): Promise<LocalFile>
  imageInfo(path: string): Promise<ImageInfo>
  /** Where the phone lets the app save nothing, tells the user how they can; true once it has. */
  saveByHand(paths: string[]): Promise<boolean>
  /** All at once. False: the user was offered to, and nobody knows what they chose. */
  saveToAlbum(paths: string[]): Promise<boolean>
  openDocument(path: string): Promise<void>
  /** Keeps a downloaded file or a picture from the web on the phone, and answers with the path it has there. */
  keepFile(path: string): Promise<string>
  /** Puts a downloaded file where its user finds it again, and answers with the place as they know it. */
  saveToFolder(path: string, folder: string): Promise<string>
  fileExists(path: string): Promise<boolean>
  /** How many bytes the kept files take up. */
  keptSize(): Promise<number>
  removeKept(): Promise<void>
  uploadFile(upload: Upload): UploadTask
  downloadFile(url: string, onProgress?: (part: number) => void): Promise<{ statusCode: number; file: LocalFile }>
}

export const {
  chooseImage,
  chooseVideo,
  chooseFile,
  imageInfo,
  saveByHand,
  saveToAlbum,
  openDocument,
  keepFile,
  saveToFolder,
  fileExists,
  keptSize,
  removeKept,
  uploadFile,
  downloadFile,
  provide: provideLocalFiles,
} = facility<LocalFiles>(browser)
export { toLocalFile } from './localFilesInBrowser'
