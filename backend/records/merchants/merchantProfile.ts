/*
 * Gathers a merchant's public profile for the caller: the card, the average of their stars, the
 * number of released tasks, their followers and their rates.
 */
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { text } from '../../core/read'
import { followersOf, regard } from '../people/relations'
import { merchantCard } from './merchants'
import { ratesOf } from './rates'

/** A merchant as a talent sees them before taking their work. */
endpoint('GET /merchant/tasks/findMerchantInfo', { for: 'user' }, (caller, sent) => {
  const merchant = merchantCard(text(sent.merchantId))
  // A select without a table gives one row even for a merchant without tasks or evaluations. Stars
  // of 4, 5 and 5 average to 4.7; with none the average is null, and 0 is sent instead.
  const { stars, tasks } = db.one<{ stars: number | null; tasks: number }>(
    `SELECT (SELECT round(avg(stars), 1) FROM evaluations WHERE merchant_id = ?) AS stars,
       (SELECT count(*) FROM tasks WHERE merchant_id = ? AND release_time IS NOT NULL) AS tasks`,
    merchant.id,
    merchant.id,
  )!
  const { good, settled } = ratesOf(merchant.id)
  return {
    id: merchant.id,
    isAttention: regard('talent', caller.id, merchant.id),
    brief_introduction: merchant.brief_introduction,
    starNum: stars ?? 0,
    fansNum: followersOf(merchant.id),
    taskTotal: tasks,
    positive_review_rate: good,
    settlement_rate: settled,
  }
})
