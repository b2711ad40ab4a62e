import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { Readable } from 'node:stream'

/** The bytes a player asks for; undefined for the whole file, null for bytes that the file hasn't got. */
function rangeOf(header: string | undefined, size: number) {
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!from && !to) return
  const start = from ? Number(from) : Math.max(size - Number(to), 0)
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  return start <= end ? { start, end } : null
}

/** Closes the file as well when the phone has left, even before the first byte: players do so all the time. */
function streamOf(path: string, gone: AbortSignal, range?: { start: number; end: number }) {
  const file = createReadStream(path, range)
  const close = () => file.destroy()
  if (gone.aborted) close()
  gone.addEventListener('abort', close)
  return Readable.toWeb(file) as ReadableStream
}

/** The file as an answer, in part when a part is asked for; undefined when there is no such file. */
export async function sendFile(request: Request, path: string, headers: Record<string, string>) {
  // Asked for before anything else, or it would miss that the phone has left meanwhile.
  const { signal } = request
  const stats = await stat(path).catch(() => undefined)
  if (!stats?.isFile()) return
  const { size, mtimeMs } = stats
  const etag = `"${size.toString(36)}-${Math.round(mtimeMs).toString(36)}"`
  const shared = { ...headers, ETag: etag, 'Accept-Ranges': 'bytes', 'X-Content-Type-Options': 'nosniff' }
  if (request.headers.get('If-None-Match') === etag) return new Response(null, { status: 304, headers: shared })

  const range = rangeOf(request.headers.get('Range') ?? undefined, size)
  if (range === null)
    return new Response(null, { status: 416, headers: { ...shared, 'Content-Range': `bytes */${size}` } })
  const length = range ? range.end - range.start + 1 : size
  const body = request.method === 'HEAD' || !size ? null : streamOf(path, signal, range)
  const part = range && { 'Content-Range': `bytes ${range.start}-${range.end}/${size}` }
  return new Response(body, {
    status: range ? 206 : 200,
    headers: { ...shared, 'Content-Length': `${length}`, ...part },
  })
}
