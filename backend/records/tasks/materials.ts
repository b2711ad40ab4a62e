/*
 * Sets up the tables for merchants' groups of ready-made works, gives combinations out to takes
 * and counts how many are left. The shared state is combination_uses: a row there means that a
 * take holds a combination on one platform. handOutCombination adds that row, combinationOf reads
 * it and returnCombination removes it. freeCombinations looks further ahead, because open seats in
 * other tasks will need combinations too.
 */
import { roles } from '../../../contract/people/roles'
import type { DistributionGoods, MaterialProduct } from '../../../contract/tasks/materials'
import { taskStates as states } from '../../../contract/tasks/tasks'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { owned } from '../../core/owned'
import { containing, page, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { takesCounted, type StoredTask } from './tasks'

/**
 * Ready-made works that merchants keep in groups: a text with pictures or a video. A task hands each talent one
 * combination, and on one platform nobody publishes what somebody else has published there.
 */
schema('materials', [
  `CREATE TABLE material_products (
    id TEXT PRIMARY KEY,
    merchant_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    name TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX products_of_merchant ON material_products (merchant_id);
  CREATE TABLE material_combinations (
    id TEXT PRIMARY KEY,
    product_id TEXT NOT NULL REFERENCES material_products (id) ON DELETE CASCADE,
    -- 0 pictures, 1 a video.
    type INTEGER NOT NULL CHECK (type IN (0, 1)),
    copywriting_content TEXT NOT NULL,
    view_content TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX combinations_of_product ON material_combinations (product_id);
  CREATE TABLE combination_uses (
    combination_id TEXT NOT NULL REFERENCES material_combinations (id) ON DELETE CASCADE,
    platform INTEGER NOT NULL,
    take_id TEXT NOT NULL,
    PRIMARY KEY (combination_id, platform)
  ) STRICT;
  CREATE INDEX uses_by_take ON combination_uses (take_id)`,
])

/**
 * Fits only into queries on material_combinations, whose current row it refers to, and takes the
 * platform as its one parameter. A combination used on one platform is still unused on another.
 */
const unused = `NOT EXISTS (SELECT 1 FROM combination_uses WHERE combination_id = material_combinations.id AND platform = ?)`

/** Combinations that no work uses on the platform, without those that other tasks still have seats for. */
export function freeCombinations(productId: string, platform: number, exceptTask = '') {
  // With 10 unused combinations and one other task that employs 4, has no releases and has 1 seat
  // taken, 4 * max(0, 1) - 1 = 3 are spoken for and 7 are free. The seat taken isn't subtracted
  // again, as its combination is no longer among the unused. Without coalesce, a group that no
  // other task draws on would give null instead of its full count.
  const { free } = db.one<{ free: number }>(
    `SELECT (SELECT count(*) FROM material_combinations WHERE product_id = ? AND ${unused}) - coalesce(sum(
       employed_num * max((SELECT count(*) FROM task_releases WHERE task_id = tasks.id), 1) - ${takesCounted.seats}
     ), 0) AS free
     FROM tasks
     WHERE material_library_id = ? AND material_library_id <> '' AND platform = ? AND do_users_need_to_create = 0
       AND task_status IN (${states.audit}, ${states.approved}) AND id <> ?`,
    ...[productId, platform, productId, platform, exceptTask],
  )!
  // Other tasks can have more open seats than there are combinations left, which would make the
  // difference negative.
  return Math.max(free, 0)
}

/** Gives a talent's take a combination of its own, until `returnCombination`. */
export function handOutCombination({ material_library_id, platform }: StoredTask, takeId: string) {
  // The lowest unused id goes first. The primary key of combination_uses would reject a second use
  // on the same platform.
  const combination = db.one<{ id: string }>(
    `SELECT id FROM material_combinations WHERE product_id = ? AND ${unused} ORDER BY id LIMIT 1`,
    material_library_id,
    platform,
  )
  // With none left, no row is added, and the caller gets nothing unless the take already held a
  // combination.
  if (combination) db.insert('combination_uses', { combination_id: combination.id, platform, take_id: takeId })
  return combinationOf(takeId)
}

/**
 * Only the use is deleted. The combination itself stays and counts as unused on that platform
 * again.
 */
export const returnCombination = (takeId: string) => db.run('DELETE FROM combination_uses WHERE take_id = ?', takeId)

/** What a take has been given to publish. */
export const combinationOf = (takeId: string) =>
  db.one<{ type: number; copywriting_content: string; view_content: string }>(
    `SELECT type, copywriting_content, view_content FROM combination_uses
     JOIN material_combinations ON id = combination_id WHERE take_id = ?`,
    takeId,
  )

/** The name of the merchant's own group; nothing for somebody else's. */
export const productName = (merchantId: string, id: string) =>
  db.one<{ name: string }>('SELECT name FROM material_products WHERE id = ? AND merchant_id = ?', id, merchantId)?.name

const products = owned<Omit<MaterialProduct, 'no_use_combination'>>('material_products', 'merchant_id')

// The count depends on the platform sent along, so the same group can show different numbers for
// two platforms. It is queried anew for each group on the page.
endpoint('GET /materialModule/pageMaterialProducts', { for: roles.merchant }, (caller, sent) => {
  const found = products.of(caller).page(sent, 'SELECT id, name, create_time FROM mine ORDER BY id DESC')
  const free = (product: string) => freeCombinations(product, whole(sent.platform))
  return { ...found, records: found.records.map((product) => ({ ...product, no_use_combination: free(product.id) })) }
})

// SQLite receives a single backslash as the escape character, so a percent sign or underscore that
// follows one in the pattern is matched literally.
endpoint('GET /wxdistribution/distributionGoodsList', { for: 'user' }, (_caller, sent) =>
  page<DistributionGoods>(
    sent,
    "SELECT spec_id AS id, goods_name FROM shop_goods WHERE goods_name LIKE ? ESCAPE '\\' ORDER BY spec_id",
    containing(sent.search),
  ),
)
