/*
 * Stores articles that the operator offers and lists them, newest first, for callers with the
 * operations roles. An article is a title, an overview, a picture and a link; its content stays at
 * the linked address.
 */
import type { SharedArticle } from '../../../contract/system'
import { roles } from '../../../contract/people/roles'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { needed, page, text } from '../../core/read'
import { schema } from '../../core/schema'

/** Articles on the web that the operations staff pass on to chats. */
schema('articles', [
  `CREATE TABLE articles (
    id TEXT PRIMARY KEY,
    sharing_title TEXT NOT NULL,
    article_overview TEXT NOT NULL,
    share_title_image TEXT NOT NULL,
    share_linkurl TEXT NOT NULL,
    share_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX articles_by_time ON articles (share_time, id)`,
])

/**
 * The id is made here, but the caller gives share_time, which decides the place in the list.
 */
export const publishArticle = (article: Omit<SharedArticle, 'id'>) => db.insert('articles', { id: newId(), ...article })

endpoint('GET /share/info/getShareList', { for: roles.operations }, (_caller, sent) =>
  page<SharedArticle>(sent, 'SELECT * FROM articles ORDER BY share_time DESC, id DESC'),
)

operator(
  'POST article',
  'Offers staff an article to share: {"title": "…", "overview": "…", "picture": "…", "link": "https://…"}.',
  (sent) => {
    const share_linkurl = needed(sent.link, 'Give the address as "link".')
    // Checked before anything is written, as the missing title is below, so a refused article
    // leaves no row. The overview and the picture may be left out.
    if (!/^https?:\/\//i.test(share_linkurl)) refuse('The link has to begin with https://.')
    publishArticle({
      sharing_title: needed(sent.title, 'Give the "title".'),
      article_overview: text(sent.overview),
      share_title_image: text(sent.picture),
      share_linkurl,
      share_time: now(),
    })
  },
)
