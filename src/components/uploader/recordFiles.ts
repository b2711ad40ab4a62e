import { reactive, ref, shallowRef } from 'vue'
import { fileHost, uploadToCloudStorage, type UploadAttribution } from '@/common/util/uploadFile'
import { useIntention } from '@/common/use/useIntention'
import type { LocalFile } from '@/platform/localFiles'
import { $http } from '@/services'
import type { AttachedFile } from '@contract/files'
import { uploadedFile, type UploadedFile } from './uploadedFile'
import type { SendOptions } from './uploads'

const { confirmed } = useIntention()

const asFile = ({ id, fileSrc }: AttachedFile) => uploadedFile(fileHost + fileSrc, id)

/** The file table as the uploaders use it. */
const table = {
  async list({ tableName, attributionId }: UploadAttribution) {
    const answer = await $http.get('/sys/file/list', { tableName, attributionId })
    return answer.success ? answer.result.map(asFile) : undefined
  },

  async add(file: LocalFile, target: UploadAttribution, options: SendOptions) {
    const address = await uploadToCloudStorage(file, target, options)
    options.signal.throwIfAborted()
    // Without an answer it may be in the list by now, and another try would put it there twice.
    const added = { fileSrc: address.slice(fileHost.length) }
    const answer = await confirmed(added, (sent) => $http.post('/sys/file/add', sent))
    return answer.success ? asFile(answer.result) : Promise.reject(answer.message)
  },

  async delete(id: string) {
    return (await $http.delete('/sys/file/delete', { id })).success
  },
}

const isSamePlace = (one: UploadAttribution | undefined, other: UploadAttribution) =>
  one?.tableName === other.tableName && one.attributionId === other.attributionId

/** The files of one record: where they are told to belong, what lies there, and what the user changes. */
export function useRecordFiles({ files = table, listed }: { files?: typeof table; listed?: () => void } = {}) {
  const fileList = reactive<UploadedFile[]>([])
  const target = shallowRef<UploadAttribution>()
  const status = ref<'idle' | 'loading' | 'failed'>('idle')
  let question = 0
  let changes = 0

  async function load(): Promise<void> {
    const mine = ++question
    const before = changes
    status.value = 'loading'
    const stored = await files.list(target.value!).catch(() => undefined)
    if (mine !== question) return
    // The answer may be older than what the user has added or deleted meanwhile.
    if (before !== changes) return load()
    status.value = stored ? 'idle' : 'failed'
    if (stored) fileList.splice(0, fileList.length, ...stored)
    if (stored) listed?.()
  }

  function drop({ fileSrc }: UploadedFile) {
    changes++
    const place = fileList.findIndex((file) => file.fileSrc === fileSrc)
    if (place >= 0) fileList.splice(place, 1)
    return place
  }

  return {
    fileList,
    target,
    status,
    load,

    /** Pages keep one attribution and change it between calls, so a copy is taken. */
    async bind(attribution: UploadAttribution, { list = true } = {}) {
      const moved = !isSamePlace(target.value, attribution)
      target.value = { ...attribution }
      if (!list) return
      if (moved) fileList.splice(0)
      await load()
    },

    send: (file: LocalFile, options: SendOptions) => files.add(file, target.value!, options),

    hold(file: UploadedFile) {
      drop(file)
      fileList.push(file)
    },

    /** Gone from the list at once, and back in its place when the server still has it. */
    async remove(file: UploadedFile) {
      const place = drop(file)
      const gone = !file.id || (await files.delete(file.id).catch(() => false))
      // A list that was asked for meanwhile has brought it back.
      drop(file)
      if (!gone) fileList.splice(place, 0, file)
      return gone
    },
  }
}
