import { centsOf } from '../../core/cents'
import { before, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { letPlayedAct } from '../system/unplayed'
import { sampleTalents } from '../tasks/sampleTalents'
import { comeSince } from '../tasks/spreading'
import { findTake } from '../tasks/takes'
import { mallGoods } from './mall'
import { citersOf, payCitation, sell } from './promotionIncome'
import { storedTerms } from './promotions'

/**
 * Work that promotes goods goes on earning once it is approved. Where nobody plays them, a few people buy through it by
 * themselves, and other talents work with what was made in it.
 */

const watched: Duration = '40d'
const citationCents = 2_00

const countOf = (table: string, takeId: string) =>
  db.one<{ count: number }>(`SELECT count(*) AS count FROM ${table} WHERE take_id = ?`, takeId)!.count

letPlayedAct(() => {
  // The first work of a newcomer has its own price, and no part in what comes of it.
  const approved = db.all<{ take_id: string; since: string }>(
    `SELECT take_id, min(create_time) AS since FROM promotion_incomes JOIN promotion_works USING (take_id)
     WHERE kind = 'work' AND create_time >= ? AND is_it_a_new_user = 0 GROUP BY take_id -- reads all: where people are played`,
    before(watched),
  )
  for (const { take_id, since } of approved) {
    const take = findTake(take_id)!
    const reached = Math.floor(comeSince(since, take, 1) / 10)
    const cents = centsOf(mallGoods(storedTerms(take.task_id)!.product_id)?.guiding_price)
    for (let sold = countOf('promotion_sales', take_id); sold < reached; sold++)
      sell(take, { order_no: `${take_id} ${sold + 1}`, cents, count: 1 })

    const known = [take.user_id, ...citersOf(take_id)]
    const others = countOf('goods_materials', take_id) ? sampleTalents().filter((id) => !known.includes(id)) : []
    for (const by of others.slice(0, Math.max(0, reached - known.length + 1)))
      payCitation(take, { by, cents: citationCents })
  }
})
