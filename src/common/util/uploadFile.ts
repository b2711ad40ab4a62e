import { watch } from 'vue'
import { chooseImage, chooseVideo, uploadFile, type LocalFile, type Upload } from '@/platform/localFiles'
import { hideLoading, showLoading, showModal } from '@/platform/overlay'
import { stack, topPage } from '@/platform/pageStack'
import { openAppSettings } from '@/platform/permissions'
import { PhoneError } from '@/platform/phoneError'
import { isPlayable, problemWithPhoto, shrinkPhoto, stillOf } from '@/platform/pictures'
import { storage } from '@/platform/storage'
import { $config } from '../config'
import { $http, isForAnother } from '../service/http'
import { $message } from '../service/message'
import { getStoredUserInfo } from '../service/session'
import { addressOf, fileKind, fileSuffix } from './fileAddress'
import { $tool } from './tool'
import { noteUpload } from './uploadedFiles'

/** Where files belong: a record's id, often with a suffix, and the table that lists the files of such records. */
export interface UploadAttribution {
  tableName: string
  attributionId: string
  firstPath?: string
  secondPath?: string
  /** The most files that may lie there. */
  number?: number
  readOnly?: boolean
}

/** Files of somebody or something that have no table of their own. */
export const filesOf = (attributionId: string): UploadAttribution => ({ tableName: 'file_rwfkb', attributionId })
/** The user's own, by what they are for. */
export const myFiles = (purpose: string) => filesOf(`${getStoredUserInfo().id}${purpose}`)

export interface UploadOptions {
  /** From 0 to 1. */
  onProgress?: (share: number) => void
  signal?: AbortSignal
  /** Photos otherwise go up in a size that fits screens. */
  original?: boolean
  /** The caller waits for a lost answer by itself, and takes a very late one. */
  patient?: boolean
}

/** When nothing has moved for so long, the answer is taken for lost. */
export const longestSilence = 100_000

const isTest = ['test', 'local'].includes(storage.get('environment') ?? '')
const uploadUrl = isTest ? $config.uploadUrlTest : $config.uploadUrl
export const fileHost = isTest ? $config.fileHostTest : $config.fileHost

const uploadFailed = '上传失败，请稍后重试'
const mb = 1024 * 1024
/** The storage takes no more. */
const largestFile = 200 * mb
export const problemWithVideo = ({ size }: Pick<LocalFile, 'size'>) =>
  size > 180 * mb ? '上传视频大于180M，请压缩后再上传！' : ''

/** A notice takes the place of the one before: this one says again what was wrong. */
export function failureText(count: number, reason: unknown) {
  const text = `${count}个文件/图片上传失败`
  return typeof reason === 'string' && reason !== uploadFailed ? `${text}\n${reason}` : text
}

async function transfer(upload: Upload, { onProgress, signal, patient }: UploadOptions) {
  signal?.throwIfAborted()
  let silence: ReturnType<typeof setTimeout> | undefined
  const listen = () => {
    clearTimeout(silence)
    if (!patient) silence = setTimeout(task.abort, longestSilence)
  }
  const task = uploadFile({
    ...upload,
    onProgress(share) {
      listen()
      onProgress?.(share)
    },
  })
  listen()
  signal?.addEventListener('abort', task.abort)
  return task.done.finally(() => clearTimeout(silence))
}

/** A file that was removed or changed since it was picked can't be read any more. */
const isReadable = ({ file }: LocalFile) =>
  file
    .slice(0, 1)
    .arrayBuffer()
    .then(
      () => true,
      () => false,
    )

/** Tells the user, unless it was the user who stopped it, and hands the text on. Only texts are meant for people. */
async function refuse(reason: unknown, picked: LocalFile, signal?: AbortSignal): Promise<never> {
  const known = (typeof reason === 'string' && reason) || uploadFailed
  const text = (await isReadable(picked)) ? known : '文件已被删除或改动，请重新选择'
  if (!signal?.aborted) $message.error(text)
  return Promise.reject(text)
}

async function askForTicket(file: LocalFile, { tableName, attributionId, firstPath, secondPath }: UploadAttribution) {
  const answer = await $http.post('/sys/file/uploadQiNiu', {
    attributionId,
    firstPath: firstPath || 'upload',
    secondPath: secondPath || 'attachment',
    tableName,
    fileName: file.name,
  })
  if (!answer.success) throw answer.message
  return { token: answer.token, key: answer.result.fileSrc }
}

/** What goes up in place of the picked file. Making it counts as half of the way. */
async function prepared(picked: LocalFile, wishes: UploadOptions) {
  const { file, options } = await made(picked, wishes)
  if (file.size > largestFile) throw '文件不能超过200M，请压缩后再上传'
  return { file, options }
}

async function made(picked: LocalFile, options: UploadOptions) {
  if (!picked.make) {
    if (fileSuffix(picked.name) === 'mp4' && !(await isPlayable(picked.file))) throw '视频无法打开，请换一个MP4视频'
    return { file: options.original ? picked : await shrinkPhoto(picked), options }
  }
  const tell = (share: number) => options.onProgress?.(share)
  const file = await picked.make((part) => tell(part / 2))
  if (!file) throw '视频处理失败，请换一个MP4视频'
  return {
    file: { ...picked, file, size: file.size },
    options: { ...options, onProgress: (share: number) => tell((1 + share) / 2) },
  }
}

/** Puts a file into the cloud storage and answers with its address; rejects with what the user has been told. */
export async function uploadToCloudStorage(picked: LocalFile, target: UploadAttribution, wishes: UploadOptions = {}) {
  try {
    const { file, options } = await prepared(picked, wishes)
    const { token, key } = await askForTicket(file, target)
    const formData: Record<string, string> = { token, key }
    const still = fileKind(file.name) === 'video' && (await stillOf(file))
    if (still) formData.still = still
    const { statusCode } = await transfer({ url: uploadUrl, file, formData }, options)
    if (statusCode !== 200) throw uploadFailed
    noteUpload(key, picked)
    return fileHost + key
  } catch (reason) {
    return refuse(reason, picked, wishes.signal)
  }
}

/** Hands a file to the customer service's own store, which belongs to no record; answers with its address. */
export async function uploadToService(picked: LocalFile, wishes: UploadOptions = {}) {
  const { file, options } = await prepared(picked, wishes).catch((reason) => refuse(reason, picked, wishes.signal))
  if (isForAnother()) return Promise.reject()
  const url = `${$config.apiUrl}/customer/service/uploadFiles`
  const { data } = await transfer({ url, file, headers: $tool.getSign() }, options)
  const { code, result } = JSON.parse(data) as { code: number | string; result: string }
  if (Number(code) !== 200 || !result) throw new Error(uploadFailed)
  return result
}

/* Picking and uploading in one go */

let underWay = 0

/** One indicator for everything on its way; it stays until the last file has ended. */
async function withIndicator<Result>(work: (tell: (share: number) => void) => Promise<Result>) {
  const tell = (share: number) => showLoading({ title: `上传中 ${Math.floor(share * 100)}%`, mask: true })
  underWay++
  tell(0)
  try {
    return await work(tell)
  } finally {
    if (!--underWay) hideLoading()
  }
}

/** Ends what a page has begun when the user leaves it, so that nothing covers the page they go to. */
function whilePageIsOpen() {
  const leaving = new AbortController()
  const page = topPage()
  const stop = watch(
    () => stack.some(({ id }) => id === page?.id),
    (open) => {
      if (!open) leaving.abort()
    },
    { flush: 'sync' },
  )
  return { signal: leaving.signal, stop }
}

/** Whatever the page says next would take its place. */
function untilRead(notice: string) {
  $message.error(notice)
  return new Promise((resolve) => setTimeout(resolve, 2000))
}

async function uploadAll(files: LocalFile[], target: UploadAttribution, told?: Promise<unknown>) {
  const { signal, stop } = whilePageIsOpen()
  const addresses: string[] = []
  let reason: unknown
  await withIndicator(async (tell) => {
    for (const [index, file] of files.entries()) {
      const onProgress = (share: number) => tell((index + share) / files.length)
      await uploadToCloudStorage(file, target, { onProgress, signal }).then(
        (address) => addresses.push(address),
        (text) => (reason = text),
      )
    }
  })
  await told
  const lost = files.length - addresses.length
  if (lost && addresses.length && !signal.aborted) await untilRead(failureText(lost, reason))
  stop()
  if (signal.aborted) return nothing()
  if (!addresses.length) return Promise.reject(reason)
  return addresses
}

/** Who thinks better of it needs no notice, but the button they came by must be free again. */
const nothing = () => Promise.reject<never>('')
const silent = ['cancel', '没有权限', '取消', 'fail resultcode is wrong']

/** When the user did not turn back, it is most likely for want of a permission. */
async function tellPickFailed({ errMsg, code, cancelled }: PhoneError) {
  const text = errMsg.toLowerCase()
  if (cancelled || silent.some((part) => text.includes(part))) return
  const needsCamera = text.includes('fail no permission') && code === 11
  const { confirm } = await showModal(
    needsCamera
      ? { title: '授权提示', content: '需要您的授权才能使用拍摄功能，请到设置中打开相应权限!', showCancel: false }
      : { title: '提示', content: '您已拒绝授权,如果使用此功能,请先在手机上授权' },
  )
  if (confirm) openAppSettings()
}

async function pick(kind: string, count: number, leftOut: (text: string) => void) {
  try {
    return await (kind === 'image' ? chooseImage({ count, leftOut }) : chooseVideo())
  } catch (error) {
    if (!(error instanceof PhoneError)) throw error
    void tellPickFailed(error)
    return nothing()
  }
}

/**
 * Lets the user pick pictures ("image") or one video and puts them into the cloud storage. Resolves
 * with their addresses, joined by ","; rejects with the reason when nothing went up. That is the empty
 * text when the user picks nothing, or leaves the page meanwhile.
 */
export async function chooseAndUpload(kind: string, target: UploadAttribution, count = 1, _crop?: boolean) {
  let told: Promise<unknown> | undefined
  const files = await pick(kind, count, (text) => (told = untilRead(text)))
  if (kind !== 'image') {
    if (fileSuffix(files[0]!.name) !== 'mp4') return Promise.reject('上传的视频仅支持MP4格式')
    const tooLarge = problemWithVideo(files[0]!)
    if (tooLarge) return Promise.reject(tooLarge)
  }
  const problems = await Promise.all(files.map((file) => problemWithPhoto(file, kind === 'image')))
  const problem = problems.find(Boolean)
  if (problem) told = untilRead(problem)
  const sound = files.filter((_, at) => !problems[at])
  if (!sound.length) return nothing()
  const addresses = await uploadAll(sound, { ...target }, told)
  return addresses.map((address) => (kind === 'image' ? addressOf.picture(address) : address)).join(',')
}
