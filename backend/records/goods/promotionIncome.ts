/*
 * Pays talents for work that promotes goods, through citations and sales commissions, and keeps a
 * note of why each payment was made. A payment has two halves joined by one key: earn writes the
 * bill with its amount and state, and promotion_incomes holds the kind, remark and citing talent.
 * Orders sit apart in promotion_sales, so a sale is remembered even when it brings no commission.
 * The operator routes check their input and pass it to payCitation or sell, which both end in
 * payPromotion. The user routes join notes to bills and leave out returned ones, so a refund
 * changes the totals without deleting a note.
 */
import type { CitationIncome, SalesIncome, SettlementEntry } from '../../../contract/goods/promotion'
import { moneyStates } from '../../../contract/money'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { after, now, today, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { letTimePass } from '../../core/ledger'
import { earn, takeBackEarning } from '../../core/movements'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { certainFrom } from '../distribution/paydays'
import { mayGiveUp } from '../people/closing'
import { accountsOfPerson } from '../people/samePerson'
import { hasLeft } from '../people/users'
import { findTake, myTake, type Take } from '../tasks/takes'
import { taskById } from '../tasks/tasks'
import { countSold } from './mall'
import { storedTerms } from './promotions'

/**
 * What work that promotes goods has earned, and why. How much, and whether it has arrived, stands in the ledger under
 * the same key.
 */
schema('promotionIncome', [
  `CREATE TABLE promotion_incomes (
    key TEXT PRIMARY KEY,
    take_id TEXT NOT NULL REFERENCES takes (id) ON DELETE CASCADE,
    kind TEXT NOT NULL CHECK (kind IN ('work', 'citation', 'sale')),
    remark TEXT NOT NULL,
    -- The talent who has worked with it.
    cited_by TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX incomes_of_take ON promotion_incomes (take_id, kind);
  CREATE TABLE promotion_sales (
    take_id TEXT NOT NULL REFERENCES takes (id) ON DELETE CASCADE,
    order_no TEXT NOT NULL,
    name TEXT NOT NULL,
    cents INTEGER NOT NULL,
    count INTEGER NOT NULL,
    refunded INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (take_id, order_no)
  ) STRICT, WITHOUT ROWID`,
  'CREATE INDEX incomes_by_time ON promotion_incomes (kind, create_time)',
])

/**
 * A row of promotion_incomes as the code hands it over. Without cited_by, as for a sale, the
 * column falls back to its default of an empty string.
 */
interface Income {
  key: string
  take_id: string
  kind: SettlementEntry['kind']
  remark: string
  cited_by?: string
}

/**
 * Pays a talent for work that promotes goods, and notes what it was for. What they have made goes on being used after
 * they have left the platform, and brings nobody anything then.
 */
export function payPromotion(take: Take, cents: number, thawTime: string, income: Omit<Income, 'take_id'>) {
  // Leaves before anything is written, so there is neither bill nor note. A sale through such work
  // still stands in promotion_sales, because sell inserts it first.
  if (hasLeft(take.user_id)) return
  const { key, remark } = income
  const { id: task_id, task_title: task_name, task_number } = taskById(take.task_id)
  earn({ key, cents, user: take.user_id, by: 'promotion', remark, task: { task_id, task_name, task_number }, thawTime })
  // The note carries the same key as the bill, which is what withBills joins on. The key is also
  // the primary key here, so a second note under it fails.
  db.insert('promotion_incomes', { ...income, take_id: take.id, create_time: now() })
}

/** The bill of each income that wasn't taken back. In this order, or all bills of the kind are read first. */
const withBills = `FROM promotion_incomes CROSS JOIN bills ON bills.movement = 'earn by promotion' AND bills.key = promotion_incomes.key
  WHERE take_id = ? AND state <> ${moneyStates.returned}`

/** What one piece of work has earned so far. */
export const promotionPaid = (takeId: string) =>
  db.one<{ cents: number }>(`SELECT coalesce(sum(money), 0) AS cents ${withBills}`, takeId)!.cents

endpoint('GET /user/tasks/findSettlementDetails', { for: 'user' }, (caller, sent): SettlementEntry[] => {
  letTimePass(caller.id)
  // The amount and state come from the bill, the kind and remark from the note. Incomes noted at
  // the same moment are ordered by key, which keeps the list stable between calls.
  return db
    .all<Omit<SettlementEntry, 'amount'> & { money: number }>(
      `SELECT kind, promotion_incomes.create_time AS TIME, money, promotion_incomes.remark, state AS money_state, thaw_time
       ${withBills} ORDER BY promotion_incomes.create_time DESC, promotion_incomes.key`,
      myTake(caller, sent.feedback_id).id,
    )
    .map(({ money, ...entry }) => ({ ...entry, amount: yuan(money) }))
})

// The plus before kind keeps SQLite from using an index for that condition, so the search goes by
// take_id instead of through the citations of everybody. The joins are inner ones: a citation
// whose talent has no staff row is missing here, yet still counts in promotionPaid.
endpoint('GET /user/tasks/viewIncomeDetails', { for: 'user' }, (caller, sent): CitationIncome[] =>
  db
    .all<Omit<CitationIncome, 'settlement_amount'> & { money: number }>(
      `SELECT coalesce(photo, '') AS avatars, staff.name AS NAME, cited.create_time AS reference_settlement_time, money
       FROM (SELECT promotion_incomes.create_time, money, cited_by ${withBills} AND +kind = 'citation') AS cited
       JOIN users ON users.id = cited_by JOIN staff ON staff.id = staff_id ORDER BY cited.create_time DESC`,
      myTake(caller, sent.feedback_id).id,
    )
    .map(({ money, ...citation }) => ({ ...citation, settlement_amount: yuan(money) })),
)

/**
 * Sums over the orders of one product name. Here refunded is an amount in cents, while the table's
 * column of that name is a flag of 0 or 1.
 */
interface Sales {
  name: string
  sold: number
  refunded: number
  transaction_count: number
  refund_count: number
}

endpoint('GET /user/tasks/salesIncomeDetails', { for: 'user' }, (caller, sent): SalesIncome => {
  const { id } = myTake(caller, sent.feedback_id)
  // Multiplying by the flag counts refunded orders only. Two orders of 3990 cents, one of them
  // sent back, give sold 7980 and refunded 3990, so the total below is 3990.
  const sales = db.all<Sales>(
    `SELECT name, sum(cents) AS sold, sum(cents * refunded) AS refunded, sum(count) AS transaction_count,
       sum(count * refunded) AS refund_count FROM promotion_sales WHERE take_id = ? GROUP BY name ORDER BY sold DESC`,
    id,
  )
  const { income } = db.one<{ income: number }>(
    `SELECT coalesce(sum(money), 0) AS income ${withBills} AND kind = 'sale'`,
    id,
  )!
  return {
    saleTotalAmount: yuan(sales.reduce((sum, { sold, refunded }) => sum + sold - refunded, 0)),
    anticpatedIncome: yuan(income),
    salesDetailsList: sales.map(({ sold, refunded, ...row }) => ({
      ...row,
      transaction_amount: yuan(sold),
      refund_amount: yuan(refunded),
    })),
  }
})

/**
 * Lets operators reach anybody's work, where the user routes go through myTake. Since it refuses
 * work without stored terms, its callers may read storedTerms without checking for null.
 */
const takeOf = (id: unknown) => {
  const take = findTake(id)
  return take && storedTerms(take.task_id) ? take : refuse('No such work that promotes goods.')
}

/** Whether the talent has chosen or downloaded something that was made in the other's work. */
const hasCited = (by: Take, { id }: Take) =>
  !!db.one(
    `SELECT 1 FROM goods_materials AS made WHERE made.take_id = ? AND (
       EXISTS (SELECT 1 FROM promotion_works WHERE take_id = ? AND copying_id = made.id)
       OR EXISTS (SELECT 1 FROM material_picks WHERE take_id = ? AND material_id = made.id AND downloaded = 1))`,
    id,
    by.id,
    by.id,
  )

const waits: Duration = '7d'

/** Who has brought some work an income by working with what was made in it. */
export const citersOf = (takeId: string) =>
  db
    .all<{ by: string }>("SELECT cited_by AS by FROM promotion_incomes WHERE take_id = ? AND kind = 'citation'", takeId)
    .map(({ by }) => by)

/** Another talent has worked with what was made in this work. Each person brings it something once. */
export function payCitation(take: Take, { by, cents }: { by: string; cents: number }) {
  // Both checks compare people, not accounts: once somebody's first account has been paid for, a
  // citation from their second is refused. citersOf doesn't look at the bill, so a citation that
  // was taken back still counts as paid.
  const person = accountsOfPerson(by)
  if (person.includes(take.user_id)) refuse('Nobody is paid for working with their own material.')
  if (citersOf(take.id).some((citer) => person.includes(citer))) refuse('This citation has been paid.')
  const key = `citation ${take.id} ${by}`
  payPromotion(take, cents, after(waits), { key, kind: 'citation', remark: '素材被引用', cited_by: by })
}

operator(
  'POST promotion/FEEDBACK/citation',
  'Pays a talent, once, because somebody’s approved work was made with their material: {"by": "the other’s feedback id", "amount": "2.00"}.',
  (sent) => {
    // Both ids name pieces of work, not talents. The two checks below belong to this route alone,
    // so other callers of payCitation have to make sure of them beforehand.
    const [take, by] = [takeOf(sent.FEEDBACK), takeOf(sent.by)]
    if (!hasCited(by, take)) refuse('That talent has worked with nothing of this work.')
    if (!by.settle_time) refuse('That work isn’t approved yet.')
    payCitation(take, { by: by.user_id, cents: centsOf(sent.amount) })
  },
)

/**
 * sell and the refund must build the same key, or the refund wouldn't find the commission to take
 * back.
 */
const saleKey = (takeId: string, order: string) => `sale ${takeId} ${order}`

/** Somebody has bought through the talent's work. */
export function sell(take: Take, { order_no, cents, count }: { order_no: string; cents: number; count: number }) {
  const { sales_commission_ratio: ratio, product_id } = storedTerms(take.task_id)!
  if (db.one('SELECT 1 FROM promotion_sales WHERE take_id = ? AND order_no = ?', take.id, order_no))
    refuse('This order is known.')
  // The name is copied into the sale, so renaming the product later leaves earlier sales grouped
  // under the old one.
  const { name } = db.one<{ name: string }>('SELECT product_name AS name FROM mall_goods WHERE id = ?', product_id)!
  db.insert('promotion_sales', { take_id: take.id, order_no, name, cents, count })
  countSold(product_id, count)
  // The ratio is in thousandths, and fractions of a cent are dropped: 3990 cents at a ratio of 50
  // make 199.5, paid as 199. At 9 cents and 100 it comes to 0, and then no income is written.
  const [key, commission, remark] = [saleKey(take.id, order_no), Math.floor((cents * ratio) / 1000), '销售佣金']
  if (commission) payPromotion(take, commission, certainFrom(today()), { key, kind: 'sale', remark })
}

operator(
  'POST promotion/FEEDBACK/sale',
  'Somebody has bought through the talent’s work, who gets the commission: {"order": "its number", "amount": "39.90", "count": 1}.',
  (sent) => {
    const order_no = needed(sent.order, 'Give the "order".')
    // The amount is for the whole order, as the commission isn't multiplied by the count. A count
    // below 1 is raised to 1.
    sell(takeOf(sent.FEEDBACK), { order_no, cents: centsOf(sent.amount), count: Math.max(whole(sent.count, 1), 1) })
  },
)

operator('POST promotion/FEEDBACK/refund', 'A buyer has sent the goods back: {"order": "its number"}.', (sent) => {
  const [{ id, task_id }, order] = [takeOf(sent.FEEDBACK), text(sent.order)]
  // Finding and marking the order is one statement, so a repeated refund matches no row and can't
  // lower the sold count or take back the commission twice.
  const sold = db.one<{ count: number }>(
    'UPDATE promotion_sales SET refunded = 1 WHERE take_id = ? AND order_no = ? AND refunded = 0 RETURNING count',
    id,
    order,
  )
  if (!sold) return refuse('No such order, or it was refunded already.')
  countSold(storedTerms(task_id)!.product_id, -sold.count)
  // There may also be no bill at all, when the commission came to 0 or the talent had left by the
  // time of the sale.
  const key = saleKey(id, order)
  // Whoever has closed their account may have given it up.
  if (db.one(`SELECT 1 ${withBills} AND promotion_incomes.key = ?`, id, key)) takeBackEarning({ key, by: 'promotion' })
})

/** What others buy and cite goes on by itself. Pay for the work itself comes within days. */
function stillToCome({ id }: Caller) {
  letTimePass(id)
  // The join starts from the person's own bills, the reverse of withBills, which starts from one
  // work's notes. Only frozen bills are listed, so what has already thawed isn't given up.
  return db.all<{ key: string; money: number }>(
    `SELECT bills.key, money FROM bills CROSS JOIN promotion_incomes ON promotion_incomes.key = bills.key
     WHERE owner_id = ? AND movement = 'earn by promotion' AND state = ${moneyStates.frozen} AND kind <> 'work'`,
    id,
  )
}

mayGiveUp({
  name: '未到账的商品推广收入',
  // A sum of 0 is handed on as undefined.
  cents: (caller) => stillToCome(caller).reduce((sum, { money }) => sum + money, 0) || undefined,
  // Reads the list anew, so it takes back what is frozen at that moment, even if that differs from
  // the sum shown before. The notes stay.
  giveUp: (caller) => stillToCome(caller).forEach(({ key }) => takeBackEarning({ key, by: 'promotion' })),
})
