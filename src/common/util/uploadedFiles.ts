import type { LocalFile } from '@/platform/localFiles'

/** Each upload gets a place of its own, also of a file that went up before. By place, without the host. */
const uploaded = new Map<string, string>()
export const noteUpload = (place: string, { name, size }: LocalFile) => void uploaded.set(place, `${name} ${size}`)

/** The text with files in it instead of their places: two that mean the same files are equal. */
export const withFilesNamed = (text: string) =>
  [...uploaded].reduce((named, [place, file]) => named.replaceAll(place, file), text)
