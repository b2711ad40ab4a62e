/*
 * Records what customers do in the goods shop and answers the statistics drawn from it. Doings and
 * paid orders come in through the two hooks and become rows of shop_actions; on each insert the
 * triggers of the schema also keep the lasting counts of customers and of gifts taken. When
 * something is given back, the order's own row is corrected. Figures of today are read from the
 * actions themselves, those of all time from the counts, so a change to what counts as a customer
 * has to be made in both places.
 */
import type { CustomerSummary, ZeroBuyGoods } from '../../../contract/goods/shop'
import { yuan } from '../../core/cents'
import { now, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { kept } from '../../core/kept'
import { newId } from '../../core/ids'
import { statsPage } from '../../core/read'
import { schema } from '../../core/schema'
import { setting } from '../../core/setting'
import { whenCustomerDid, type DoingName } from '../customers/doings'
import { cameToNothing, whenGivenBack, whenOrder, type ShopOrder } from '../customers/shopOrders'

/** The goods shop in WeChat and what its customers do there. This app reads its figures only. */
schema('shop', [
  `CREATE TABLE shop_goods (
    spec_id TEXT PRIMARY KEY,
    goods_name TEXT NOT NULL,
    brand_name TEXT NOT NULL,
    file_src TEXT NOT NULL,
    -- How many are given away.
    free_stock INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE TABLE shop_actions (
    id TEXT PRIMARY KEY,
    customer_id TEXT NOT NULL,
    did TEXT NOT NULL CHECK (did IN ('look', 'order', 'draw', 'take free goods', 'open red packet')),
    spec_id TEXT REFERENCES shop_goods (spec_id),
    quantity INTEGER NOT NULL DEFAULT 0,
    cents INTEGER NOT NULL DEFAULT 0,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX shop_actions_at ON shop_actions (create_time)`,

  // Who has ever done what, and how many that are: counted as it happens, since nobody can wait for all of it to be read.
  `DROP INDEX shop_actions_at;
  CREATE INDEX shop_actions_since ON shop_actions (create_time, did, customer_id);
  CREATE INDEX shop_actions_of_customer ON shop_actions (customer_id, did, create_time);
  CREATE INDEX shop_actions_done ON shop_actions (did, create_time, spec_id, quantity, cents);
  CREATE INDEX bills_earned ON bills (movement, create_time, owner_id, money);
  ALTER TABLE shop_goods ADD COLUMN free_taken INTEGER NOT NULL DEFAULT 0;
  UPDATE shop_goods SET free_taken =
    (SELECT count(*) FROM shop_actions WHERE did = 'take free goods' AND spec_id = shop_goods.spec_id);
  CREATE TABLE shop_customers (
    did TEXT NOT NULL,
    customer_id TEXT NOT NULL,
    PRIMARY KEY (did, customer_id)
  ) STRICT, WITHOUT ROWID;
  CREATE TABLE shop_totals (did TEXT PRIMARY KEY, customers INTEGER NOT NULL) STRICT, WITHOUT ROWID;
  CREATE TRIGGER shop_customer_comes AFTER INSERT ON shop_customers BEGIN
    INSERT INTO shop_totals VALUES (NEW.did, 1) ON CONFLICT (did) DO UPDATE SET customers = customers + 1;
  END;
  INSERT INTO shop_customers
    SELECT did, customer_id FROM shop_actions
    UNION SELECT 'anything', customer_id FROM shop_actions
    UNION SELECT 'order again', customer_id FROM shop_actions WHERE did = 'order'
      GROUP BY customer_id HAVING min(create_time) < max(create_time);
  CREATE TRIGGER shop_customer_acts AFTER INSERT ON shop_actions BEGIN
    INSERT OR IGNORE INTO shop_customers VALUES (NEW.did, NEW.customer_id), ('anything', NEW.customer_id);
    INSERT OR IGNORE INTO shop_customers SELECT 'order again', NEW.customer_id WHERE NEW.did = 'order' AND EXISTS (
      SELECT 1 FROM shop_actions WHERE customer_id = NEW.customer_id AND did = 'order' AND create_time <> NEW.create_time);
    UPDATE shop_goods SET free_taken = free_taken + 1 WHERE NEW.did = 'take free goods' AND spec_id = NEW.spec_id;
  END`,

  // Without it the index on everybody's bills of a kind would be taken for those of one owner as well.
  'CREATE INDEX bills_of_owner ON bills (owner_id, account, movement, create_time)',

  // With all that is added up, so that nobody has to look up each bill for it; both, or one is taken for the other.
  `DROP INDEX bills_earned;
  DROP INDEX bills_of_owner;
  CREATE INDEX bills_earned ON bills (movement, create_time, owner_id, money, account);
  CREATE INDEX bills_of_owner ON bills (owner_id, account, movement, create_time, money)`,
])

/**
 * A doing without an entry here is not recorded. Orders are left out on purpose of this map: their
 * rows come from the paid order further down, and an entry for them would count them twice.
 */
const shopNames: Partial<Record<DoingName, string>> = {
  look: 'look',
  draw: 'draw',
  free: 'take free goods',
  redPacket: 'open red packet',
}

/** Goods that the shop has no longer are counted without their name. */
const onShelf = (id = '') =>
  db.one<{ spec_id: string }>('SELECT spec_id FROM shop_goods WHERE spec_id = ?', id)?.spec_id ?? null

// Each doing gets a new id, so the same customer doing the same thing again makes another row.
// Goods that are not on the shelf give a null spec_id, which the foreign key allows, where an
// unknown id would make the insert fail.
whenCustomerDid(({ id: customer_id }, doing, { goods, cents = 0 }) => {
  const did = shopNames[doing]
  if (did)
    db.insert('shop_actions', { id: newId(), customer_id, did, cents, spec_id: onShelf(goods?.id), create_time: now() })
})

// The row takes over the id of the order, by which `correct` finds it again; a second row for the
// same order would break the primary key. It is dated by the trade, not by the moment of
// recording, so it counts for the day of the trade.
whenOrder('paid', ({ id, customer_id, goods_id, quantity, receivable_cents: cents, trade_time }) =>
  db.insert('shop_actions', {
    id,
    customer_id,
    did: 'order',
    spec_id: onShelf(goods_id),
    quantity,
    cents,
    create_time: trade_time,
  }),
)
/** Nobody reads of what was given back among what sells best. */
function correct({ id, order_status_name: state, quantity, receivable_cents: cents }: ShopOrder) {
  // The row is kept even when nothing remains of the order: an order of 3 pieces goes to quantity
  // 0 and 0 cents and leaves the best sellers, but its customer still counts as one who has
  // ordered. The triggers act on inserts, so no count is raised a second time here.
  db.update('shop_actions', id, cameToNothing.includes(state) ? { quantity: 0, cents: 0 } : { quantity, cents })
}
whenGivenBack(correct)

/**
 * Other actions become NULL, which count(DISTINCT …) passes over, so one reading of the rows
 * yields several figures. The name is put into the SQL as it is, so it must be a fixed word of
 * this code and never something sent.
 */
const who = (did: string) => `count(DISTINCT iif(did = '${did}', customer_id, NULL))`

/**
 * The day compares as text: "2027-03-08 00:01:00" sorts after "2027-03-08", so today's rows pass
 * and yesterday's do not. Someone has come back if an order of today has an earlier one, of today
 * or any day before; two orders with the same time do not count. There is no GROUP BY, so a row
 * comes back even on a day without actions.
 */
const customersToday = kept('1m', () =>
  db.one<CustomerSummary>(
    `SELECT count(DISTINCT customer_id) AS active_customer_count,
      ${who('order')} AS order_customer_count,
      count(DISTINCT iif(did = 'order' AND EXISTS (
        SELECT 1 FROM shop_actions earlier WHERE earlier.customer_id = shop_actions.customer_id
          AND earlier.did = 'order' AND earlier.create_time < shop_actions.create_time
      ), customer_id, NULL)) AS repurchase_customer_count,
      ${who('draw')} AS turntable_join_count,
      ${who('take free goods')} AS zero_buy_join_count,
      ${who('open red packet')} AS red_packet_join_count
     FROM shop_actions WHERE create_time >= ? -- reads all: every minute`,
    today(),
  )!,
)

function customersEver(): CustomerSummary {
  const totals = db.all<{ did: string; customers: number }>('SELECT did, customers FROM shop_totals')
  // A row of shop_totals appears with the first customer who does the thing, so a missing one
  // means zero. "anything" and "order again" are written by the trigger alone and are no values of
  // `did` in shop_actions.
  const ever = (wanted: string) => totals.find(({ did }) => did === wanted)?.customers ?? 0
  return {
    active_customer_count: ever('anything'),
    order_customer_count: ever('order'),
    repurchase_customer_count: ever('order again'),
    turntable_join_count: ever('draw'),
    zero_buy_join_count: ever('take free goods'),
    red_packet_join_count: ever('open red packet'),
  }
}

// Whatever is not "today" gets the figures of all time. Those of today may be up to a minute old,
// the others are read afresh.
endpoint('POST /qelapi/statistics/customerSummary', { for: 'everybody' }, (_caller, sent) =>
  sent.date_type === 'today' ? customersToday() : customersEver(),
)

/** What the platform gives away in red packets each day, in yuan. */
const redPackets = {
  miniProgram: Number(setting('RED_PACKETS_IN_MINI_PROGRAM', '500')) * 100,
  app: Number(setting('RED_PACKETS_IN_APP', '300')) * 100,
}

endpoint('POST /qelapi/statistics/redPacketSummaryV2', { for: 'everybody' }, () => {
  // The mini program's packets are customers' actions, the app's are bills of the ledger, so each
  // has a sum of its own. A sum over no rows is NULL, hence the coalesce, without which the
  // subtraction below would start from null on a quiet morning.
  const given = db.one<{ miniProgram: number; app: number }>(
    `SELECT
      (SELECT coalesce(sum(cents), 0) FROM shop_actions WHERE did = 'open red packet' AND create_time >= ?) AS miniProgram,
      (SELECT coalesce(sum(money), 0) FROM bills WHERE movement = 'earn by redPacket' AND create_time >= ?) AS app -- reads all: of today`,
    today(),
    today(),
  )!
  // Each remainder stops at zero by itself, but the total given is not capped: 60150 cents in the
  // mini program against 50000 a day leave 0.00 there, while 601.50 is shown as given and the
  // app's remainder is untouched.
  return {
    today_distribute_amount: yuan(given.miniProgram + given.app),
    mini_remain_amount: yuan(Math.max(0, redPackets.miniProgram - given.miniProgram)),
    app_remain_amount: yuan(Math.max(0, redPackets.app - given.app)),
  }
})

// spec_id decides between gifts taken equally often, so that pages do not overlap. The ranks are
// numbered after goods without free stock are left out and so have no gaps. With 100 to give and
// 120 taken, 0 remain.
endpoint('POST /qelapi/statistics/zeroGoodsRank', { for: 'everybody' }, (_caller, sent) =>
  statsPage<ZeroBuyGoods>(
    sent,
    `SELECT row_number() OVER (ORDER BY free_taken DESC, spec_id) AS rank, goods_name, file_src AS goods_image,
      free_taken AS received_count, max(0, free_stock - free_taken) AS remain_stock_num
     FROM shop_goods WHERE free_stock > 0 ORDER BY rank`,
  ),
)
