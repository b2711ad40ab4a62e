import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { liesWithPapers } from './paperPlace'

/** How the app's own files are named once they are here, its pictures among them. */
const own = /^(\/files\/|\/static\/|upFiles\/)[^\s"'<>\\]+$/
/** In a text, browsers may read the address of a stranger's picture there. */
const hidesAnother = /\/(src|poster)(=|$)/i

const unrecognised = '有图片或文件不是在这里上传的，请删除后重新上传。'

const filesIn = (sent: unknown) =>
  [sent]
    .flat()
    .flatMap((part) => text(part).split(','))
    .filter(Boolean)

/**
 * Uploaded files lie in the app's own storage: elsewhere, their sender could change them after they were paid, and would
 * see who looks. What is `stored` already, perhaps by a former version, may be sent again.
 */
export function needOwnFiles(sent: unknown, stored = '', refusalCode?: number) {
  const known = filesIn(stored)
  if (!filesIn(sent).every((file) => (own.test(file) && !hidesAnother.test(file)) || known.includes(file)))
    refuse(unrecognised, refusalCode)
}

/** What a browser loads by itself for whoever reads such a text. It may find more than that, never less. */
export const filesInHtml = (html: string) =>
  [...html.matchAll(/(?<=[\s/"'])(?:src|poster)\s*=\s*("[^"]*"|'[^']*'|[^\s>]+)/gi)].map(([, address]) =>
    address!.replace(/^(["'])(.*)\1$/s, '$2'),
  )

/** Files as an uploader leaves them, comma-joined or in a list, to be shown to others. */
export function addressesOf(sent: unknown, most: number, stored = '', refusalCode?: number) {
  const files = filesIn(sent)
  needOwnFiles(sent, stored, refusalCode)
  if (files.some(liesWithPapers)) refuse(unrecognised, refusalCode)
  return files.length > most ? refuse(`最多上传${most}个文件。`, refusalCode) : files
}
