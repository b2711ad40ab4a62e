import { dropsDownloads, readAgent } from './agent'
import { atTap } from './atTap'
import type { ImageInfo, LocalFile, LocalFiles, PickOptions, Upload, UploadTask } from './localFiles'
import { openSheet, showToast } from './overlay'
import { cancelled, PhoneError } from './phoneError'

/** Files by their path, so that one can be asked for its name again. */
const files = new Map<string, LocalFile>()

/** Makes a file of the phone from what a cropper or a canvas has drawn. */
export function toLocalFile(content: Blob, name = 'file', source?: string): LocalFile {
  const file = content instanceof File ? content : new File([content], name, { type: content.type })
  const path = URL.createObjectURL(file)
  const local = { path, name: file.name, size: file.size, type: file.type, file, source }
  files.set(path, local)
  return local
}

/** How long a phone may prepare each video that was picked before it hands them over. */
const longestPreparing = 10_000

/**
 * Before iOS 16.4, iPhones don't tell of a cancelled pick. Who touches the page again has left the picker; only a video
 * can still be on its way.
 */
function onReturn(accept: string, count: number, cancel: () => void) {
  const { platform, system } = readAgent(navigator.userAgent)
  if (platform !== 'ios' || parseFloat(system) >= 16.4) return
  const returned = () => (accept.startsWith('image/*') ? cancel() : void setTimeout(cancel, count * longestPreparing))
  document.addEventListener('pointerdown', returned, { capture: true, once: true })
}

function pick(accept: string, { count = 1, source }: Omit<PickOptions, 'leftOut'> = {}) {
  return new Promise<LocalFile[]>((resolve, reject) => {
    const input = Object.assign(document.createElement('input'), {
      type: 'file',
      accept,
      multiple: count > 1,
      hidden: true,
    })
    if (source === 'camera') input.capture = 'environment'
    input.onchange = () => {
      if (!input.files?.length) return cancel()
      input.remove()
      resolve(Array.from(input.files, (file) => toLocalFile(file)))
    }
    const cancel = () => {
      input.remove()
      reject(cancelled())
    }
    input.oncancel = cancel
    // Some browsers forget a picker that stands in no page.
    document.body.append(input)
    input.click()
    onReturn(accept, count, cancel)
  })
}

const tellLeftOut = (title: string) => showToast({ title, duration: 2000 })

/** `what` begins with the word that counts such things. */
async function pickSome(accept: string, what: string, { count = 1, source, leftOut = tellLeftOut }: PickOptions) {
  const picked = await pick(accept, { count, source })
  if (picked.length > count) leftOut(`最多选择${count}${what}，已保留前${count}${what[0]}`)
  return picked.slice(0, count)
}

export const chooseImage: LocalFiles['chooseImage'] = ({ besides, ...options } = {}) =>
  pickSome(besides ? `image/*,${besides}` : 'image/*', '张图片', { count: 9, ...options })

/** iPhones hand over their videos as .MOV, which many phones and servers don't take. */
const asMp4 = (video: LocalFile): LocalFile =>
  /\.mov$/i.test(video.name)
    ? {
        ...video,
        name: video.name.replace(/\w+$/, 'mp4'),
        type: 'video/mp4',
        make: (tell) => import('./videos').then((videos) => videos.asMp4(video.file, tell)).catch(() => undefined),
      }
    : video

export const chooseVideo: LocalFiles['chooseVideo'] = async (options = {}) =>
  (await pickSome('video/*', '个视频', options)).map(asMp4)

export const chooseFile = async ({ accept = '' } = {}) => (await pick(accept))[0]!

export function imageInfo(path: string) {
  return new Promise<ImageInfo>((resolve, reject) => {
    const image = new Image()
    image.onload = () => resolve({ path, width: image.naturalWidth, height: image.naturalHeight })
    image.onerror = () => reject(new PhoneError('图片读取失败'))
    image.src = path
  })
}

interface Transfer {
  method: 'GET' | 'POST'
  url: string
  headers?: Record<string, string>
  body?: FormData
  answer?: XMLHttpRequestResponseType
  onProgress?: (part: number) => void
}

/** The one kind of request that tells how far an upload is. */
function transfer({ method, url, headers = {}, body, answer = '', onProgress }: Transfer) {
  const request = new XMLHttpRequest()
  const done = new Promise<XMLHttpRequest>((resolve, reject) => {
    request.onload = () => resolve(request)
    request.onerror = () => reject(new PhoneError('网络异常，请重试'))
    request.onabort = () => reject(cancelled())
  })
  const moving = body ? request.upload : request
  if (onProgress) {
    moving.onprogress = ({ lengthComputable, loaded, total }) => lengthComputable && onProgress(loaded / total)
  }
  request.open(method, url)
  request.responseType = answer
  for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
  request.send(body)
  return { done, abort: () => request.abort() }
}

export function uploadFile({ url, file, name = 'file', formData = {}, headers, onProgress }: Upload): UploadTask {
  const body = new FormData()
  for (const [field, value] of Object.entries(formData)) body.append(field, value)
  body.append(name, file.file, file.name)
  const { done, abort } = transfer({ method: 'POST', url, headers, body, onProgress })
  return { done: done.then(({ status, responseText }) => ({ statusCode: status, data: responseText })), abort }
}

function nameOf(address: string) {
  const name = new URL(address, location.href).pathname.split('/').pop() || 'file'
  try {
    return decodeURIComponent(name)
  } catch {
    return name
  }
}

export const downloadFile: LocalFiles['downloadFile'] = async (url, onProgress) => {
  const answer = await transfer({ method: 'GET', url, answer: 'blob', onProgress }).done
  const [, ownName] = /filename\*=UTF-8''([^;]+)/.exec(answer.getResponseHeader('Content-Disposition') ?? '') ?? []
  return { statusCode: answer.status, file: toLocalFile(answer.response as Blob, nameOf(ownName ?? url), url) }
}

async function fetched(path: string) {
  const { statusCode, file } = files.has(path) ? { statusCode: 200, file: files.get(path)! } : await downloadFile(path)
  if (statusCode !== 200) throw new PhoneError('下载失败')
  return file
}

/** What a browser saves lies among its downloads, from where the user opens it. It is never run as a page of the app. */
const download = ({ path, name }: LocalFile) =>
  Object.assign(document.createElement('a'), { href: path, download: name }).click()
const save = async (path: string) => download(await fetched(path))

const dataUrl = (file: File) =>
  new Promise<string>((resolve, reject) => {
    const reader = Object.assign(new FileReader(), { onload: () => resolve(reader.result as string), onerror: reject })
    reader.readAsDataURL(file)
  })

/** Other apps can't follow the address of a file that was made here. */
async function forOthers({ name, type, file, source }: LocalFile) {
  const isPicture = type.startsWith('image/')
  const made = isPicture ? await dataUrl(file) : location.href
  return { name, isPicture, address: source ? new URL(source, location.href).href : made }
}

const showHowToSave = async (saved: LocalFile[]) =>
  openSheet(() => import('./overlays/SaveByHand.vue'), { files: await Promise.all(saved.map(forOthers)) })

export async function saveByHand(paths: string[]) {
  if (!dropsDownloads(navigator.userAgent)) return false
  await showHowToSave(await Promise.all(paths.map(fetched)))
  return true
}

/** Browsers give up a download when the next one begins too soon. */
const betweenDownloads = 400

/** Downloads of iPhones don't reach the album, but their share sheet does. */
export async function saveToAlbum(paths: string[]) {
  if (await saveByHand(paths)) return false
  const saved = await Promise.all(paths.map(fetched))
  const content = { files: saved.map(({ file }) => file) }
  if (readAgent(navigator.userAgent).platform === 'ios' && navigator.canShare?.(content)) {
    const question = { content: '文件已准备好，点击“保存”后选择“存储图像”或“存储视频”。', confirmText: '保存' }
    await atTap(() => navigator.share(content), question).catch((refusal: PhoneError) => {
      if (!refusal.cancelled) return showHowToSave(saved)
    })
    return false
  }
  for (const [at, file] of saved.entries()) {
    if (at) await new Promise((resolve) => setTimeout(resolve, betweenDownloads))
    download(file)
  }
  return true
}

const inDownloads = new Set<string>()
export const openDocument = async (path: string) => (inDownloads.has(path) ? undefined : save(path))

/** A browser has one folder for everything. */
export async function saveToFolder(path: string) {
  await save(path)
  inDownloads.add(path)
  return `下载/${files.get(path)?.name ?? nameOf(path)}`
}

/** A browser keeps what it has loaded by itself, under the address it came from. */
export const keepFile = async (path: string) => path
export const fileExists = async (path: string) => !path.startsWith('blob:') || files.has(path)
export { openedSize as keptSize, removeOpened as removeKept } from './appFiles'
