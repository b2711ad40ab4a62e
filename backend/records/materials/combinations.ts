import { usageStates as states, type Combination, type UsageState } from '../../../contract/materials'
import { taskTypes, taskStates } from '../../../contract/tasks/tasks'
import { db } from '../../core/database'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { takesCounted, type StoredTask } from '../tasks/tasks'

/**
 * Ready-made works that merchants keep in groups: a text with pictures or a video. A task hands each talent one
 * combination, and on one platform nobody publishes what somebody else has published there. What a talent was given
 * is written down with their take, so it stays whatever becomes of the group.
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

  `CREATE TABLE materials (
    id TEXT PRIMARY KEY,
    merchant_id TEXT NOT NULL,
    product_id TEXT NOT NULL REFERENCES material_products (id) ON DELETE CASCADE,
    type INTEGER NOT NULL CHECK (type IN (0, 1, 2)),
    material_content TEXT NOT NULL,
    copy_name TEXT NOT NULL DEFAULT '',
    resume_name TEXT NOT NULL,
    resume_avatar TEXT NOT NULL,
    create_time TEXT NOT NULL,
    update_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX materials_of_product ON materials (product_id, type);
  CREATE TABLE combinations (
    id TEXT PRIMARY KEY,
    merchant_id TEXT NOT NULL,
    product_id TEXT NOT NULL REFERENCES material_products (id) ON DELETE CASCADE,
    combination_name TEXT NOT NULL DEFAULT '',
    copywriting_content TEXT NOT NULL,
    type INTEGER NOT NULL CHECK (type IN (0, 1)),
    view_id TEXT NOT NULL DEFAULT '',
    view_content TEXT NOT NULL,
    -- Who has added the two halves, as JSON: they may be gone by now.
    copy_source TEXT NOT NULL,
    view_source TEXT NOT NULL,
    create_time TEXT NOT NULL,
    update_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX combinations_in_product ON combinations (product_id);
  INSERT INTO combinations SELECT made.id, merchant_id, product_id, '', copywriting_content, type, '', view_content, '{}', '{}',
    made.create_time, made.create_time FROM material_combinations AS made JOIN material_products ON material_products.id = product_id;
  CREATE TABLE taken_combinations (
    take_id TEXT PRIMARY KEY,
    combination_id TEXT NOT NULL,
    platform INTEGER NOT NULL,
    type INTEGER NOT NULL,
    copywriting_content TEXT NOT NULL,
    view_content TEXT NOT NULL,
    UNIQUE (combination_id, platform)
  ) STRICT;
  INSERT INTO taken_combinations SELECT take_id, combination_id, platform, type, copywriting_content, view_content
    FROM combination_uses JOIN material_combinations ON id = combination_id;
  DROP TABLE combination_uses;
  DROP TABLE material_combinations`,
])
limited('materials', { of: 'product_id', most: 2000, full: '每件商品最多保存2000份素材，请先删除不用的。' })
limited('material_products', { of: 'merchant_id', most: 2000, full: '最多保存2000件商品的素材，请先删除不用的。' })

export interface StoredCombination extends Omit<Combination, 'material_product_id' | 'usage_status'> {
  merchant_id: string
  product_id: string
  copy_source: string
  view_source: string
  create_time: string
}

/** How a combination stands on a platform, or on any when none is named. The talent who has handed in has published it. */
export const usage = (platform: number) => `coalesce((
  SELECT min(iif(feedback_time IS NULL, ${states.waiting}, ${states.used}))
  FROM taken_combinations JOIN takes ON takes.id = take_id
  WHERE combination_id = combinations.id ${platform ? `AND platform = ${Math.trunc(platform)}` : ''}
), ${states.unused})`

const unused = 'NOT EXISTS (SELECT 1 FROM taken_combinations WHERE combination_id = combinations.id AND platform = ?)'

/** Less than none: tasks still have seats for more than there are. */
function left(productId: string, platform: number, exceptTask = '') {
  return db.one<{ free: number }>(
    `SELECT (SELECT count(*) FROM combinations WHERE product_id = ? AND ${unused}) - coalesce(sum(
       employed_num * max((SELECT count(*) FROM task_releases WHERE task_id = tasks.id), 1) - ${takesCounted.seats}
     ), 0) AS free
     FROM tasks
     WHERE material_library_id = ? AND material_library_id <> '' AND platform = ?
       AND task_type = ${taskTypes.announcement} AND do_users_need_to_create = 0
       AND task_status IN (${taskStates.audit}, ${taskStates.approved}) AND id <> ?`,
    productId,
    platform,
    productId,
    platform,
    exceptTask,
  )!.free
}

/** Combinations that no work uses on the platform, without those that other tasks still have seats for. */
export const freeCombinations = (productId: string, platform: number, exceptTask = '') =>
  Math.max(left(productId, platform, exceptTask), 0)

/** How many combinations tasks count on that the group doesn't have. */
export const missing = (productId: string) =>
  db
    .all<{ platform: number }>(
      `SELECT DISTINCT platform FROM tasks WHERE material_library_id = ? AND material_library_id <> ''
         AND task_type = ${taskTypes.announcement} AND task_status IN (${taskStates.audit}, ${taskStates.approved})`,
      productId,
    )
    .reduce((sum, { platform }) => sum + Math.max(-left(productId, platform), 0), 0)

export const hasCombination = ({ material_library_id, platform }: StoredTask) =>
  !!db.one(`SELECT 1 FROM combinations WHERE product_id = ? AND ${unused} LIMIT 1`, material_library_id, platform)

/** Gives a talent's take a combination of its own, until `returnCombination`. Answers whether there was one. */
export const handOutCombination = ({ material_library_id, platform }: StoredTask, takeId: string) =>
  !!db.run(
    `INSERT INTO taken_combinations SELECT ?, id, ?, type, copywriting_content, view_content FROM combinations
     WHERE product_id = ? AND ${unused} ORDER BY id LIMIT 1`,
    takeId,
    platform,
    material_library_id,
    platform,
  )

export const returnCombination = (takeId: string) => db.run('DELETE FROM taken_combinations WHERE take_id = ?', takeId)

/** What a take has been given to publish. */
export const combinationOf = (takeId: string) =>
  db.one<{ type: number; copywriting_content: string; view_content: string }>(
    'SELECT type, copywriting_content, view_content FROM taken_combinations WHERE take_id = ?',
    takeId,
  )

export interface UsageCount {
  usage_status: UsageState
  total: number
}

export function usageCounts(productId: string, platform: number): UsageCount[] {
  const counted = db.all<UsageCount>(
    `SELECT ${usage(platform)} AS usage_status, count(*) AS total FROM combinations WHERE product_id = ? GROUP BY 1`,
    productId,
  )
  // The pages keep the count of a state that isn't named.
  return Object.values(states).map(
    (state) => counted.find(({ usage_status }) => usage_status === state) ?? { usage_status: state, total: 0 },
  )
}
