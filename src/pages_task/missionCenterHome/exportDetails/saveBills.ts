/*
 * Downloads a file, stores it in the way the platform needs and then opens it. Anything but a
 * status of 200 ends with a notice, before a file is stored.
 */
import { systemInfo } from '@/platform/device'
import { downloadFile, keepFile, openDocument, saveToFolder } from '@/platform/localFiles'
import { hideLoading, showLoading, showToast } from '@/platform/overlay'

const folder = '/DownLoad/Tarvo合伙/'

/** Puts the made file onto the phone and opens it there. */
export async function saveBills(address: string) {
  const onAndroid = systemInfo().platform === 'android'
  showLoading({ title: '正在下载', mask: true })
  const answer = await downloadFile(address).catch(() => undefined)
  hideLoading()
  if (answer?.statusCode !== 200) {
    return showToast({ title: onAndroid ? '下载失败，请稍后重试' : '下载失败', mask: true })
  }
  const { path } = answer.file
  if (onAndroid) {
    showToast({ title: `已保存到文件夹：${await saveToFolder(path, folder)}`, duration: 3000, mask: true })
  } else await keepFile(path)
  // Runs after the function has returned. A failure to open is ignored, since the file has been
  // stored by then.
  setTimeout(() => void openDocument(path).catch(() => {}), onAndroid ? 1500 : 1000)
}
