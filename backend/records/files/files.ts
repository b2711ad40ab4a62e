import { randomBytes } from 'node:crypto'
import { mkdirSync, renameSync, rmSync } from 'node:fs'
import { dirname, extname, join } from 'node:path'
import { app } from '../../core/app'
import { before, now, today } from '../../core/clock'
import { db } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { needed, text } from '../../core/read'
import { receiveFile } from '../../core/receiveFile'
import { Refusal } from '../../core/refuse'
import { schema } from '../../core/schema'
import { hashOf } from '../../core/secrets'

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
])

export const largestFile = 200 * 1024 * 1024
let folder = ''
export const keepFilesIn = (path: string) => void (folder = path)
export const storedAt = (fileSrc: string) => join(folder, fileSrc)
export const removeFiles = () => rmSync(folder, { recursive: true, force: true })

const asFolder = (given: unknown, otherwise: string) => text(given).replace(/[^\w-]/g, '') || otherwise

/** Where a new file will lie. Nobody can guess it, and of the file's own name only the suffix is left. */
export function newPlace(fileName: string, ...folders: string[]) {
  const suffix = /^\.\w{1,8}$/.exec(extname(fileName).toLowerCase())?.[0] ?? ''
  return `upFiles/${[...folders, today().replaceAll('-', '')].join('/')}/${randomBytes(16).toString('hex')}${suffix}`
}

export const newTemporary = () => join(folder, 'incoming', randomBytes(8).toString('hex'))

export function moveToPlace(temporary: string, fileSrc: string) {
  mkdirSync(dirname(storedAt(fileSrc)), { recursive: true })
  renameSync(temporary, storedAt(fileSrc))
}

endpoint('POST /sys/file/uploadQiNiu', { for: 'user', long: { fileName: 255 } }, (caller, sent) => {
  const fileName = needed(sent.fileName, '请选择要上传的文件。')
  const fileSrc = newPlace(fileName, asFolder(sent.firstPath, 'upload'), asFolder(sent.secondPath, 'attachment'))
  const token = randomBytes(32).toString('hex')
  db.insert('files', {
    id: newId(),
    user_id: caller.id,
    file_src: fileSrc,
    file_name: fileName,
    table_name: text(sent.tableName),
    attribution_id: text(sent.attributionId),
    ticket_hash: hashOf(token),
    create_time: now(),
  })
  return answer({ fileSrc }, { token })
})

/** Takes the file to its place; the ticket is gone with it. */
function keep(temporary: string, size: number, key: string, token: string) {
  const used = db.run(
    'UPDATE files SET ticket_hash = NULL, size = ? WHERE file_src = ? AND ticket_hash = ? AND create_time > ?',
    size,
    key,
    hashOf(token),
    before('1h'),
  )
  if (!used) refuse('上传凭证无效或已使用，请重新上传。')
  moveToPlace(temporary, key)
}

app.post('/upload', async (c) => {
  const temporary = newTemporary()
  try {
    const { size, fields } = await receiveFile(c.env.incoming, temporary, largestFile)
    const { key = '', token = '' } = fields
    db.transaction(() => keep(temporary, size, key, token))
    return c.json({ key, size })
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return c.json({ error: error.message }, 400)
  } finally {
    rmSync(temporary, { force: true })
  }
})
