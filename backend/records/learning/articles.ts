/*
 * Serves articles, the goods recommended with them and a nickname found by open id. The figures of
 * an article rest on one row in `article_readers` for each reader: opening, liking and forwarding
 * make that row if it isn't there yet, and the last two then change a column in it. What goes out
 * is the earlier number kept with the article plus what these rows add up to, so no running total
 * has to be kept in step.
 */
import type {
  RecommendedGoods,
  RecommendedSpec,
  ScienceArticle,
  ScienceArticleRow,
} from '../../../contract/learning/articles'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { page, text, whole } from '../../core/read'
import { schema } from '../../core/schema'

/** Articles of the WeChat shop and the goods shown with them, both written by the platform's staff. */
schema('scienceArticles', [
  `CREATE TABLE science_articles (
    id TEXT PRIMARY KEY,
    create_time TEXT NOT NULL,
    article_type INTEGER NOT NULL DEFAULT 1,
    article_title TEXT NOT NULL,
    list_display_images TEXT NOT NULL DEFAULT '',
    author_and_source TEXT NOT NULL DEFAULT '',
    is_it_reposting INTEGER NOT NULL DEFAULT 0,
    text_content TEXT NOT NULL,
    statement TEXT NOT NULL DEFAULT '',
    share_pictures TEXT NOT NULL DEFAULT '',
    author TEXT NOT NULL DEFAULT '',
    author_profile_picture TEXT NOT NULL DEFAULT '',
    -- From before people could read articles here.
    earlier_likes INTEGER NOT NULL DEFAULT 0,
    earlier_forwards INTEGER NOT NULL DEFAULT 0,
    earlier_views INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  -- Whoever reads again counts once.
  CREATE TABLE article_readers (
    article_id TEXT NOT NULL REFERENCES science_articles (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    likes INTEGER NOT NULL DEFAULT 0,
    forwards INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (article_id, user_id)
  ) STRICT, WITHOUT ROWID;
  CREATE TABLE recommended_goods (
    id TEXT PRIMARY KEY,
    goods_name TEXT NOT NULL,
    image TEXT NOT NULL,
    product_advantages TEXT NOT NULL DEFAULT '',
    product_protection TEXT NOT NULL DEFAULT '',
    is_it_free_shipping INTEGER NOT NULL DEFAULT 0,
    -- JSON.
    goods_spec_list TEXT NOT NULL,
    received_price TEXT NOT NULL
  ) STRICT`,
])

/**
 * The subquery looks to the outer query for `science_articles.id`, so it works only where that
 * table is read under its own name.
 */
const ofReaders = (what: string) => `(SELECT ${what} FROM article_readers WHERE article_id = science_articles.id)`

/**
 * With earlier_views at 100 and three rows of readers, browsing_count is 103. A sum over no rows
 * is NULL and would turn the whole addition into NULL, hence the coalesce; count(*) gives 0 by
 * itself.
 */
const listed = `id, article_title, list_display_images,
  earlier_likes + ${ofReaders('coalesce(sum(likes), 0)')} AS like_count,
  earlier_forwards + ${ofReaders('coalesce(sum(forwards), 0)')} AS forward_count,
  earlier_views + ${ofReaders('count(*)')} AS browsing_count`

// The id settles the order of articles with the same create_time, so none changes places between
// two pages.
endpoint('GET /wxmini/article/public/getArticleList', { for: 'everybody' }, (_caller, sent) =>
  page<ScienceArticleRow>(
    sent,
    `SELECT ${listed} FROM science_articles WHERE article_type = ? ORDER BY create_time DESC, id DESC`,
    whole(sent.article_type, 1),
  ),
)

/**
 * Answers the id only if the article exists. Callers run it before they write, because OR IGNORE
 * in `noteReader` passes over a duplicate key but not over a broken foreign key.
 */
const needArticle = (id: unknown) =>
  db.one<{ id: string }>('SELECT id FROM science_articles WHERE id = ?', text(id))?.id ??
  refuse('没有找到这篇文章，可能已经下架。')

/**
 * A row that is already there stays as it is, with its likes and forwards, so this can run on
 * every visit and still counts a reader once.
 */
const noteReader = (article: string, { id }: Caller) =>
  db.run('INSERT OR IGNORE INTO article_readers (article_id, user_id) VALUES (?, ?)', article, id)

endpoint('POST /wxmini/article/public/getInformationById', { for: 'everybody' }, (caller, sent) => {
  const id = needArticle(sent.id)
  // Comes before the figures are read, so a first visit is already part of the browsing_count it
  // gets back. Visitors who aren't signed in leave no row and aren't counted.
  if (caller) noteReader(id, caller)
  const article = db.one<Omit<ScienceArticle, 'is_like'>>(
    `SELECT ${listed}, author_and_source, is_it_reposting, text_content, statement, share_pictures, author,
       author_profile_picture, create_time
     FROM science_articles WHERE id = ?`,
    id,
  )!
  // Having a row only means having read the article, so likes has to be 1 as well.
  const likes = 'SELECT 1 FROM article_readers WHERE article_id = ? AND user_id = ? AND likes = 1'
  return { ...article, is_like: !!db.one(likes, id, caller?.id ?? '') }
})

endpoint('POST /wxmini/article/public/isLikeClick', { for: 'user' }, (caller, sent) => {
  const id = needArticle(sent.id)
  noteReader(id, caller)
  // 1 - likes turns 0 into 1 and 1 into 0, and RETURNING tells the new value. On a first like
  // `noteReader` has just made the row with 0, so the update answers 1 and the like is confirmed;
  // the next call answers 0.
  const { likes } = db.one<{ likes: number }>(
    'UPDATE article_readers SET likes = 1 - likes WHERE article_id = ? AND user_id = ? RETURNING likes',
    id,
    caller.id,
  )!
  return likes ? '点赞成功' : '已取消点赞'
})

endpoint('POST /wxmini/article/public/isForwarded', { for: 'user', most: 10 }, (caller, sent) => {
  const id = needArticle(sent.id)
  noteReader(id, caller)
  // Each forward counts, unlike likes and views: one reader who forwards three times adds 3 to
  // forward_count.
  db.run('UPDATE article_readers SET forwards = forwards + 1 WHERE article_id = ? AND user_id = ?', id, caller.id)
  return null
})

endpoint('GET /wxmini/goods/public/detailsById', { for: 'everybody' }, (_caller, sent) => {
  // The column holds the specifications as JSON text, so the stored type differs from the one sent
  // out in this field.
  type Stored = Omit<RecommendedGoods, 'goods_spec_list'> & { goods_spec_list: string }
  const goods = db.one<Stored>(
    `SELECT goods_name, image, product_advantages, product_protection, is_it_free_shipping, goods_spec_list, received_price
     FROM recommended_goods WHERE id = ?`,
    text(sent.id),
  )
  if (!goods) return refuse('没有找到这件商品，可能已经下架。')
  // The parsed list comes after the spread and so replaces the text of the same name. The cast
  // checks nothing at run time.
  return { ...goods, goods_spec_list: JSON.parse(goods.goods_spec_list) as RecommendedSpec[] }
})

endpoint('GET /wxmini/user/public/getUserInfo', { for: 'everybody' }, (_caller, sent) => {
  const openId = text(sent.open_id)
  const user =
    openId && db.one<{ nickname: string }>('SELECT realname AS nickname FROM users WHERE third_party_code = ?', openId)
  // An empty open id skips the query and arrives here as an empty string, an unknown one as
  // undefined. `||` refuses both, where `??` would send the empty string out as an answer.
  return user || refuse('未找到该用户。', 400)
})
