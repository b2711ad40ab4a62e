/*
 * The sales figures of one user are read here and nothing is written. Three of the endpoints start
 * from `soldIn`, which checks the period and gives one piece of SQL together with its values; they
 * put their own columns before it and further conditions after it. Since placeholders are filled
 * by position, added values must follow those of `soldIn`. Sums stay in cents through grouping and
 * sorting, and become yuan when the answer is built.
 */
import { videoPlatform } from '../../../contract/distribution/platforms'
import type { ExpertSales, GoodsSales, GoodsSalesOfExpert } from '../../../contract/distribution/figures'
import { yuan } from '../../core/cents'
import { isDay } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { containing, page, text } from '../../core/read'
import type { Filter } from '../../core/tableRules'

/** The sales of a half-month and a platform, in all, by influencer and by goods. */

/** Whoever comes back after a cooperation has ended gets another entry, and is still the same. */
const influencer = "experts.platform || ' ' || daren_account"

function soldIn(user: string, sent: { startDate?: unknown; endDate?: unknown; platform?: unknown }): Filter {
  const [first, last, platform] = [text(sent.startDate), text(sent.endDate), videoPlatform(sent.platform)]
  if (!isDay(first) || !isDay(last)) refuse('请选择周期。')
  // A sale belongs to the period in which it was made, with both days included. A refund is a
  // column of the same row, so it lowers the net of that period even when it comes later.
  const sold = `FROM influencer_sales AS sold JOIN experts ON experts.id = expert_id JOIN sample_goods ON sample_goods.id = product_id
    WHERE sold.user_id = ? AND sold.create_time BETWEEN ? AND ?${platform ? ' AND sold.platform = ?' : ''}`
  // The platform's value is added under the same condition as its placeholder above; if one went
  // without the other, the values would no longer fit.
  return [sold, user, `${first} 00:00:00`, `${last} 23:59:59`, ...(platform ? [platform.code] : [])]
}

/** What was sold, whatever came back; and what is left of it. */
const gross = 'sum(sold.cents)'
/**
 * A sale of 100.00 with 40.00 refunded adds 10000 to the gross and 6000 to the net.
 */
const net = 'sum(sold.cents - refunded_cents)'

endpoint('GET /distribution/analysis', { for: 'user' }, ({ id }, sent) => {
  const [sold, ...values] = soldIn(id, sent)
  // Without GROUP BY there is one row even when nothing was sold; the sum would then be null,
  // hence the coalesce to 0.
  const { sales, ...counts } = db.one<{ products: number; experts: number; sales: number }>(
    `SELECT count(DISTINCT product_id) AS products, count(DISTINCT ${influencer}) AS experts, coalesce(${gross}, 0) AS sales ${sold}`,
    ...values,
  )!
  return { ...counts, sales: yuan(sales) }
})

endpoint('GET /distribution/collProducts', { for: 'user' }, ({ id }) =>
  db.all<{ product_name: string }>(
    `SELECT DISTINCT product_name FROM expert_links JOIN sample_goods ON sample_goods.id = product_id WHERE user_id = ? ORDER BY product_name`,
    id,
  ),
)

endpoint('GET /distribution/orderExpert', { for: 'user' }, ({ id }, sent) => {
  const [sold, ...values] = soldIn(id, sent)
  const goods = text(sent.collProduct)
  // `submissions` counts sales and `refunds` counts those with money sent back, as a comparison is
  // 1 or 0 in SQLite. The tie-break by entry keeps the pages steady.
  const { records, ...rest } = page<{
    expert_name: string
    submissions: number
    gross: number
    net: number
    refunds: number
    refunded: number
    commission: number
  }>(
    sent,
    `SELECT talent_nickname AS expert_name, count(*) AS submissions, ${gross} AS gross, ${net} AS net,
      sum(refunded_cents > 0) AS refunds, sum(refunded_cents) AS refunded, sum(commission) AS commission
     ${sold} AND talent_nickname LIKE ? ESCAPE '\\' ${goods ? 'AND product_name = ?' : ''}
     GROUP BY ${influencer} ORDER BY net DESC, max(expert_id)`,
    ...values,
    containing(sent.search),
    ...(goods ? [goods] : []),
  )
  return {
    ...rest,
    records: records.map((row): ExpertSales => ({
      expert_name: row.expert_name,
      sum_product_sales: yuan(row.gross),
      sum_submissions: row.submissions,
      sum_amount: yuan(row.net),
      sum_refund_num: row.refunds,
      sum_refund_amount: yuan(row.refunded),
      sum_settled: yuan(row.commission),
    })),
  }
})

interface Sold {
  quantity: number
  gross: number
  commission: number
}
/**
 * Pieces are summed here: one sale of 2 pieces adds 2, but 1 to the submissions by influencer.
 */
const amounts = `sum(quantity) AS quantity, ${gross} AS gross, sum(commission) AS commission`
const inYuan = ({ quantity, gross: cents, commission }: Sold) => ({
  sum_submissions: quantity,
  product_sales: yuan(cents),
  sum_settleds: yuan(commission),
})

endpoint('GET /distribution/orderProducts', { for: 'user' }, ({ id }, sent) => {
  const [sold, ...values] = soldIn(id, sent)
  const { records, ...rest } = page<Sold & { product_id: string; product_name: string; experts: number }>(
    sent,
    `SELECT product_id, product_name, count(DISTINCT ${influencer}) AS experts, ${amounts}
     ${sold} AND product_name LIKE ? ESCAPE '\\' GROUP BY product_id ORDER BY gross DESC, product_id`,
    ...values,
    containing(sent.search),
  )
  // This runs once for each product on the page, with the same period and platform, so the
  // sellers' amounts add up to the product's row.
  const sellersOf = (product: string): GoodsSalesOfExpert[] =>
    db
      .all<Sold & { expert_name: string }>(
        `SELECT talent_nickname AS expert_name, ${amounts} ${sold} AND product_id = ? GROUP BY ${influencer} ORDER BY gross DESC, max(expert_id)`,
        ...values,
        product,
      )
      .map((row) => ({ expert_name: row.expert_name, ...inYuan(row) }))
  return {
    ...rest,
    records: records.map(({ product_id, product_name, experts, ...row }): GoodsSales => ({
      product_name,
      experts,
      ...inYuan(row),
      details: sellersOf(product_id),
    })),
  }
})
