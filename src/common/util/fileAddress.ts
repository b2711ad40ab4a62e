const pictures = ['jpg', 'png', 'bmp', 'jpeg', 'gif', 'tif', 'tiff', 'raw', 'webp', 'apng', 'avif', 'jfif']

const kinds = {
  picture: pictures,
  video: ['mp4', 'mov', 'm3u8'],
  sound: ['mp3', 'm4a', 'wav', 'aac'],
  sheet: ['xlsx', 'xls'],
  document: ['docx', 'doc'],
  text: ['txt'],
  slides: ['pptx', 'ppt'],
  pdf: ['pdf'],
  archive: ['zip', 'rar', 'rar4', 'tar', '7z'],
}

export type FileKind = keyof typeof kinds | 'other'

const kindBySuffix = new Map(
  Object.entries(kinds).flatMap(([kind, suffixes]) => suffixes.map((suffix) => [suffix, kind as FileKind] as const)),
)

/** Design files are no pictures to a phone, in their picture form either. */
const designs = ['psd', 'ai', 'cdr']
const suffixOf = (name: string) => /\.(\w+)(-\w+)?$/.exec(name)?.[1]?.toLowerCase() ?? ''

/** "mp4" for "https://…/A.MP4?v=2": without the point, in lower case, whatever form of the file is asked for. */
export function fileSuffix(address: string) {
  const name = address.replace(/[?#].*/, '')
  const own = suffixOf(plain(name))
  return designs.includes(own) ? own : suffixOf(name)
}
export const isDesign = (address: string) => designs.includes(fileSuffix(address))

/** By the end of an address or file name; a suffix with its point does as well. */
export const fileKind = (address: string): FileKind => kindBySuffix.get(fileSuffix(address)) ?? 'other'

/** A stream plays like a video, but it has no still, and no album takes it. */
export const isStream = (address: string) => fileSuffix(address) === 'm3u8'

/** What is stored and sent in its picture form. */
const drawable = new Set([...pictures, ...designs])
export const hasPictureForm = (address: string) => drawable.has(fileSuffix(address))

/** Asks the file storage to process a file, by an instruction such as "imageMogr2/thumbnail/!75p". */
export const appendImageProcessing = (address: string, instruction: string) =>
  `${address}${address.includes('?') ? '/' : '?'}${instruction}`

const plain = (address: string) => address.replace(/-(original(\.jpg)*|thumbnail)(?=\?|$)/, '')

/** The forms in which the file storage hands out an uploaded file. */
export const addressOf = {
  /** The file as it was uploaded, from any picture form of it. */
  plain,
  /** "….png-original.jpg", the form in which pictures are stored in records and shown. */
  picture: (address: string) => `${plain(address)}-original.jpg`,
  /** "….png-original", the form in the steps of a submitted work. */
  original: (address: string) => `${plain(address)}-original`,
  /** "….png-thumbnail", a small copy for tiles and faces. */
  thumbnail: (address: string) => `${plain(address)}-thumbnail`,
  /** A still of a video, so many seconds after its start. */
  frame: (address: string, second: 0 | 1 = 1) => appendImageProcessing(address, `vframe/jpg/offset/${second}`),
  /** The cover that the server draws for videos sent to it directly: "abc.mp4" has "abccompress.jpg". */
  cover: (address: string) => address.replace(/\.\w+(\?.*)?$/, 'compress.jpg'),
}
