/*
 * Keeps goods and their styles in two tables, opens the goods to the app's general form requests
 * under a code, and gives other modules lookups and a sales counter. The prices of styles are
 * stored in cents: specOf hands them out like that, while specsOf turns them into yuan for the
 * app. The guiding_price of the goods themselves is text and passes through unchanged.
 */
import type { GoodsSpec, MallGoods } from '../../../contract/goods/mall'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { schema } from '../../core/schema'
import { table } from '../forms/tables'

/** Goods of the app's own shop, each in one or several styles. The platform's staff put them on sale. */
schema('mall', [
  `CREATE TABLE mall_goods (
    id TEXT PRIMARY KEY,
    create_time TEXT NOT NULL,
    product_name TEXT NOT NULL,
    product_main_image TEXT NOT NULL,
    product_rotation_chart TEXT NOT NULL DEFAULT '',
    product_detail_diagram TEXT NOT NULL DEFAULT '',
    guiding_price TEXT NOT NULL,
    commodity_commission_ratio INTEGER NOT NULL DEFAULT 0,
    sales_volume INTEGER NOT NULL DEFAULT 0,
    source INTEGER NOT NULL DEFAULT 1,
    default_specification TEXT NOT NULL DEFAULT '',
    feedback_requirements_materials TEXT NOT NULL DEFAULT '',
    state TEXT NOT NULL DEFAULT '1'
  ) STRICT;
  CREATE TABLE goods_specs (
    id TEXT PRIMARY KEY,
    product_id TEXT NOT NULL REFERENCES mall_goods (id) ON DELETE CASCADE,
    form_name TEXT NOT NULL,
    cents INTEGER NOT NULL CHECK (cents > 0),
    guide_cents INTEGER NOT NULL,
    specification_drawing TEXT NOT NULL
  ) STRICT;
  CREATE INDEX specs_of_goods ON goods_specs (product_id)`,
])

table('JQSPGL', {
  table: 'mall_goods',
  columns: [
    'create_time',
    'product_name',
    'product_main_image',
    'product_rotation_chart',
    'product_detail_diagram',
    'guiding_price',
    'commodity_commission_ratio',
    'sales_volume',
    'source',
    'default_specification',
    'feedback_requirements_materials',
    'state',
  ],
  // The table has no column for a user, so there is no owner to name.
  owner: () => ({}),
  open: true,
  ranks: ['sales_volume', 'commodity_commission_ratio'],
})

export const mallGoods = (id: string) => db.one<MallGoods>('SELECT * FROM mall_goods WHERE id = ?', id)

/** Pieces that come back are counted off again. */
export const countSold = (goodsId: string, pieces: number) =>
  void db.run('UPDATE mall_goods SET sales_volume = sales_volume + ? WHERE id = ?', pieces, goodsId)

export interface StoredSpec {
  id: string
  product_id: string
  form_name: string
  cents: number
  guide_cents: number
  specification_drawing: string
}

/**
 * Gives the row as stored, with prices in cents to reckon with and the product_id that tells which
 * goods the style belongs to.
 */
export const specOf = (id: string) => db.one<StoredSpec>('SELECT * FROM goods_specs WHERE id = ?', id)

/**
 * Leaves product_id out and renames the prices: cents of 1880 become an internal_purchase_price of
 * 18.80. Ordering by id keeps the styles in a steady order, and goods without styles give an empty
 * list.
 */
export const specsOf = (goodsId: string) =>
  db
    .all<StoredSpec>('SELECT * FROM goods_specs WHERE product_id = ? ORDER BY id', goodsId)
    .map(({ cents, guide_cents, id, form_name, specification_drawing }): GoodsSpec => ({
      id,
      form_name,
      specification_drawing,
      internal_purchase_price: yuan(cents),
      guide_price: yuan(guide_cents),
    }))
