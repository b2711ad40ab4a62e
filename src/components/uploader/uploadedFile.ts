import { fileSuffix } from '@/common/util/fileAddress'
import { fileThumbnail } from '@/common/util/fileThumbnail'

/** A file that an uploader holds, under the names by which pages and forms read it. */
export interface UploadedFile {
  /** Its row in the file table, where it has one. */
  id?: string
  fileSrc: string
  /** A picture itself, the cover of a video, or the sign of another kind of file. */
  thumbUrl: string
  /** With its point: ".mp4". */
  fileSuffix: string
}

export const uploadedFile = (fileSrc: string, id?: string): UploadedFile => ({
  id,
  fileSrc,
  thumbUrl: fileThumbnail(fileSrc),
  fileSuffix: `.${fileSuffix(fileSrc)}`,
})

/** What records and forms keep of files: addresses joined by ",", or a list of addresses or of files. */
export function readFiles(value: unknown): UploadedFile[] {
  const entries: unknown[] = typeof value === 'string' ? value.split(',') : Array.isArray(value) ? value : []
  return entries
    .map((entry) => (typeof entry === 'object' && entry ? (entry as { fileSrc?: unknown }).fileSrc : entry))
    .filter((address): address is string => typeof address === 'string' && !!address.trim())
    .map((address) => uploadedFile(address.trim()))
}
