import { randomBytes } from 'node:crypto'
import { createWriteStream, mkdirSync, rmSync, type WriteStream } from 'node:fs'
import { open } from 'node:fs/promises'
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http'
import { join } from 'node:path'
import { finished, pipeline } from 'node:stream/promises'
import { Busboy, type BusboyHeaders } from '@fastify/busboy'
import { beside } from './beside'
import { addressOf } from './rates'
import { Refusal, refuse } from './refuse'
import { forgetVideoPosition } from './videoPosition'

const isForm = (headers: IncomingHttpHeaders): headers is BusboyHeaders =>
  !!headers['content-type']?.startsWith('multipart/form-data')

const largest = 200 * 1024 * 1024
/** The still of a video, which the phone sends along. Of all other fields 300 letters are enough. */
const long = { name: 'still', letters: 200 * 1024 }
const short = 300
const mostFields = 3

/**
 * What has arrived of a form lies in memory until its file begins. So nobody holds many such lines, nor for long. Whole
 * towns share the address of their carrier: whoever holds them there makes room, and keeps out nobody who has a file.
 */
const patience = 60_000
const mostWaiting = 50
/** By address, those who wait the longest first. */
const waiting = new Map<string, Set<() => void>>()

/** Answers what to do once the file begins, or won't come. */
function expectToBegin(address: string, turnDown: (refusal: Refusal) => void) {
  const others = waiting.get(address) ?? new Set()
  const [longest] = others
  // A proxy that names nobody would make one of all.
  if (address && longest && others.size >= mostWaiting) longest()
  const tooLate = setTimeout(giveUp, patience)
  waiting.set(address, others.add(giveUp))
  function end() {
    clearTimeout(tooLate)
    if (others.delete(giveUp) && !others.size) waiting.delete(address)
  }
  function giveUp() {
    end()
    turnDown(new Refusal('上传超时，请重试。', 503))
  }
  return end
}

let folder = ''

/** Where files lie while they arrive. What was on its way when the back end ended never comes. */
export function receiveFilesIn(path: string) {
  folder = path
  rmSync(folder, { recursive: true, force: true })
}

export interface ReceivedFile {
  path: string
  size: number
  /** The file's own name. */
  name: string
  /** It begins as photos do, whatever it is called. */
  isPhoto: boolean
  fields: Record<string, string>
}

const photos = /^(?:\xff\xd8\xff|\x89PNG|GIF8|BM|RIFF....WEBP|....ftyp(?:he[iv]|m[is]f|avi)|II\*\0|MM\0\*)/s

async function beginningOf(path: string) {
  const file = await open(path)
  try {
    const { buffer } = await file.read(Buffer.alloc(12), 0, 12, 0)
    return buffer.toString('latin1')
  } finally {
    await file.close()
  }
}

/** Sees the short fields before the file, and how much will come at most. Answers what to do once nothing more comes. */
type Admit = (fields: Record<string, string>, announced: number) => () => void

/**
 * Takes the one file of a multipart form, which is written as it arrives, so that a long video needs no memory.
 * `admit` may refuse it; `keep` moves it away, or it is gone.
 */
export async function receiveFile<Answer>(
  incoming: IncomingMessage,
  admit: Admit,
  keep: (file: ReceivedFile) => Answer,
) {
  const path = join(folder, randomBytes(8).toString('hex'))
  const announced = Number(incoming.headers['content-length']) || largest
  let arrived = () => {}
  try {
    const file = await receive(incoming, path, (fields) => void (arrived = admit(fields, announced)))
    const beginning = await beginningOf(path)
    // Phones play it under the name of a video, and load from strangers what it lists.
    if (beginning.startsWith('#EXTM3U')) refuse('视频无法打开，请换一个MP4视频')
    const found = photos.test(beginning)
    await (found ? beside('', 'forgetPosition', path) : forgetVideoPosition(path))
    return keep({ ...file, isPhoto: found })
  } finally {
    rmSync(path, { force: true })
    arrived()
  }
}

async function receive(
  incoming: IncomingMessage,
  path: string,
  admit: (fields: Record<string, string>) => void,
): Promise<Omit<ReceivedFile, 'isPhoto'>> {
  const { headers } = incoming
  if (!isForm(headers)) return refuse('请以表单上传文件。')
  mkdirSync(folder, { recursive: true })

  const fields: Record<string, string> = {}
  const writing: WriteStream[] = []
  let size = 0
  let name = ''
  let tooLarge = false
  let turnDown = (_refusal: unknown) => {}
  const turnedDown = new Promise<never>((_, reject) => (turnDown = reject))
  const fileBegins = expectToBegin(addressOf(incoming), turnDown)
  let isWelcome: boolean | undefined
  /** The answer goes out at once; whoever takes the request closes the line soon after it. */
  function isAdmitted() {
    try {
      if (isWelcome === undefined) admit(fields)
      return (isWelcome ??= true)
    } catch (refusal) {
      turnDown(refusal)
      return (isWelcome = false)
    }
  }

  const limits = { files: 1, fields: mostFields, fieldSize: long.letters, fileSize: largest }
  const form = new Busboy({ headers, limits })
  const notOurs = () => turnDown(new Refusal('提交的内容无法识别。', 400))
  form.on('fieldsLimit', notOurs)
  form.on('field', (field, value) => {
    if (field === long.name ? !isAdmitted() : value.length > short) notOurs()
    else fields[field] = value
  })
  form.on('file', (_field, file, fileName) => {
    fileBegins()
    // A form that ends in the middle of its file fails here as well as below.
    file.on('error', () => {})
    if (!isAdmitted()) return void file.resume()
    name = fileName
    file.on('data', (chunk: Buffer) => (size += chunk.length))
    file.on('limit', () => (tooLarge = true))
    const disk = createWriteStream(path)
    writing.push(disk)
    // A full disk takes no more, but the phone hears of it only once it has sent everything.
    disk.on('error', () => file.resume())
    file.pipe(disk)
  })
  const arrived = pipeline(incoming, form).catch(async () => {
    // Until it is closed, it could still appear after it has been removed.
    for (const disk of writing) await finished(disk.destroy()).catch(() => {})
    refuse('上传中断，请重试。')
  })
  await Promise.race([arrived, turnedDown]).finally(fileBegins)
  const [disk] = writing
  if (!disk) return refuse('没有收到文件。')
  await finished(disk).catch((error) => {
    console.error('An uploaded file was not stored:', error)
    refuse('文件暂时无法保存，请稍后再试。')
  })
  if (tooLarge) refuse(`文件不能超过${largest / 1024 / 1024}MB。`)
  return { path, size, name, fields }
}
