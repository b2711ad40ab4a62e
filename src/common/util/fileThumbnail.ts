import { $config } from '../config'
import { addressOf, fileKind, isStream, type FileKind } from './fileAddress'

const icons: Partial<Record<FileKind, string>> = {
  sound: 'mp3',
  sheet: 'EXCEL',
  document: 'WORD',
  slides: 'PPT',
  pdf: 'PDF',
  archive: 'RAR',
}

const iconAt = (name: string) => `${$config.fileUrl}/config/defaultIcon/${name}.jpeg`

/** The picture that names a file's kind. */
export const fileIcon = (address: string) => iconAt(icons[fileKind(address)] ?? 'DEFAULT')

/** What stands for a picture or a video that can't be loaded, and for a video that a page doesn't play. */
export const videoIcon = iconAt('MP4')
export const movIcon = iconAt('MOV')

export const hasStill = (address: string) => fileKind(address) === 'video' && !isStream(address)

/** What the app's own storage holds of users: not the app's pictures, which pages take from there too. */
const uploaded = /(^|\/)files\/upFiles\/(?!(upload\/attachment\/)?static\/)/

/** The same picture for a tile or a face, with a fraction of the bytes. Whoever taps gets the whole one. */
export const smallPicture = (address: string) =>
  uploaded.test(address) && fileKind(address) === 'picture' && !address.includes('?')
    ? addressOf.thumbnail(address)
    : address

/** What a file looks like in a small frame. */
export function fileThumbnail(address: string) {
  if (fileKind(address) === 'picture') return address
  return hasStill(address) ? addressOf.frame(address) : fileIcon(address)
}
