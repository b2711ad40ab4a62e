import { createWriteStream, mkdirSync, type WriteStream } from 'node:fs'
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http'
import { dirname } from 'node:path'
import { finished, pipeline } from 'node:stream/promises'
import { Busboy, type BusboyHeaders } from '@fastify/busboy'
import { refuse } from './refuse'

const isForm = (headers: IncomingHttpHeaders): headers is BusboyHeaders =>
  !!headers['content-type']?.startsWith('multipart/form-data')

/** Writes the one file of a multipart form to `path` as it arrives, so that a long video needs no memory. */
export async function receiveFile(incoming: IncomingMessage, path: string, largest: number) {
  const { headers } = incoming
  if (!isForm(headers)) return refuse('请以表单上传文件。')
  mkdirSync(dirname(path), { recursive: true })

  const fields: Record<string, string> = {}
  const writing: WriteStream[] = []
  let size = 0
  let name = ''
  let tooLarge = false
  const form = new Busboy({ headers, limits: { files: 1, fields: 20, fieldSize: 4096, fileSize: largest } })
  form.on('field', (field, value) => (fields[field] = value))
  form.on('file', (_field, file, fileName) => {
    name = fileName
    file.on('data', (chunk: Buffer) => (size += chunk.length))
    file.on('limit', () => (tooLarge = true))
    const disk = createWriteStream(path)
    writing.push(disk)
    // A full disk takes no more, but the phone hears of it only once it has sent everything.
    disk.on('error', () => file.resume())
    file.pipe(disk)
  })
  await pipeline(incoming, form).catch(() => {
    writing.forEach((disk) => disk.destroy())
    refuse('上传中断，请重试。')
  })
  const [disk] = writing
  if (!disk) return refuse('没有收到文件。')
  await finished(disk).catch((error) => {
    console.error('An uploaded file was not stored:', error)
    refuse('文件暂时无法保存，请稍后再试。')
  })
  if (tooLarge) refuse(`文件不能超过${largest / 1024 / 1024}MB。`)
  return { size, name, fields }
}
