import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, extname, join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { takeFile } from '../../core/app'
import { beside } from '../../core/beside'
import { before, now, today } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { needed, text } from '../../core/read'
import { keepFolderToOwner } from '../../core/ownersOnly'
import { receiveFilesIn, type ReceivedFile } from '../../core/receiveFile'
import { schema } from '../../core/schema'
import { hashOf } from '../../core/secrets'
import { turns } from '../../core/turns'
import { accountsInTurn } from '../people/formerNumbers'
import { isPaper, paperFolder } from './paperPlace'

/**
 * Pictures, videos and documents that users upload. A ticket names where one file will lie and opens the
 * storage for that file once. Who knows the address of a file may read it, so addresses can't be guessed.
 */
schema('files', [
  `CREATE TABLE files (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL,
    file_src TEXT NOT NULL UNIQUE,
    file_name TEXT NOT NULL,
    table_name TEXT NOT NULL,
    attribution_id TEXT NOT NULL,
    ticket_hash TEXT,
    size INTEGER,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX files_of_record ON files (table_name, attribution_id)`,
  'CREATE INDEX files_of_user ON files (user_id, create_time, size)',
])

let folder = ''
function makeFolder() {
  mkdirSync(folder, { recursive: true })
  keepFolderToOwner(folder)
}
export function keepFilesIn(path: string) {
  folder = path
  makeFolder()
  receiveFilesIn(join(path, 'incoming'))
}
export const storedAt = (fileSrc: string) => join(folder, fileSrc)
export function removeFiles() {
  rmSync(folder, { recursive: true, force: true })
  makeFolder()
}

const asFolder = (given: unknown, otherwise: string) => text(given).replace(/[^\w-]/g, '') || otherwise

/** Where a new file will lie. Nobody can guess it, and of the file's own name only the suffix is left. */
export function newPlace(fileName: string, ...folders: string[]) {
  const suffix = /^\.\w{1,8}$/.exec(extname(fileName).toLowerCase())?.[0] ?? ''
  return `upFiles/${[...folders, today().replaceAll('-', '')].join('/')}/${randomBytes(16).toString('hex')}${suffix}`
}

function moveToPlace(temporary: string, fileSrc: string) {
  mkdirSync(dirname(storedAt(fileSrc)), { recursive: true })
  renameSync(temporary, storedAt(fileSrc))
}

const pictures = ['.jpg', '.jpeg', '.jfif', '.png', '.gif', '.webp', '.avif', '.bmp', '.heic', '.heif']

/** A file that is called a picture and is none would be a broken one to everybody. */
export function placeReceived({ path, isPhoto }: Pick<ReceivedFile, 'path' | 'isPhoto'>, fileSrc: string) {
  if (!isPhoto && pictures.includes(extname(fileSrc))) refuse('图片无法打开，请换一张JPG或PNG图片')
  moveToPlace(path, fileSrc)
  if (isPhoto) makeThumbnail(fileSrc)
}

/** Nobody sees the file any more, in whatever form. */
export const removeFile = (fileSrc: string) =>
  [fileSrc, thumbnailOf(fileSrc)].forEach((one) => rmSync(storedAt(one), { force: true }))

/** The small copy of a photo, for tiles and faces. */
export const thumbnailOf = (photo: string) => `${photo}-thumbnail`
/** One after another, and nobody's second before another's first. */
const thumbnails = turns(1, 50, '')
const underWay = new Map<string, Promise<void>>()

/** What was uploaded just now has its copy in a moment. */
export function thumbnailUnderWay(fileSrc: string) {
  const work = underWay.get(fileSrc)
  return work && Promise.race([work, setTimeout(1000, undefined, { ref: false })])
}

async function draw(fileSrc: string, owner: string) {
  const [photo, copy] = [storedAt(fileSrc), storedAt(thumbnailOf(fileSrc))]
  try {
    await thumbnails.inTurn([owner], () => beside('thumbnails', 'thumbnail', photo, copy))
    // It may have been removed meanwhile.
    if (!existsSync(photo)) rmSync(copy, { force: true })
  } catch {
    // The whole photo is shown in its place.
  }
}

/** Unless it is there, or is known to be impossible. Only uploaded photos get one. */
export function makeThumbnail(fileSrc: string) {
  if (underWay.has(fileSrc) || existsSync(storedAt(thumbnailOf(fileSrc))) || !existsSync(storedAt(fileSrc))) return
  const file = db.one<{ user_id: string }>('SELECT user_id FROM files WHERE file_src = ?', fileSrc)
  if (!file) return
  const work = draw(fileSrc, file.user_id)
  underWay.set(fileSrc, work)
  void work.then(() => underWay.delete(fileSrc))
}

export const noteFile = (user_id: string, file: Record<string, Value> & { file_src: string; file_name: string }) =>
  db.insert('files', { id: newId(), user_id, table_name: '', attribution_id: '', create_time: now(), ...file })

endpoint('POST /sys/file/uploadQiNiu', { for: 'user', long: { fileName: 255 } }, (caller, sent) => {
  const fileName = needed(sent.fileName, '请选择要上传的文件。')
  needRoom(caller.id)
  const place = [asFolder(sent.firstPath, 'upload'), asFolder(sent.secondPath, 'attachment')]
  const fileSrc = newPlace(fileName, ...(isPaper(sent) ? [paperFolder] : place))
  const token = randomBytes(32).toString('hex')
  noteFile(caller.id, {
    file_src: fileSrc,
    file_name: fileName,
    table_name: text(sent.tableName),
    attribution_id: text(sent.attributionId),
    ticket_hash: hashOf(token),
  })
  return answer({ fileSrc }, { token })
})

/** Of one user in a day, in bytes. On a full disk nothing works any more, and nobody is paid. */
const mostADay = 5 * 1024 ** 3

/** What is on its way, by user: many at once would all find the same room. */
const arriving = new Map<string, number>()
const onTheWay = (userId: string) => arriving.get(userId) ?? 0

export function needRoom(userId: string, more = 1) {
  const sum = `SELECT coalesce(sum(size), 0) AS size FROM files
    WHERE user_id IN (SELECT value FROM json_each(?)) AND create_time > ?`
  const { size } = db.one<{ size: number }>(sum, JSON.stringify(accountsInTurn(userId)), before('1d'))!
  if (size + onTheWay(userId) + more > mostADay) refuse('今天提交的内容已达上限，请明天再试。', 400)
}

/** A file of so many bytes begins to arrive. Answers what to do once it is there, or won't come. */
export function expectFile(userId: string, announced: number) {
  needRoom(userId, announced)
  arriving.set(userId, onTheWay(userId) + announced)
  return () => {
    const rest = onTheWay(userId) - announced
    if (rest > 0) arriving.set(userId, rest)
    else arriving.delete(userId)
  }
}

const open = 'file_src = ? AND ticket_hash = ? AND create_time > ?'

const holderOf = ({ key = '', token = '' }: Record<string, string>) =>
  db.one<{ user_id: string }>(`SELECT user_id FROM files WHERE ${open}`, key, hashOf(token), before('1h'))?.user_id ??
  refuse('上传凭证无效或已使用，请重新上传。')

export const videos = ['.mp4', '.mov', '.webm']
/** Where the still of a video lies. */
export const coverOf = (video: string) => `${video.slice(0, -extname(video).length)}compress.jpg`

/** The phone has taken it from the video: a JPEG in base64. Answers its size. */
function keepStill(video: string, still: string) {
  const picture = Buffer.from(still, 'base64')
  const isJpeg = picture.subarray(0, 3).toString('hex') === 'ffd8ff'
  if (!isJpeg || !videos.includes(extname(video))) return 0
  writeFileSync(storedAt(coverOf(video)), picture)
  return picture.length
}

/** Takes the file to its place; the ticket is gone with it. */
function keep({ size, fields: { key = '', token = '', still = '' }, ...file }: ReceivedFile) {
  holderOf({ key, token })
  placeReceived(file, key)
  const taken = size + keepStill(key, still)
  db.run(`UPDATE files SET ticket_hash = NULL, size = ? WHERE ${open}`, taken, key, hashOf(token), before('1h'))
  return { key, size }
}

takeFile('/upload', {
  admit: (fields, _c, announced) => expectFile(holderOf(fields), announced),
  keep: (file, c) => c.json(db.transaction(() => keep(file))),
  refused: ({ message }, c) => c.json({ error: message }, 400),
})
