/*
 * Keeps ready-made posts for sharing and tells how often each has been used. Lists go through
 * `read`, which turns a stored row into what the page shows: category names from the two tables of
 * options, media split into addresses, the count of uses and the goods with price and commission.
 * A use is stored per post, user and day, and `usesOf` adds those rows to a starting number kept
 * with the post. The same function tells whether a post still exists, which both requests that
 * name a post check first.
 */
import type { MaterialOption, MomentsMaterial } from '../../../contract/goods/library'
import { noEnterpriseWeChat } from '../../../contract/partners/accounts'
import { yuan } from '../../core/cents'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { containing, page, text } from '../../core/read'
import { schema } from '../../core/schema'
import { noteShared } from '../boss/wages'
import { hasEnterpriseWeChat } from '../partners/enterpriseWeChat'
import { earningOf, goodsOf, suiteOf } from './library'

/** Posts for the timeline of WeChat that the platform has written, about goods or about its articles. */
schema('moments', [
  `CREATE TABLE moments_materials (
    id TEXT PRIMARY KEY,
    material_type TEXT NOT NULL,
    category TEXT NOT NULL DEFAULT '',
    copywriting TEXT NOT NULL DEFAULT '',
    copywriting_text TEXT NOT NULL DEFAULT '',
    official_account_link TEXT NOT NULL DEFAULT '',
    official_account_title TEXT NOT NULL DEFAULT '',
    official_account_cover TEXT NOT NULL DEFAULT '',
    official_account_desc TEXT NOT NULL DEFAULT '',
    official_account_name TEXT NOT NULL DEFAULT '',
    media TEXT NOT NULL DEFAULT '',
    goods_id TEXT NOT NULL DEFAULT '',
    release_time TEXT NOT NULL,
    used_before INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE TABLE moments_uses (
    material_id TEXT NOT NULL REFERENCES moments_materials (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    day TEXT NOT NULL,
    PRIMARY KEY (material_id, user_id, day)
  ) STRICT, WITHOUT ROWID`,
])

const types: MaterialOption[] = [
  { value: '2', name: '商品素材', sort: 1 },
  { value: '1', name: '公众号素材', sort: 2 },
]
/**
 * Keyed by `material_type`. The same value means different things under each key: '1' is industry
 * news for articles but new goods for goods posts, so a category can't be named without its type.
 */
const categories: Record<string, MaterialOption[]> = {
  1: [
    { value: '1', name: '行业资讯', sort: 1 },
    { value: '2', name: '带货技巧', sort: 2 },
  ],
  2: [
    { value: '1', name: '新品种草', sort: 1 },
    { value: '2', name: '限时优惠', sort: 2 },
    { value: '3', name: '买家好评', sort: 3 },
  ],
}
/**
 * An unknown value gives an empty name instead of failing.
 */
const nameOf = (options: MaterialOption[], value: string) =>
  options.find((option) => option.value === value)?.name ?? ''

endpoint('GET /tarvoPartner/public/momentsMaterials/options', { for: 'everybody' }, () => ({
  material_type_list: types,
  material_category_list: categories[1]!,
  product_material_category_list: categories[2]!,
}))

interface Stored extends Omit<MomentsMaterial, 'media' | 'media_list' | 'used_count' | 'goods'> {
  category: string
  media: string
  goods_id: string
  release_time: string
  used_before: number
}

/**
 * The bare `id` in the inner query is the one of the outer row, since `moments_uses` has no such
 * column. A post that starts with 120 and has 3 stored uses gives 123; an id without a post gives
 * undefined, which callers take as withdrawn.
 */
const usesOf = (id: string) =>
  db.one<{ uses: number }>(
    'SELECT used_before + (SELECT count(*) FROM moments_uses WHERE material_id = id) AS uses FROM moments_materials WHERE id = ?',
    id,
  )?.uses

/**
 * Null when the goods can't be found, as for posts that are about an article. Price and commission
 * are worked out at each reading, so they follow the goods and not the day the post was written.
 */
function goodsIn(goodsId: string) {
  const goods = goodsOf(goodsId)
  if (!goods) return null
  const { cents, commission_percent, selling_point } = suiteOf(goods, '')
  // The two talent fields leave under other names below; whatever else `earningOf` gives is passed
  // on unchanged.
  const { talent_commission_amount, talent_commission_percent, ...full } = earningOf(cents, commission_percent)
  return {
    tarvo_goods_id: goods.id,
    image: goods.image,
    name: goods.goods_name,
    subtitle: selling_point.split('\n')[0]!,
    price: yuan(cents),
    commission_rate: talent_commission_percent,
    commission: talent_commission_amount,
    ...full,
  }
}

/**
 * `used_before` is taken out by name so that the spread below doesn't send it along with the count
 * that already includes it.
 */
function read({ category, media, goods_id, release_time, used_before: _before, ...material }: Stored): MomentsMaterial {
  const name = nameOf(categories[material.material_type] ?? [], category)
  const isProduct = material.material_type === '2'
  // Splitting an empty text gives one empty entry, which the filter drops, so a post without media
  // has an empty list.
  const addresses = media.split(',').filter(Boolean)
  return {
    ...material,
    material_type_name: nameOf(types, material.material_type),
    material_category_name: isProduct ? '' : name,
    product_material_category_name: isProduct ? name : '',
    media: addresses,
    media_list: addresses.map((src) => ({ src, type: /\.mp4$/.test(src) ? 2 : 1 })),
    release_time_text: release_time.slice(0, 16),
    used_count: usesOf(material.id) ?? 0,
    goods: goodsIn(goods_id),
  }
}

endpoint('POST /tarvoPartner/public/momentsMaterials/pageList', { for: 'everybody' }, (_caller, sent) => {
  const type = text(sent.material_type)
  // The page sends the category in a different field for goods posts than for articles.
  const category = text(type === '2' ? sent.product_material_category : sent.material_category)
  const words = containing(sent.keyword)
  // An empty category satisfies `? IN ('', category)` for every row, so it means all categories of
  // the type. The id breaks ties between equal release times, which keeps the pages stable.
  const found = page<Stored>(
    sent,
    `SELECT * FROM moments_materials WHERE material_type = ? AND ? IN ('', category)
      AND (copywriting_text LIKE ? ESCAPE '\\' OR official_account_title LIKE ? ESCAPE '\\') ORDER BY release_time DESC, id`,
    type,
    category,
    words,
    words,
  )
  return { ...found, records: found.records.map(read) }
})

endpoint('POST /tarvoPartner/public/momentsMaterials/useCount', { for: 'user' }, (caller, sent) => {
  const id = text(sent.id)
  if (usesOf(id) === undefined) refuse('这条素材已下架。', 400)
  if (db.one("SELECT 1 FROM moments_materials WHERE id = ? AND material_type = '1'", id)) noteShared(caller, 'article')
  // The primary key covers post, user and day, so a second use on the same day is ignored and the
  // answer below stays as it was.
  db.run('INSERT OR IGNORE INTO moments_uses VALUES (?, ?, ?)', id, caller.id, today())
  return usesOf(id)!
})

endpoint('POST /tarvoPartner/public/momentsMaterials/shareToMoments', { for: 'user' }, (caller, sent) => {
  // Checks alone: nothing is stored here, and a null answer tells the page that it may go on.
  if (usesOf(text(sent.id)) === undefined) refuse('这条素材已下架。', 400)
  if (!hasEnterpriseWeChat(caller)) refuse(noEnterpriseWeChat, 400)
  return null
})
