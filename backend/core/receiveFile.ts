import { createWriteStream, mkdirSync } from 'node:fs'
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http'
import { dirname } from 'node:path'
import { pipeline } from 'node:stream/promises'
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
  let size = 0
  let name = ''
  let tooLarge = false
  let written: Promise<void> | undefined
  const broken = new AbortController()
  const form = new Busboy({ headers, limits: { files: 1, fields: 20, fieldSize: 4096, fileSize: largest } })
  form.on('field', (field, value) => (fields[field] = value))
  form.on('file', (_field, file, fileName) => {
    name = fileName
    file.on('data', (chunk: Buffer) => (size += chunk.length))
    file.on('limit', () => (tooLarge = true))
    written = pipeline(file, createWriteStream(path), { signal: broken.signal })
  })
  await pipeline(incoming, form).catch(async () => {
    broken.abort()
    await written?.catch(() => {})
    refuse('上传中断，请重试。')
  })
  await (written ?? refuse('没有收到文件。'))
  if (tooLarge) refuse(`文件不能超过${largest / 1024 / 1024}MB。`)
  return { size, name, fields }
}
