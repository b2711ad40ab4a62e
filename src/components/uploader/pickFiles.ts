import { fileKind, fileSuffix, isDesign } from '@/common/util/fileAddress'
import { problemWithVideo } from '@/common/util/uploadFile'
import { chooseFile, chooseImage, chooseVideo, type LocalFile } from '@/platform/localFiles'
import { openSheet, showActionSheet, showToast } from '@/platform/overlay'
import { PhoneError } from '@/platform/phoneError'
import { problemWithPhoto } from '@/platform/pictures'
import { scanCode } from '@/platform/scan'

export type PickKind = 'picture' | 'video' | 'any'

export interface CropFrame {
  width: number
  height: number
}

/** The picture must hold a QR code whose text begins with one of these. */
export interface CodeCheck {
  prefixes: readonly string[]
  refused(): void
}

export interface Wish {
  kind: PickKind
  /** The most files to pick. */
  room: number
  crop?: CropFrame
  code?: CodeCheck
  /** Design files are as welcome as pictures. */
  designs?: boolean
  /** Videos that not every phone can play stay out. */
  mp4Only?: boolean
  /** Hears why some of what was picked stays out. */
  leftOut?: (text: string) => void
}

const choosers = [
  ({ room, leftOut }: Wish) => chooseImage({ count: room, leftOut }),
  ({ room, leftOut }: Wish) => chooseVideo({ count: room, leftOut }),
  async () => [{ ...(await chooseFile()), original: true }],
]

async function choose(wish: Wish) {
  const { kind, room, crop, designs, leftOut } = wish
  if (kind === 'picture')
    return chooseImage({ count: crop ? 1 : room, besides: designs ? '.psd,.ai,.cdr' : '', leftOut })
  if (kind === 'video') return chooseVideo({ count: room, source: 'album', leftOut })
  const chosen = await showActionSheet({ items: ['图片', '视频', '原图或其他文件'] })
  return (await choosers[chosen]?.(wish)) ?? []
}

type Picked = Pick<LocalFile, 'name' | 'type' | 'size'>

const isA = (kind: 'image' | 'video', { name, type }: Picked) =>
  type.startsWith(`${kind}/`) || fileKind(name) === (kind === 'image' ? 'picture' : kind)

type Kinds = Pick<Wish, 'kind' | 'designs' | 'mp4Only'>
const needsPicture = ({ name }: Picked, { kind, designs }: Kinds) => kind === 'picture' && !(designs && isDesign(name))

/** Why a file can't go up, in words for the user. Pickers only suggest a kind. */
export function problemWith(file: Picked, wish: Kinds) {
  const { kind, mp4Only } = wish
  if (!file.size) return '文件是空的，请换一个文件'
  if (needsPicture(file, wish) && !isA('image', file)) return '请选择图片'
  if (kind === 'video' && !isA('video', file)) return '请选择视频'
  if (!isA('video', file)) return ''
  return problemWithVideo(file) || (mp4Only && fileSuffix(file.name) !== 'mp4' ? '上传的视频仅支持MP4格式' : '')
}

async function checked(files: LocalFile[], wish: Wish) {
  const problems: string[] = []
  for (const file of files)
    problems.push(problemWith(file, wish) || (await problemWithPhoto(file, needsPicture(file, wish))))
  const problem = problems.find(Boolean)
  const sound = files.filter((_, index) => !problems[index])
  if (problem && sound.length && wish.leftOut) wish.leftOut(problem)
  else if (problem) showToast({ title: problem, duration: 2500 })
  return sound
}

/** A text that merely contains an accepted address could lead anywhere. */
export async function holdsCode({ path }: LocalFile, prefixes: readonly string[]) {
  const text = await scanCode({ fromPicture: path }).catch(() => '')
  return prefixes.some((prefix) => text.startsWith(prefix))
}

/** What the user picks, ready to go up; nothing when they change their mind or the files don't suit. */
export async function pickFiles(wish: Wish): Promise<LocalFile[]> {
  const { crop, code } = wish
  try {
    let files = await checked(await choose(wish), wish)
    if (crop && files[0]) {
      const { path, name } = files[0]
      const cropped = await openSheet<LocalFile>(() => import('./CropPicture.vue'), {
        path,
        name,
        ...crop,
        whole: !!code,
      })
      files = cropped ? [cropped] : []
    }
    if (code && files[0] && !(await holdsCode(files[0], code.prefixes))) {
      code.refused()
      return []
    }
    return files
  } catch (error) {
    if (error instanceof PhoneError) return []
    throw error
  }
}
