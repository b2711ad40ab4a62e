/*
 * Stores the pictures that users publish, either for their album or as a post with a description.
 * Both endpoints go through publish, which cleans the list of addresses, checks its size and
 * writes one row; they differ in the kind, the number of pictures and the text. The rows go when
 * the account closes.
 */
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { list, text } from '../../core/read'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { whenClosing } from './closing'

/** Pictures for a user's album, and posts. */
schema('posts', [
  `CREATE TABLE posts (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    kind TEXT NOT NULL CHECK (kind IN ('album', 'post')),
    description TEXT NOT NULL DEFAULT '',
    pictures TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX posts_of_user ON posts (user_id, kind)`,
])
// Albums and posts lie in one table, so they share this allowance.
limited('posts', { of: 'user_id', most: 50, within: '1d', full: '今天发布的次数已用完，请明天再试。' })
// The cascade in the table works only when the row in users is itself deleted; this covers closing
// by itself.
whenClosing(({ id }) => void db.run('DELETE FROM posts WHERE user_id = ?', id))

const longestText = 10_000

/** The pages show these refusals themselves. */
function publish({ id }: Caller, kind: 'album' | 'post', urls: unknown, most: number, description = '') {
  // Empty addresses are dropped before counting: ten entries of which one is empty pass as nine
  // for a post, and a list of nothing but empty ones is refused.
  const pictures = list(urls)
    .map((url) => text(url))
    .filter(Boolean)
  if (!pictures.length) refuse('请至少上传一张照片', 400)
  if (pictures.length > most) refuse(`最多上传${most}张照片。`, 400)
  const post = { kind, description, pictures: JSON.stringify(pictures) }
  db.insert('posts', { id: newId(), user_id: id, ...post, create_time: now() })
  return null
}

endpoint('POST /qel_project/public/addAlbum', { for: 'user', long: { urls: 500 } }, (caller, { urls }) =>
  publish(caller, 'album', urls, 99),
)
endpoint(
  'POST /qel_project/public/addDynamic',
  { for: 'user', long: { urls: 500, description: longestText } },
  (caller, { urls, description }) => publish(caller, 'post', urls, 9, text(description)),
)
