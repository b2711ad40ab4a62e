/*
 * Creates the tables of goods, their packages, single items and notes, and answers the requests
 * that browse them. A detail request reads the goods, picks the package asked for or else the
 * first by id, and turns stored cents into yuan as the answer is built. Paid shop orders come in
 * through a hook that moves sales and stock in the same tables, so later answers show them. Links
 * and code pictures join the goods id with the caller's id.
 */
import {
  tenfold,
  type CommissionGoods,
  type Earning,
  type GoodsCategory,
  type GoodsNote,
  type PackedItem,
  type SingleItemTexts,
  type SuiteDetail,
  type SuiteTexts,
  type CommissionSize,
} from '../../../contract/goods/library'
import type { StatsList } from '../../../contract/envelope'
import { app } from '../../core/app'
import { beside } from '../../core/beside'
import type { Caller } from '../../core/caller'
import { partOf, yuan } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { containing, statsPage, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { setting } from '../../core/setting'
import type { ShopGoods } from '../customers/doings'
import { whenOrder } from '../customers/shopOrders'

/** What the goods shop offers for a commission: goods in packages of single items, and what people write about them. */
schema('goodsLibrary', [
  `CREATE TABLE goods_categories (
    id INTEGER PRIMARY KEY,
    parent_id INTEGER NOT NULL DEFAULT -1,
    name TEXT NOT NULL
  ) STRICT;
  CREATE TABLE commission_goods (
    id TEXT PRIMARY KEY,
    category_id INTEGER NOT NULL,
    category_two INTEGER NOT NULL DEFAULT 0,
    goods_name TEXT NOT NULL,
    image TEXT NOT NULL DEFAULT '',
    goods_level INTEGER NOT NULL DEFAULT 0,
    actual_sales_svolume INTEGER NOT NULL DEFAULT 0,
    activities TEXT NOT NULL DEFAULT '{}'
  ) STRICT;
  CREATE TABLE goods_suites (
    id TEXT PRIMARY KEY,
    goods_id TEXT NOT NULL REFERENCES commission_goods (id) ON DELETE CASCADE,
    suite_name TEXT NOT NULL,
    cents INTEGER NOT NULL,
    market_cents INTEGER NOT NULL,
    commission_percent INTEGER NOT NULL,
    stock_num INTEGER NOT NULL,
    recharge_cents INTEGER NOT NULL DEFAULT 0,
    efficacy TEXT NOT NULL DEFAULT '',
    selling_point TEXT NOT NULL DEFAULT '',
    package_usage_and_dosage TEXT NOT NULL DEFAULT '',
    contents TEXT NOT NULL DEFAULT '{}'
  ) STRICT;
  CREATE INDEX suites_of_goods ON goods_suites (goods_id);
  CREATE TABLE single_items (
    id TEXT PRIMARY KEY,
    goods_id TEXT NOT NULL,
    goods_name TEXT NOT NULL,
    image TEXT NOT NULL DEFAULT '',
    goods_level INTEGER NOT NULL DEFAULT 0,
    cents INTEGER NOT NULL,
    product_advantages TEXT NOT NULL DEFAULT '',
    product_ingredients TEXT NOT NULL DEFAULT '',
    applicable TEXT NOT NULL DEFAULT '',
    product_endorsement TEXT NOT NULL DEFAULT '',
    usage_dosage TEXT NOT NULL DEFAULT ''
  ) STRICT;
  CREATE TABLE goods_notes (
    id TEXT PRIMARY KEY,
    goods_id TEXT NOT NULL REFERENCES commission_goods (id) ON DELETE CASCADE,
    title TEXT NOT NULL,
    upload_type INTEGER NOT NULL,
    is_admin INTEGER NOT NULL,
    text_content TEXT NOT NULL,
    view_content TEXT NOT NULL,
    cover_sheet TEXT NOT NULL,
    release_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX notes_of_goods ON goods_notes (goods_id, release_time)`,
  // Orders used to know their goods by the name alone.
  `UPDATE customer_orders SET goods_id = coalesce((SELECT id FROM commission_goods WHERE goods_name = order_goods), '')
     WHERE goods_id = ''`,
])

endpoint('POST /qelapi/goodsCategory/categoryList', { for: 'everybody' }, () => {
  const all = db.all<GoodsCategory & { parent_id: number }>('SELECT * FROM goods_categories ORDER BY id')
  // Gives the categories right below one parent, without their parent_id. It is used for two
  // levels: the roots, whose parent is -1, and their children. A category below a child does not
  // appear in the answer, and a root without children gets an empty list.
  const under = (id: number) => all.filter(({ parent_id }) => parent_id === id).map(({ id, name }) => ({ id, name }))
  return { list: under(-1).map((category) => ({ ...category, children: under(category.id) })) }
})

type ListedRow = Omit<CommissionGoods, 'retail_price'> & { cents: number }

// Each goods row is listed once, with its package of the smallest id; goods without a package drop
// out through the JOIN. A category of 0 sets no limit: 0 IN (0, 7) is true for goods of category
// 7, while 5 IN (0, 7) is not. The three values after the query fill its question marks in order.
endpoint(
  'POST /qelapi/goods/newCommissionGoodsList',
  { for: 'everybody' },
  (_caller, sent): StatsList<CommissionGoods> => {
    const [category, second] = [whole(sent.category_id), whole(sent.category_two)]
    const { list, total } = statsPage<ListedRow>(
      sent,
      `SELECT commission_goods.id AS goods_id, goods_suites.id AS suite_id, goods_name, image, goods_level, cents,
      efficacy, selling_point, package_usage_and_dosage
     FROM commission_goods JOIN goods_suites ON goods_suites.id = (SELECT min(id) FROM goods_suites WHERE goods_id = commission_goods.id)
     WHERE goods_name LIKE ? ESCAPE '\\' AND ? IN (0, category_id) AND ? IN (0, category_two) ORDER BY commission_goods.id`,
      containing(sent.name),
      category,
      second,
    )
    return { list: list.map(({ cents, ...goods }) => ({ ...goods, retail_price: yuan(cents) })), total }
  },
)

interface Goods {
  id: string
  goods_name: string
  image: string
  goods_level: CommissionSize
  actual_sales_svolume: number
  activities: string
}
/**
 * A row of goods_suites. Amounts are whole cents and have to pass through yuan before they are
 * sent.
 */
export interface Suite extends SuiteTexts {
  id: string
  goods_id: string
  suite_name: string
  cents: number
  market_cents: number
  commission_percent: number
  stock_num: number
  recharge_cents: number
  /** How many of which single item. */
  contents: string
}

export const goodsOf = (id: unknown) => db.one<Goods>('SELECT * FROM commission_goods WHERE id = ?', text(id))
/**
 * The order matters: the first row is the package that suiteOf falls back to, and the same one
 * that the goods list prices and paid orders draw on by min(id).
 */
export const suitesOf = (goodsId: string) =>
  db.all<Suite>('SELECT * FROM goods_suites WHERE goods_id = ? ORDER BY id', goodsId)
/**
 * An id that is empty, unknown or of other goods gives the first package instead of an error,
 * because the search covers just the packages of these goods. Goods must have at least one
 * package, as the callers read the result without a check.
 */
export const suiteOf = (goods: Goods, id: unknown) => {
  const suites = suitesOf(goods.id)
  return suites.find((suite) => suite.id === text(id)) ?? suites[0]!
}

/** What the shop sells, by its id or its name, at the price of the smallest package. */
export const offeredGoods = (idOrName: string) =>
  db.one<ShopGoods>(
    `SELECT id, goods_name AS name, image, (SELECT cents FROM goods_suites WHERE goods_id = commission_goods.id ORDER BY id LIMIT 1) AS cents
     FROM commission_goods WHERE ? IN (id, goods_name)`,
    idOrName,
  )

/** So many packages are delivered to the shop before it has none left. */
const delivered = 300

// "Sold" stands beside them everywhere, and what is left beside their packages.
whenOrder('paid', ({ goods_id, quantity }) => {
  // Goods that are not in the library match no row, so such an order changes nothing in either
  // statement.
  db.run('UPDATE commission_goods SET actual_sales_svolume = actual_sales_svolume + ? WHERE id = ?', quantity, goods_id)
  // The stock goes down only while more is left than was bought, so it does not reach 0 here. With
  // 5 left, an order of 2 leaves 3, but an order of 5 takes the other branch and gives 305.
  // Quantity is passed twice, for the comparison and for the subtraction.
  db.run(
    `UPDATE goods_suites SET stock_num = CASE WHEN stock_num > ? THEN stock_num - ? ELSE stock_num + ${delivered} END
     WHERE id = (SELECT min(id) FROM goods_suites WHERE goods_id = ?)`,
    quantity,
    quantity,
    goods_id,
  )
})

/**
 * Takes the full commission as a percentage. Times 100 it becomes hundredths of a percent for
 * partOf, so 20 is passed as 2000. For the talent the rate is divided by tenfold, not the finished
 * amount, so both amounts are worked out from the price itself.
 */
export const earningOf = (cents: number, percent: number): Earning => ({
  talent_commission_amount: yuan(partOf(cents, (percent * 100) / tenfold)),
  talent_commission_percent: `${percent / tenfold}`,
  full_commission_amount: yuan(partOf(cents, percent * 100)),
  full_commission_percent: `${percent}`,
})

type SingleItem = SingleItemTexts & {
  id: string
  goods_id: string
  goods_name: string
  image: string
  goods_level: CommissionSize
  cents: number
}
const singleItem = (id: string) => db.one<SingleItem>('SELECT * FROM single_items WHERE id = ?', id)

/**
 * Turns one entry of a package's contents into a list of one or none, so that flatMap leaves out
 * an item that has no row. Contents of {"a": 2, "b": 1} with no row for b give a single entry with
 * a spec_count of 2.
 */
const packed = ([id, spec_count]: [string, number]): PackedItem[] => {
  const item = singleItem(id)
  if (!item) return []
  const { goods_id, goods_name, image, cents } = item
  return [{ spec: { id, goods_id, goods_name, image, retail_price: yuan(cents) }, spec_count }]
}

function suiteDetail({ cents, market_cents, commission_percent, contents, ...suite }: Suite): SuiteDetail {
  const { efficacy, selling_point, package_usage_and_dosage } = suite
  return {
    retail_price: yuan(cents),
    market_price: yuan(market_cents),
    ...earningOf(cents, commission_percent),
    installationlist: { efficacy, selling_point, package_usage_and_dosage },
    specAccesses: Object.entries(JSON.parse(contents) as Record<string, number>).flatMap(packed),
  }
}

endpoint('POST /qelapi/goods/newCommissionGoodsDetail', { for: 'everybody' }, (_caller, sent) => {
  const goods = goodsOf(sent.goods_id)
  if (!goods) return {}
  const { goods_name, image, actual_sales_svolume } = goods
  // The price for goods_info is taken from this package too, so both parts of the answer agree
  // whichever package was picked.
  const suite_info = suiteDetail(suiteOf(goods, sent.suite_id))
  return { goods_info: { goods_name, image, actual_sales_svolume, retail_price: suite_info.retail_price }, suite_info }
})

endpoint('POST /qelapi/goods/commissionGoodsSpecDetail', { for: 'everybody' }, (_caller, sent) => {
  const item = singleItem(text(sent.spec_id))
  if (!item) return {}
  // The ids and the cents are taken out by name so that they stay out of product_info, which gets
  // whatever is left of the row. As the row is read with SELECT *, a column added to single_items
  // would be sent along unless it is named here.
  const { id: _id, goods_id: _goods, cents: _cents, goods_name, image, goods_level, ...product_info } = item
  return { goods_info: { goods_name, image, goods_level }, spec_info: { name: goods_name }, product_info }
})

endpoint('POST /qelapi/goods/commissionGoodsDetail', { for: 'everybody' }, (_caller, sent) => {
  const goods = goodsOf(sent.goods_id)
  // Unknown goods give null here, while the two detail requests above answer with an empty object.
  if (!goods) return null
  const { id: suite_id, cents, commission_percent } = suiteOf(goods, sent.suite_id)
  const { id: goods_id, goods_name, image, actual_sales_svolume } = goods
  return {
    goods_id,
    suite_id,
    goods_name,
    image,
    actual_sales_svolume,
    retail_price: yuan(cents),
    ...earningOf(cents, commission_percent),
  }
})

type NoteRow = Omit<GoodsNote, 'content'> & { text_content: string; view_content: string }

/** A post that is passed on in the timeline opens a web page of this server. Here, the app shows it. */
app.get('/stats/web/index.html', (c) =>
  c.html(`<script>location.replace('/pages_mine/commodityLibrary/note?' + location.hash.split('?')[1])</script>`),
)

// Either id is enough: the goods id brings the notes of those goods, a note's own id brings that
// note, and the keyword narrows both. The parentheses keep the two OR pairs apart. Notes of the
// same release time are ordered by id, so that pages do not shuffle them.
endpoint('POST /qelapi/goods/experienceList', { for: 'everybody' }, (_caller, sent): StatsList<GoodsNote> => {
  const { list, total } = statsPage<NoteRow>(
    sent,
    `SELECT id, title, upload_type, is_admin, text_content, view_content, cover_sheet, release_time FROM goods_notes
     WHERE (goods_id = ? OR id = ?) AND (title LIKE ? ESCAPE '\\' OR text_content LIKE ? ESCAPE '\\') ORDER BY release_time DESC, id`,
    text(sent.goods_id),
    text(sent.id),
    containing(sent.keyword),
    containing(sent.keyword),
  )
  // The files are stored as one text with commas between them. Splitting an empty text gives one
  // empty entry, which the filter removes, so a note without files gets an empty list.
  const read = ({ text_content, view_content, ...note }: NoteRow): GoodsNote => ({
    ...note,
    content: { text_content, view_content: view_content.split(',').filter(Boolean) },
  })
  return { list: list.map(read), total }
})

const shop = setting('GOODS_SHOP_URL', 'https://shop.tarvo.example')

/** The address of goods in the shop. Whoever buys by it counts for the user who has passed it on. */
const addressOf = (goodsId: string, userId: string) =>
  `${shop}/packageShop/pages/product/product?${new URLSearchParams({ id: goodsId, d: userId })}`

endpoint('POST /qelapi/goods/getGoodsLink', { for: 'user' }, (caller, sent) => {
  // The d part may be missing or empty and is dropped, since addressOf puts in the caller's id. A
  // path that does not fit leaves goodsId empty, so it is refused by the same lookup as goods that
  // do not exist.
  const [, goodsId = ''] = /^packageShop\/pages\/product\/product\?id=(\d+)(&d=\w*)?$/.exec(text(sent.path)) ?? []
  return { link: addressOf(goodsOf(goodsId)?.id ?? refuse('商品已下架，无法获取链接。', 400), caller.id) }
})

/**
 * Serves as the prepare step of the request below, whose handler receives the picture as its last
 * argument. The address is worked out first, so unknown goods are refused before a picture is
 * asked for.
 */
const drawGoodsCode = (caller: Caller, sent: { goods_id?: unknown }) =>
  beside(caller.id, 'codePicture', addressOf(goodsOf(sent.goods_id)?.id ?? refuse('商品已下架', 400), caller.id))

endpoint(
  'POST /qelapi/goods/createGoodsCode',
  { for: 'user', most: 30, prepare: drawGoodsCode },
  (_caller, _sent, _phone, image: string) => ({ image }),
)
