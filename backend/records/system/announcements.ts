/*
 * Hands each user the newest letter from the platform with a mark whether they have read it, and
 * records the reading. A reading belongs to a letter, a version and a user together, so raising
 * the version makes the letter unread again without deleting anything.
 */
import type { Announcement } from '../../../contract/system'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { schema } from '../../core/schema'

/** Letters from the platform to all users. Whoever corrects one raises its version, and everybody gets it again. */
schema('announcements', [
  `CREATE TABLE announcements (
    id TEXT PRIMARY KEY,
    version INTEGER NOT NULL DEFAULT 1,
    announcement_content TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE TABLE announcement_readers (
    announcement_id TEXT NOT NULL REFERENCES announcements (id) ON DELETE CASCADE,
    version INTEGER NOT NULL,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    PRIMARY KEY (announcement_id, version, user_id)
  ) STRICT`,
])

export const publish = (announcement_content: string, create_time = now()) =>
  db.insert('announcements', { id: newId(), announcement_content, create_time })

endpoint('POST /announcement/newest', { for: 'user' }, ({ id }) => {
  // Somebody who has read version 1 gets is_read 0 as soon as the letter stands at version 2. The
  // id decides between letters of the same time.
  const newest = db.one<Announcement>(
    `SELECT id, version, announcement_content, EXISTS (
       SELECT 1 FROM announcement_readers WHERE announcement_id = id AND user_id = ?
         AND announcement_readers.version = announcements.version
     ) AS is_read FROM announcements ORDER BY create_time DESC, id DESC LIMIT 1`,
    id,
  )
  return newest ?? null
})

endpoint('POST /announcement/read', { for: 'user' }, (caller, sent) => {
  const known = db.one('SELECT 1 FROM announcements WHERE id = ?', text(sent.id))
  if (!known) refuse('没有找到这则公告，可能已经撤下。', 400)
  // Reading twice meets the primary key and is ignored. The version is the one sent by the reader,
  // so a letter corrected in the meantime still counts as unread.
  db.run('INSERT OR IGNORE INTO announcement_readers VALUES (?, ?, ?)', text(sent.id), whole(sent.version), caller.id)
  return null
})

operator('POST announcement', 'Sends a letter to all users: {"html": "<p>…</p>"}.', (sent) =>
  publish(needed(sent.html, 'Give the letter as "html".')),
)
