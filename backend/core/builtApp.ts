import { existsSync } from 'node:fs'
import { copyFile, mkdir, readFile, readdir, rename, rm, stat, utimes } from 'node:fs/promises'
import { extname, join, normalize } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import type { Context } from 'hono'
import { getMimeType } from 'hono/utils/mime'
import { sendFile } from './sendFile'
import { setting } from './setting'

/** Where the build has put the app. */
export const dist = setting('DIST_DIR', join(import.meta.dirname, '../../dist'))

/** Node.js does it in threads of its own, and for the app's own files only. */
const packers = {
  br: (text: Buffer) =>
    promisify(brotliCompress)(text, { params: { [constants.BROTLI_PARAM_SIZE_HINT]: text.length } }),
  gzip: (text: Buffer) => promisify(gzip)(text, { level: 9 }),
}
type Encoding = keyof typeof packers

const packable = new Set(['.html', '.js', '.css', '.svg', '.json', '.txt', '.wasm'])
const packed = new Map<string, Promise<Buffer>>()

/** Each file is packed once, as small as it gets; the first load is what a user waits for. */
async function pack(path: string, encoding: Encoding) {
  const { mtimeMs } = await stat(path)
  const key = `${encoding} ${mtimeMs} ${path}`
  const known = packed.get(key)
  if (known) return known
  const work = readFile(path).then(packers[encoding])
  packed.set(key, work)
  work.catch(() => packed.delete(key))
  return work
}

/** Packs everything ahead of the first visit. */
export async function packBuiltApp() {
  const files = await readdir(dist, { recursive: true }).catch(() => [])
  for (const file of files.filter((one) => packable.has(extname(one)))) {
    for (const encoding of ['br', 'gzip'] as const) await pack(join(dist, file), encoding).catch(() => {})
  }
}

let former = ''
const keptFor = 14 * 86_400_000

/**
 * A new build replaces the files of the last one, and whoever has the app open goes on with that: what they open next
 * is still here. Their next start shows the new one.
 */
export async function keepBuildIn(folder: string) {
  former = folder
  await mkdir(folder, { recursive: true })
  const [assets, now] = [join(dist, 'assets'), new Date()]
  const there = new Map<string, number>()
  for (const name of await readdir(folder)) there.set(name, (await stat(join(folder, name))).mtimeMs)
  const current = await readdir(assets).catch((): string[] => [])
  // What the last start had in use has been replaced just now. From here on it is older than what is in use.
  const [lastStart, replaced] = [Math.max(...there.values()), new Date(now.getTime() - 60_000)]
  for (const [name, time] of there) {
    if (current.includes(name)) continue
    if (time === lastStart) await utimes(join(folder, name), replaced, replaced)
    else if (time < now.getTime() - keptFor) await rm(join(folder, name))
  }
  for (const name of current) {
    // Under another name until it is whole: a file is known by its name alone.
    if (!there.has(name)) {
      await copyFile(join(assets, name), join(folder, '.new'))
      await rename(join(folder, '.new'), join(folder, name))
    }
    await utimes(join(folder, name), now, now)
  }
}

/** Where a file of the app lies; the former build's only where this one has none of its name. */
function placeOf(path: string) {
  const file = join(dist, extname(path) ? path : 'index.html')
  const older = path.startsWith('/assets/') && former && join(former, path.slice('/assets/'.length))
  if (older && !existsSync(file)) return older
  // Every phone that can run the app reads this form, which has fewer bytes.
  const smaller = file.replace(/\.png$/, '.webp')
  return existsSync(smaller) ? smaller : file
}

const caching = (path: string) => {
  // The build names what lies in "assets" by its content, so it never changes.
  if (path.startsWith('/assets/')) return 'public, max-age=31536000, immutable'
  // Phones find a new version by the service worker that lists its files.
  return ['', '.html'].includes(extname(path)) || path === '/sw.js'
    ? 'no-cache'
    : 'public, max-age=3600, stale-while-revalidate=604800'
}

/**
 * Only the app's own scripts run in its pages, whatever slips into them, and no other site shows them in a frame.
 * Pictures, videos and servers may lie elsewhere. WebAssembly may be compiled for the interpreter that keeps the
 * scripts of described forms apart from the page; no text ever becomes a script of the page itself.
 */
export const pagePolicy = {
  'Content-Security-Policy': [
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self' 'unsafe-inline'",
    'img-src * data: blob:',
    'media-src * data: blob:',
    "font-src 'self' data:",
    'connect-src * ws: wss: data: blob:',
    "worker-src 'self' blob:",
    'frame-src http: https:',
    "object-src 'none'",
    "base-uri 'self'",
    "frame-ancestors 'self'",
  ].join('; '),
}

/** The built app: its files, and its one document for every address of a page. */
export async function builtApp(c: Context): Promise<Response> {
  const path = normalize(c.req.path)
  const file = placeOf(path)
  const type = getMimeType(file) ?? 'application/octet-stream'
  const policy = type.startsWith('text/html') ? pagePolicy : {}
  const headers = { 'Content-Type': type, 'Cache-Control': caching(path), Vary: 'Accept-Encoding', ...policy }
  const accepted = c.req.header('Accept-Encoding') ?? ''
  const encoding = (['br', 'gzip'] as const).find((one) => accepted.includes(one))
  if (encoding && packable.has(extname(file))) {
    const body = await pack(file, encoding).catch(() => undefined)
    if (body) return c.body(new Uint8Array(body), 200, { ...headers, 'Content-Encoding': encoding })
  }
  return (
    (await sendFile(c.req.raw, file, headers)) ?? c.text(extname(path) ? 'Not found' : 'The app is not built yet.', 404)
  )
}
