import { onScopeDispose } from 'vue'
import { askBeforeLeaving, askingPage } from '@/platform/page'
import { $message } from '../service/message'

/** How many files of an uploader have not arrived. */
export interface PendingFiles {
  underWay: number
  failed: number
}

export const nonePending: PendingFiles = { underWay: 0, failed: 0 }

const uploaders = new Map<number, Set<() => PendingFiles>>()

/** An uploader tells the page it stands in about its files. */
export function tellFiles(pending: () => PendingFiles) {
  const page = askingPage()?.id ?? 0
  const others = uploaders.get(page) ?? new Set()
  uploaders.set(page, others.add(pending))
  onScopeDispose(() => {
    others.delete(pending)
    if (!others.size) uploaders.delete(page)
  })
}

/** What the user is told before anything is sent; nothing once all files are there. */
export function filesProblem({ underWay, failed }: PendingFiles) {
  if (!underWay && !failed) return ''
  return `还有${underWay + failed}个文件未上传完${failed ? '，失败的请重试或删除' : ''}`
}

/** What the uploaders of this page still have to bring up. */
function usePendingFiles() {
  const page = askingPage()?.id ?? 0
  return (): PendingFiles => {
    const all = [...(uploaders.get(page) ?? [])].map((pending) => pending())
    return {
      underWay: all.reduce((sum, { underWay }) => sum + underWay, 0),
      failed: all.reduce((sum, { failed }) => sum + failed, 0),
    }
  }
}

/** Asks whoever leaves the page while files are on their way: they would have to be picked again. */
export function askAboutUploads() {
  const pending = usePendingFiles()
  askBeforeLeaving(() => pending().underWay > 0 && '还有文件正在上传，离开后需要重新选择，确定离开吗？')
}

/**
 * The check before a page sends what its uploaders have collected. `useForm` asks it too.
 *
 *     const filesArrived = useFilesCheck()
 *     if (!filesArrived()) return false
 */
export function useFilesCheck() {
  const pending = usePendingFiles()
  return () => {
    const problem = filesProblem(pending())
    if (problem) $message.error(problem)
    return !problem
  }
}
