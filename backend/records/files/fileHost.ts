import { existsSync, statSync } from 'node:fs'
import { extname, join } from 'node:path'
import type { Context } from 'hono'
import { app } from '../../core/app'
import { dist } from '../../core/builtApp'
import { db } from '../../core/database'
import { sendFile } from '../../core/sendFile'
import { coverOf, makeThumbnail, storedAt, thumbnailOf, thumbnailUnderWay, videos } from './files'
import { liesWithPapers } from './paperPlace'

/** What a browser may show in place. Everything else is only ever saved, so no uploaded page runs here. */
const types: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.jfif': 'image/jpeg',
  '.png': 'image/png',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.avif': 'image/avif',
  '.bmp': 'image/bmp',
  '.mp4': 'video/mp4',
  '.mov': 'video/quicktime',
  '.webm': 'video/webm',
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.wav': 'audio/wav',
  '.pdf': 'application/pdf',
  '.vtt': 'text/vtt; charset=utf-8',
}

const still = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 480">
  <rect width="640" height="480" fill="#3a3f4a"/>
  <path d="M0 330 170 210l120 90 110-70 240 150v100H0z" fill="#4a505d"/>
  <circle cx="470" cy="130" r="42" fill="#5b6270"/>
</svg>`

interface Wanted {
  path: string
  /** A picture of the video is wanted, not the video. */
  frame: boolean
  /** The small copy of a photo is enough. */
  small: boolean
}

/**
 * Which file an address means. Pages add what the storage service should make of a file: "-original.jpg"
 * for a picture as it was uploaded, "-thumbnail" for its small copy, "vframe/…" for a frame of a video, which may follow
 * "?" or "/".
 */
export function wantedFile(path: string, query = ''): Wanted {
  const [file = '', frameInPath] = path.split('/vframe/')
  return {
    path: file.replace(/-(original(\.jpg)*|thumbnail)$/, ''),
    frame: frameInPath !== undefined || query.includes('vframe/'),
    small: file.endsWith('-thumbnail'),
  }
}

/** The app's own pictures that pages take from here are part of its build, and may change with it. */
const ownPicture = (path: string) => /^upFiles\/(?:upload\/attachment\/)?(static\/.+)$/.exec(path)?.[1]

/** Before the first build they lie here. */
const unbuilt = join(import.meta.dirname, '../../../public')

/** Where a file lies that pages know as "/files/…"; nowhere for what is no such address. */
export function placeOf(path: string) {
  if (!/^[\w./-]+$/.test(path) || path.includes('..')) return ''
  const own = ownPicture(path)
  return own ? join(existsSync(dist) ? dist : unbuilt, own) : storedAt(path)
}

const videoOf = (cover: string) =>
  videos.map((suffix) => cover.replace(/compress\.jpg$/, suffix)).find((video) => video !== cover && existsSync(video))

const forAYear = 'public, max-age=31536000, immutable'
/** Papers go with their account, also where copies are kept on the way. */
const keptFor = (path: string) => (liesWithPapers(path) ? 'private, max-age=3600' : forAYear)

/** The small copy, if there is one; else the whole photo under its own address, so that nobody keeps it as the copy. */
async function sendThumbnail(c: Context, photo: string) {
  await thumbnailUnderWay(photo)
  const copy = storedAt(thumbnailOf(photo))
  const isMade = existsSync(storedAt(photo)) && existsSync(copy) && statSync(copy).size > 0
  const headers = { 'Content-Type': 'image/webp', 'Cache-Control': keptFor(photo) }
  const sent = isMade && (await sendFile(c.req.raw, copy, headers))
  if (sent) return sent
  makeThumbnail(photo)
  return c.body(null, 302, { Location: `/files/${photo}-original.jpg`, 'Cache-Control': 'no-store' })
}

/** Documents are saved under the name that they had: two contracts look alike otherwise. */
function savedAs(path: string, type = '') {
  if (/^(image|video)/.test(type)) return ''
  const file = db.one<{ file_name: string }>('SELECT file_name FROM files WHERE file_src = ?', path)
  return file ? `; filename*=UTF-8''${encodeURIComponent(file.file_name).replaceAll("'", '%27')}` : ''
}

app.get('/files/*', async (c) => {
  const wanted = wantedFile(c.req.path.slice('/files/'.length), new URL(c.req.url).search)
  const place = placeOf(wanted.path)
  if (place && wanted.small) return sendThumbnail(c, wanted.path)
  const file = wanted.frame && videos.includes(extname(place)) && existsSync(place) ? coverOf(place) : place
  const type = types[extname(file).toLowerCase()]
  const sent = await sendFile(c.req.raw, file, {
    'Content-Type': type ?? 'application/octet-stream',
    'Content-Disposition': `${type ? 'inline' : 'attachment'}${savedAs(wanted.path, type)}`,
    'Cache-Control': ownPicture(wanted.path) ? 'public, max-age=3600' : keptFor(wanted.path),
  })
  if (sent) return sent
  if (videoOf(file))
    return c.body(still, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=3600' })
  return c.text('Not found', 404)
})
