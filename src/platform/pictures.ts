import { imageInfo, type LocalFile } from './localFiles'
import type { PhotoWish } from './photoWorker'
import PhotoWorker from './photoWorker?worker&inline'

/**
 * Phones take photos far larger than any screen. The shorter side counts, so that a long screenshot,
 * narrow but many screens high, stays readable.
 */
const widest = 1875

/** A phone without memory for a photo ends the work on it without a word. */
const longestDrawing = 20_000

/** Nothing where this phone can't, and null for a photo that is small enough. */
function drawAside(wish: PhotoWish) {
  return new Promise<Blob | null | undefined>((resolve) => {
    const worker = new PhotoWorker()
    const end = (drawn?: Blob | null) => {
      clearTimeout(limit)
      worker.terminate()
      resolve(drawn)
    }
    const limit = setTimeout(end, longestDrawing)
    worker.onmessage = ({ data }: MessageEvent<Blob | null | undefined>) => end(data)
    worker.onerror = () => end()
    worker.postMessage(wish)
  })
}

/** One photo after another: each takes tens of megabytes while it is drawn. */
let line = Promise.resolve<unknown>(undefined)
function drawInTurn(wish: PhotoWish) {
  if (typeof OffscreenCanvas === 'undefined') return undefined
  const drawn = line.then(() => drawAside(wish))
  line = drawn
  return drawn
}

async function draw(photo: LocalFile, always: boolean) {
  const drawn = await drawInTurn({ photo: photo.file, shorterSide: widest, always })
  return drawn === undefined ? drawHere(photo, always) : drawn
}

async function drawHere(photo: LocalFile, always: boolean) {
  const image = Object.assign(new Image(), { src: photo.path })
  await image.decode()
  const { naturalWidth: width, naturalHeight: height } = image
  const scale = Math.min(1, widest / Math.min(width, height))
  if (scale === 1 && !always) return null
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(width * scale)
  canvas.height = Math.round(height * scale)
  // The browser draws a photo the right way up, whatever way the phone was held.
  canvas.getContext('2d')!.drawImage(image, 0, 0, canvas.width, canvas.height)
  const smaller = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.85))
  // Some phones count the memory of forgotten canvases for a long time.
  canvas.width = 0
  return smaller
}

const photos = /^image\/(jpeg|png|gif|webp|avif|bmp|hei[cf])$/

/**
 * In words for the user: a photo that this phone can't open would be a broken picture to others too. Where a picture is
 * `needed`, so would be anything else that the phone let them pick.
 */
export async function problemWithPhoto({ type, path }: LocalFile, needed: boolean) {
  // Some phones don't say of what kind a picture from elsewhere is.
  const isSound =
    photos.test(type) || (needed && !type)
      ? await imageInfo(path).then(
          () => true,
          () => false,
        )
      : !needed
  return isSound ? '' : '图片无法打开，请换一张JPG或PNG图片'
}

/**
 * The same photo with fewer bytes, where that is possible: on a slow line it goes up in a fraction of the time.
 * A kind that few phones can show becomes a common one in any case.
 */
export async function shrinkPhoto(photo: LocalFile): Promise<LocalFile> {
  const isRare = /^image\/hei[cf]$/.test(photo.type)
  if (!isRare && (photo.original || photo.type !== 'image/jpeg')) return photo
  const smaller = await draw(photo, isRare).catch(() => null)
  if (!smaller || (!isRare && smaller.size >= photo.size)) return photo
  const name = `${photo.name.replace(/\.[^.]*$/, '')}.jpg`
  const file = new File([smaller], name, { type: smaller.type })
  return { ...photo, name, size: file.size, type: file.type, file }
}

/** On the sharpest screens, a tile of three side by side. */
const tileSide = 330

/** An address of a small picture of the photo, to be given back once it isn't shown any more. */
export async function previewOf({ file, path }: LocalFile) {
  const drawn = await drawInTurn({ photo: file, shorterSide: tileSide, always: false })
  return drawn ? URL.createObjectURL(drawn) : path
}

/**
 * Whether an MP4 file has its index, without which nobody can play it. Phones write it last, so a file that was cut off on
 * its way to them lacks it.
 */
export async function isPlayable(video: Blob) {
  for (let at = 0; at + 16 <= video.size;) {
    const head = new DataView(await video.slice(at, at + 16).arrayBuffer())
    const size = head.getUint32(0) === 1 ? Number(head.getBigUint64(8)) : head.getUint32(0)
    if (size < 8) return false
    at += size
    const isIndex = head.getUint32(4) === 0x6d6f6f76
    if (isIndex) return at <= video.size
  }
  return false
}

const longestWait = 4000
const stillWidth = 480

/** A frame near the beginning, as a JPEG in base64; nothing where this phone can't play the video. */
export async function stillOf({ path }: LocalFile): Promise<string | undefined> {
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true, preload: 'auto' })
  const canvas = document.createElement('canvas')
  try {
    await new Promise((resolve, reject) => {
      video.onseeked = resolve
      video.onerror = reject
      setTimeout(reject, longestWait)
      video.onloadeddata = () => (video.currentTime = Math.min(1, video.duration / 2))
      video.src = path
      video.load()
    })
    canvas.width = Math.min(stillWidth, video.videoWidth)
    canvas.height = Math.round((canvas.width * video.videoHeight) / video.videoWidth)
    canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height)
    return canvas.toDataURL('image/jpeg', 0.7).split(',')[1]
  } catch {
    return undefined
  } finally {
    video.removeAttribute('src')
    video.load()
  }
}
