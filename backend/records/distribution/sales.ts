/*
 * Records what is sold through influencers' links and pays agents their commission by half-months.
 * `sell` fixes the share and the payday at the moment of the sale, `refund` works the commission
 * out again while it is unpaid, and `settleSales` pays what is due and returns sample costs for
 * sales that have lasted. A row counts as open while `settled_time` is null; refunds, settlement
 * and the closing of an account all depend on that. The last endpoint sums the same rows by
 * payday.
 */
import { cooperation } from '../../../contract/distribution/experts'
import { linkStates } from '../../../contract/distribution/links'
import type { SettlementRemark } from '../../../contract/distribution/figures'
import { centsOf, partOf, yuan } from '../../core/cents'
import { now, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { mayGiveUp, whenClosing } from '../people/closing'
import type { LinkRow } from './links'
import { halfMonthPaidOn, payEarnings, paydayOf, settlementBy } from './paydays'
import { priceToReturn, returnSample, type LastingSale } from './sampleReturns'

/**
 * What influencers have sold. All figures and settlements are worked out from these rows, so they agree. The agent's
 * commission stays with the share that held when it was sold.
 */
schema('influencerSales', [
  `CREATE TABLE influencer_sales (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    order_no TEXT NOT NULL UNIQUE,
    expert_id TEXT NOT NULL REFERENCES experts (id) ON DELETE CASCADE,
    product_id TEXT NOT NULL REFERENCES sample_goods (id),
    platform INTEGER NOT NULL,
    quantity INTEGER NOT NULL CHECK (quantity > 0),
    cents INTEGER NOT NULL CHECK (cents > 0),
    refunded_quantity INTEGER NOT NULL DEFAULT 0 CHECK (refunded_quantity <= quantity),
    refunded_cents INTEGER NOT NULL DEFAULT 0 CHECK (refunded_cents <= cents),
    agent_share INTEGER NOT NULL,
    commission INTEGER NOT NULL,
    create_time TEXT NOT NULL,
    payday TEXT NOT NULL,
    settled_time TEXT
  ) STRICT;
  CREATE INDEX influencer_sales_of_user ON influencer_sales (user_id, create_time);
  CREATE INDEX influencer_sales_of_expert ON influencer_sales (expert_id);
  CREATE INDEX influencer_sales_of_goods ON influencer_sales (product_id, quantity, refunded_quantity, commission);
  CREATE INDEX influencer_sales_paid ON influencer_sales (user_id, payday, commission);
  CREATE INDEX influencer_sales_due ON influencer_sales (payday, user_id) WHERE settled_time IS NULL`,
  'CREATE INDEX influencer_sales_open ON influencer_sales (user_id, payday) WHERE settled_time IS NULL',
])

interface Sale {
  id: string
  order_no: string
  quantity: number
  cents: number
  refunded_quantity: number
  refunded_cents: number
  /**
   * Copied from the link when it was sold, in hundredths of a percent. Later versions of the link
   * don't change it.
   */
  agent_share: number
  /**
   * Null until the commission is paid; from then on `refund` refuses the sale.
   */
  settled_time: string | null
}

/** Somebody has bought through an influencer's link. */
export function sell({
  link,
  order,
  cents,
  quantity = 1,
}: {
  link: string
  order: string
  cents: number
  quantity?: number
}) {
  // A link sells only while its version is in force and the cooperation is running, so an id of an
  // ended version is refused.
  const found = db.one<LinkRow & { platform: number }>(
    `SELECT expert_links.*, platform FROM expert_links JOIN experts ON experts.id = expert_id
     WHERE expert_links.id = ? AND is_ratio_effective = ${linkStates.inForce} AND collaboration_status = ${cooperation.running}`,
    link,
  )
  const { user_id, expert_id, product_id, platform, agent_share } =
    found ?? refuse('No such link, or it is not in force.')
  // The column is unique anyway; asking first gives the sender a readable refusal instead of a
  // failed insertion.
  if (db.one('SELECT 1 FROM influencer_sales WHERE order_no = ?', order)) refuse('This order is known already.')
  // Taken once, so that the payday belongs to the very moment that is stored. A sale on 5 March is
  // paid on 1 April, one on 20 March on 16 April.
  const create_time = now()
  db.insert('influencer_sales', {
    id: newId(),
    user_id,
    order_no: order,
    expert_id,
    product_id,
    platform,
    quantity,
    cents,
    agent_share,
    commission: partOf(cents, agent_share),
    create_time,
    payday: paydayOf(create_time),
  })
}

/** With an amount alone the buyer keeps the goods, as one does with a dented box. */
export function refund(order: string, cents?: number, quantity = cents === undefined ? undefined : 0) {
  const sale = db.one<Sale>('SELECT * FROM influencer_sales WHERE order_no = ?', order) ?? refuse('No such order.')
  if (sale.settled_time) refuse('Its commission has been paid already.')
  // What is sent adds to earlier refunds, and what is left out means all that remains. Of 4000
  // cents for 2 pieces, an amount of 1000 alone makes 1000 and 0; a later call without either adds
  // 3000 and 2, which completes the refund.
  const refunded_cents = sale.refunded_cents + (cents ?? sale.cents - sale.refunded_cents)
  const refunded_quantity = sale.refunded_quantity + (quantity ?? sale.quantity - sale.refunded_quantity)
  if (refunded_cents > sale.cents || refunded_quantity > sale.quantity) refuse('That is more than was bought.')
  // Worked out from the money that is left, not by subtracting from the old commission. At a share
  // of 1250, 4000 cents bring 500, and after a refund of 1000 they bring 375.
  const commission = partOf(sale.cents - refunded_cents, sale.agent_share)
  db.update('influencer_sales', sale.id, { refunded_cents, refunded_quantity, commission })
}

operator(
  'POST influencers/links/LINK/sale',
  'Somebody has bought through an influencer’s link: {"order": "its number", "amount": "39.90", "count": 1}.',
  (sent) => {
    const [order, cents, quantity] = [
      needed(sent.order, 'Give the number of the "order".'),
      centsOf(sent.amount),
      whole(sent.count, 1),
    ]
    // The table accepts neither a sum nor a quantity of zero.
    if (!cents || quantity < 1) refuse('Give an "amount", and a "count" from 1.')
    sell({ link: text(sent.LINK), order, cents, quantity })
  },
)
// A missing amount or count is passed on as undefined, not as 0, because `refund` gives the two
// different meanings.
operator(
  'POST influencers/sales/ORDER/refund',
  'A buyer has sent all of it back, or a part: {"amount": "19.90", "count": 1}. Without a "count" only money went back.',
  (sent) =>
    refund(
      text(sent.ORDER),
      text(sent.amount) ? centsOf(sent.amount) : undefined,
      text(sent.count) ? whole(sent.count) : undefined,
    ),
)

/**
 * Sales of which both some money and some goods have stayed with the buyer. `which` is part of the
 * SQL, and `values` fill its question marks in order. The earliest payday comes first.
 */
const lastingSales = (which: string, ...values: string[]) =>
  db.all<LastingSale>(
    `SELECT expert_id, product_id, create_time FROM influencer_sales
     WHERE ${which} AND refunded_cents < cents AND refunded_quantity < quantity ORDER BY payday, create_time, id`,
    ...values,
  )

/** Pays the commissions whose day has come. */
export const settleSales = payEarnings(
  {
    table: 'influencer_sales',
    owner: 'user_id',
    day: 'payday',
    lastDue: today,
    name: '达人分销佣金',
  },
  ({ owner: user, day: payday }, unpaid) => {
    // Sums without GROUP BY give one row even when nothing matches, hence the defaults. `sold` is
    // what buyers have paid after refunds, while `cents` is the agent's commission.
    const { oldest, cents, sold } = db.one<{ oldest: string | null; cents: number; sold: number }>(
      `SELECT min(id) AS oldest, coalesce(sum(commission), 0) AS cents, coalesce(sum(cents - refunded_cents), 0) AS sold
       FROM influencer_sales WHERE ${unpaid}`,
      payday,
      user,
    )!
    // The days are derived backwards from the payday: 16 April stands for 16 to 31 March.
    const { first, last } = halfMonthPaidOn(payday)
    const remark: SettlementRemark = { settlementStartTime: first, settlementEndTime: last, actual_amount: yuan(sold) }
    // This has to happen here, while the rows still match `unpaid`; `payEarnings` marks them as
    // settled after this function has answered. The condition wants the day before the owner.
    for (const sale of lastingSales(unpaid, payday, user)) returnSample(user, sale)
    // A clock that was moved back brings the same payday again, for other sales.
    return { key: `influencer sales from ${oldest}`, cents, user, by: 'influencers', remark: JSON.stringify(remark) }
  },
)

const isOpen = 'user_id = ? AND settled_time IS NULL'

/** Their influencers' links may go on selling for ever. */
mayGiveUp({
  name: '未结算的分销佣金',
  // A sum over no rows is null and a sum may be 0; both become undefined, so nothing is listed to
  // give up.
  cents: ({ id }) =>
    db.one<{ cents: number | null }>(`SELECT sum(commission) AS cents FROM influencer_sales WHERE ${isOpen}`, id)!
      .cents || undefined,
  // The share is cleared too, or a later refund would work out a commission again. The rows stay
  // open and come to nothing on their payday.
  giveUp: ({ id }) => void db.run(`UPDATE influencer_sales SET commission = 0, agent_share = 0 WHERE ${isOpen}`, id),
})
mayGiveUp({
  name: '待返还的样品费用',
  cents: ({ id }) => priceToReturn(id, lastingSales(isOpen, id)) || undefined,
  // Nothing comes back to whoever has left.
  giveUp: () => {},
})

whenClosing(({ id }) => {
  // Sales without commission don't hold up the closing, so it can go on once `giveUp` above has
  // set them to 0.
  const open = 'SELECT 1 FROM influencer_sales WHERE user_id = ? AND settled_time IS NULL AND commission > 0 LIMIT 1'
  if (db.one(open, id)) refuse('您还有未结算的分销佣金，请等结算到账后再注销。')
})

/**
 * Counts paid and open sales alike, since it is asked for the last payday as well as the next.
 */
const commissionPaidOn = (user: string, payday: string) =>
  db.one<{ cents: number }>(
    'SELECT coalesce(sum(commission), 0) AS cents FROM influencer_sales WHERE user_id = ? AND payday = ?',
    user,
    payday,
  )!.cents

// Each sale stores its payday, so the days of the half-month that `settlementBy` also offers
// aren't needed.
endpoint('GET /distribution/statistics/settlementData', { for: 'user' }, ({ id }) =>
  settlementBy((payday) => commissionPaidOn(id, payday)),
)
