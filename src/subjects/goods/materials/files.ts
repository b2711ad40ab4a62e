import { readFiles } from '@/components/uploader/uploadedFile'
import type { GoodsMaterial } from '@contract/goods/promotion'

function listIn(content: string): unknown {
  try {
    return content.startsWith('[') ? JSON.parse(content) : content
  } catch {
    return content
  }
}

/** The addresses of a video or of a set of pictures. Older sets are written as a JSON list. */
export const filesOf = ({ feedback_content }: Pick<GoodsMaterial, 'feedback_content'>) =>
  readFiles(listIn(feedback_content)).map(({ fileSrc }) => fileSrc)
