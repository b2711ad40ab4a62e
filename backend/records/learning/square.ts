/*
 * Serves the videos of the square to everybody, page by page with the newest first; the id orders
 * videos of the same create_time, so they keep their places from one page to the next.
 */
import type { SquareVideo } from '../../../contract/learning/square'
import { endpoint } from '../../core/endpoint'
import { page } from '../../core/read'
import { schema } from '../../core/schema'

/** The videos of the square. The platform's staff choose them. */
schema('squareVideos', [
  `CREATE TABLE square_videos (
    id TEXT PRIMARY KEY,
    create_time TEXT NOT NULL,
    src TEXT NOT NULL,
    src_img TEXT NOT NULL,
    title TEXT NOT NULL,
    msg TEXT NOT NULL
  ) STRICT`,
])

endpoint('GET /square/videoPage', { for: 'everybody' }, (_caller, sent) =>
  page<SquareVideo>(
    sent,
    'SELECT id, src, src_img AS srcImg, title, msg FROM square_videos ORDER BY create_time DESC, id DESC',
  ),
)
