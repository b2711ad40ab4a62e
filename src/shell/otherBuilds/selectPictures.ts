import { chooseImage, uploadFile, type LocalFile } from '@/platform/localFiles'
import { showToast } from '@/platform/overlay'
import type { PhoneError } from '@/platform/phoneError'

interface Selection {
  /** What the server answered for each picture. */
  array?: unknown[]
  /** False when nothing went up. */
  show?: false
}

const largest = 10 * 1024 * 1024

function nothing(title?: string): Selection {
  if (title) showToast({ title, mask: true })
  return { show: false }
}

async function upload(file: LocalFile, url: string) {
  const { statusCode, data } = await uploadFile({ url, file }).done
  if (statusCode !== 200) throw new Error(`Upload answered ${statusCode}`)
  return (JSON.parse(data) as { data: unknown }).data
}

/** Lets the user pick pictures and sends them to an address of the caller's. */
export async function selectPictures(count: number, url: string): Promise<Selection> {
  try {
    const files = await chooseImage({ count })
    if (files.some(({ size }) => size > largest)) return nothing('照片大小不能超过10M！')
    return await Promise.all(files.map((file) => upload(file, url))).then(
      (array) => ({ array }),
      () => nothing('上传失败，请检查网络或稍后重试。'),
    )
  } catch (error) {
    return nothing((error as PhoneError).cancelled ? '您还未选择照片' : undefined)
  }
}
