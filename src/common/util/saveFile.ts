import { systemInfo } from '@/platform/device'
import { downloadFile, keepFile, openDocument, saveByHand, saveToAlbum, saveToFolder } from '@/platform/localFiles'
import { hideLoading, showLoading, showModal, showToast } from '@/platform/overlay'
import { openAppSettings } from '@/platform/permissions'
import { $message } from '../service/message'
import { addressOf, fileKind, isStream } from './fileAddress'

const failed = (mask = false) => showToast({ title: '下载失败', duration: 1000, mask })

/** Where the file lies on the phone, as it was uploaded and under its own name; nothing when it hasn't come. */
export async function fetchOriginal(address: string) {
  const answer = await downloadFile(addressOf.plain(address)).catch(() => undefined)
  // A storage that refuses sends a text about it, which is not the file.
  return answer?.statusCode === 200 ? answer.file.path : undefined
}

function fetchFile(address: string) {
  $message.loading('下载中...')
  return fetchOriginal(address).finally($message.loaded)
}

/** Tells that the album is closed to the app, and leads to where it can be opened. */
export async function askForAlbum(content = '下载失败,请您先在手机上进行(存储)权限的授权') {
  await showModal({ title: '提示', content, showCancel: false })
  openAppSettings()
}

/** Puts a picture or a video that is on the phone already into its album; false when the user has closed it to the app. */
export async function keepInAlbum(path: string, done = '已保存至相册', refusal?: string) {
  try {
    if (await saveToAlbum([path])) showToast({ title: done, icon: 'success', duration: 1000 })
    return true
  } catch {
    await askForAlbum(refusal)
    return false
  }
}

/** Puts a picture or a video into the phone's album; false when no other file will get there either. */
export async function downloadImg(address: string, done?: string) {
  const path = await fetchFile(address)
  if (path) return keepInAlbum(path, done)
  failed()
  return true
}

/** Keeps a file on the phone and opens it in the phone's own viewer for such files. */
export async function downFile(address: string) {
  const path = await fetchFile(address)
  if (!path) return failed(true)
  if (await saveByHand([path])) return
  const kept = await keepFile(path).catch(() => undefined)
  if (!kept) return
  if (systemInfo().platform === 'android') showToast({ title: '保存成功', duration: 1000, mask: true })
  setTimeout(() => void openDocument(kept).catch(() => {}), 1000)
}

const fitsAlbum = (address: string) => ['picture', 'video'].includes(fileKind(address)) && !isStream(address)

/** Saves a file as it was uploaded, where the phone keeps files of its kind. */
export function saveFile(address: string) {
  const original = addressOf.plain(address)
  return fitsAlbum(original) ? downloadImg(original) : downFile(original)
}

/** Puts a whole list into the album, and says once how that went. */
export async function saveAll(addresses: readonly string[], done = '下载成功') {
  $message.loading('下载中...')
  const places = await Promise.all(addresses.map(fetchOriginal))
  $message.loaded()
  const arrived = places.filter((place) => place !== undefined)
  const isSaved = arrived.length && (await saveToAlbum(arrived).catch(() => undefined))
  if (isSaved === undefined) return askForAlbum()
  const lost = addresses.length - arrived.length
  if (!lost) return isSaved && showToast({ title: done, icon: 'success', duration: 1000 })
  showToast({ title: arrived.length ? `${lost}个文件下载失败，请稍后重试` : '下载失败', duration: 1500 })
}

const folder = '/DownLoad/Tarvo合伙/'

/** Puts a file where its user finds it again, and opens it. */
export async function saveToPhone(address: string) {
  const onAndroid = systemInfo().platform === 'android'
  showLoading({ title: '正在下载', mask: true })
  const path = await fetchOriginal(address)
  hideLoading()
  if (!path) return showToast({ title: onAndroid ? '下载失败，请稍后重试' : '下载失败', mask: true })
  if (await saveByHand([path])) return
  if (onAndroid) {
    showToast({ title: `已保存到文件夹：${await saveToFolder(path, folder)}`, duration: 3000, mask: true })
  } else await keepFile(path)
  setTimeout(() => void openDocument(path).catch(() => {}), onAndroid ? 1500 : 1000)
}

/** What talents are given for their work: pictures and videos to the album, everything else to the phone's files. */
export async function saveMaterials(addresses: readonly string[]) {
  const originals = addresses.map(addressOf.plain)
  const media = originals.filter(fitsAlbum)
  if (media.length) await saveAll(media)
  // One after the other: phones and browsers refuse many at once.
  for (const address of originals) if (!fitsAlbum(address)) await saveToPhone(address)
}
