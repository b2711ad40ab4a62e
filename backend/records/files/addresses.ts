import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { liesWithPapers } from './paperPlace'

/** Comma-joined files as an uploader leaves them: places on a file host, never a script or anything with markup. */
export function addressesOf(sent: unknown, most: number, refusalCode?: number) {
  const files = text(sent).split(',').filter(Boolean)
  if (files.some((file) => !/^((https?:\/)?\/|upFiles\/)[^\s"'<>\\]+$/i.test(file) || liesWithPapers(file)))
    refuse('文件的地址无法识别，请重新上传。', refusalCode)
  return files.length > most ? refuse(`最多上传${most}个文件。`, refusalCode) : files
}
