import type { AttachedFile } from '../../../contract/files'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { owned } from '../../core/owned'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import './files'

/**
 * Which stored files belong to a record. The ticket of a file says to which; a file whose upload ended
 * half-way, or that the user took back, is in no list.
 */
schema('attachedFiles', [
  `CREATE TABLE attached_files (
    file_id TEXT PRIMARY KEY REFERENCES files (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL
  ) STRICT`,
])

const files = owned<{ id: string }>('files', 'user_id')
const attached = `SELECT mine.id, file_src AS fileSrc, file_name AS fileName
  FROM mine JOIN attached_files ON file_id = mine.id`

/**
 * Everybody sees what they have added themselves. An id alone opens nothing: several forms file identity
 * cards under one id for all users, and others could slip a file of theirs into somebody's record.
 */
export const filesOf = (user: Pick<Caller, 'id' | 'staffId'>, table: string, recordId: string) =>
  files
    .of(user)
    .all<AttachedFile>(`${attached} WHERE table_name = ? AND attribution_id = ? ORDER BY mine.id`, table, recordId)

type OwnerFor = (caller: Caller, recordId: string) => Pick<Caller, 'id' | 'staffId'> | undefined
const otherOwners = new Map<string, OwnerFor>()

/** Lets others see the files of a record, as whoever has to approve it: `ownerFor` answers whose they are. */
export const showFilesOf = (table: string, ownerFor: OwnerFor) => void otherOwners.set(table, ownerFor)

endpoint('GET /sys/file/list', { for: 'user' }, (caller, sent) => {
  const [table, recordId] = [text(sent.tableName), text(sent.attributionId)]
  return filesOf(otherOwners.get(table)?.(caller, recordId) ?? caller, table, recordId)
})

/** The files stay where they lie, and belong to the record no longer. */
export const detach = (files: readonly { id: string }[]) =>
  files.forEach(({ id }) => db.run('DELETE FROM attached_files WHERE file_id = ?', id))

const ownFile = (caller: Caller, column: 'id' | 'file_src', value: unknown) =>
  files.of(caller).all(`SELECT id FROM mine WHERE ${column} = ? AND size IS NOT NULL`, text(value))[0]?.id ??
  refuse('没有找到这个文件，请返回后重试。')

endpoint('POST /sys/file/add', { for: 'user' }, (caller, sent) => {
  const id = ownFile(caller, 'file_src', sent.fileSrc)
  db.run('INSERT OR IGNORE INTO attached_files VALUES (?, ?)', id, now())
  return files.of(caller).all<AttachedFile>(`${attached} WHERE mine.id = ?`, id)[0]!
})

/** The file itself stays: work that was handed in, or a task that was published, may show it by its address. */
endpoint('DELETE /sys/file/delete', { for: 'user' }, (caller, sent) => {
  db.run('DELETE FROM attached_files WHERE file_id = ?', ownFile(caller, 'id', sent.id))
  return null
})
