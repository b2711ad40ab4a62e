import { onMounted, ref, watch, type ShallowRef } from 'vue'
import { filesOf } from '@/common/util/uploadFile'
import type { RecordUploads } from '@/components/uploader'
import { onShow } from '@/platform/page'
import { permissionState } from '@/platform/permissions'

/** Which files merchants can open. */
export const formatsOf = (kind: 'picture' | 'video') =>
  `文件格式必须为${kind === 'video' ? 'mp4' : 'jpg、png、psd、ai、cdr'}`

/**
 * The files of a talent's work. They lie on the server as soon as they are picked, and are there again on the next
 * visit. `changed` is told their addresses, and nothing while it isn't known what lies there.
 */
export function useWorkFiles(
  uploader: Readonly<ShallowRef<RecordUploads | null>>,
  attributionId: string,
  changed: (addresses?: string[]) => void,
) {
  const isRead = ref(false)
  onMounted(async () => {
    const place = { ...filesOf(attributionId), firstPath: 'upload', secondPath: 'attachment' }
    await uploader.value?.reset({ ...place, number: 10 })
    isRead.value = true
  })
  const addresses = () =>
    isRead.value && uploader.value?.reading === 'idle'
      ? uploader.value.fileList.map(({ fileSrc }) => fileSrc)
      : undefined
  watch(
    () => addresses()?.join(),
    () => changed(addresses()),
  )

  const authorization = ref(true)
  onShow(async () => void (authorization.value = (await permissionState('camera')) !== 'denied'))
  return { authorization }
}
