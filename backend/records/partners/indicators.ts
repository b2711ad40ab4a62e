import type { IndicatorRow, PartnerIndicator } from '../../../contract/partners/accounts'
import { indicatorNames } from '../../../contract/partners/subsidy'
import { firstPurchase, stepStates } from '../../../contract/customers/customers'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { setting } from '../../core/setting'
import { certainFrom } from '../distribution/paydays'
import { activationOf, isPartner, partnerLevel } from './accounts'
import { isUnsureCustomer } from './commissions'
import { userOf } from './figures'
import { monthSpan, type Span } from './months'
import { indicators, type Indicator } from './steps'

/** Explains all indicators. */
const article = setting('INDICATORS_COURSE', '1987076502525411333')

/** How far a partner is with an indicator. */
export interface Progress extends Indicator {
  count: number
  earned: number
  /** In percent, also above a hundred. */
  rate: number
}

/** A step counts for the partner who has the customer, if it was done since then. */
export const stepsDone = `customers JOIN customer_steps ON customer_steps.customer_id = customers.id
  WHERE partner_id = ? AND standing = 'kept' AND completion_status = ${stepStates.done}
    AND completion_time BETWEEN ? AND ? AND completion_time >= joined_time`

export function progressOf(partnerId: string, { from, to }: Span): Progress[] {
  const done = db.all<{ step: string; count: number; earned: number }>(
    `SELECT subsidy_dimension_id_name AS step, count(*) AS count, sum(subsidy_cents) AS earned FROM ${stepsDone} GROUP BY 1`,
    partnerId,
    from,
    to,
  )
  return indicators.map((indicator) => {
    const { count, earned } = done.find(({ step }) => step === indicator.step) ?? { count: 0, earned: 0 }
    return { ...indicator, count, earned, rate: Math.floor((100 * count) / indicator.target) }
  })
}

/** 100 only when every indicator is met; the heavier ones bring more of it. */
export function scoreOf(progress: Progress[]) {
  const weights = progress.reduce((sum, { weight }) => sum + weight, 0)
  return Math.floor(progress.reduce((sum, { weight, rate }) => sum + weight * Math.min(rate, 100), 0) / weights)
}

/** So many first purchases a month asks for. */
export const dealsWanted = indicators.find(({ step }) => step === firstPurchase)!.target

/** Goods that go back undo nothing else of a month that was met. */
export const hasDeals = (partnerId: string, span: Span) =>
  progressOf(partnerId, span).every(({ step, rate }) => step !== firstPurchase || rate >= 100)

/** Whether a month that was met needs first purchases that can still come to nothing. */
export function isUnsure(partnerId: string, { from, to }: Span) {
  if (certainFrom(to) <= now()) return false
  const deals = db.all<{ id: string }>(
    `SELECT customers.id FROM ${stepsDone} AND subsidy_dimension_id_name = ?`,
    partnerId,
    from,
    to,
    firstPurchase,
  )
  return deals.filter(({ id }) => !isUnsureCustomer(id)).length < dealsWanted
}

export const completionOf = (staffId: string, span: Span) => scoreOf(progressOf(userOf(staffId), span))

endpoint(
  'GET /indicator_statistics/queryPersonalIndicatorByStaffId',
  { for: 'user' },
  (caller, sent): PartnerIndicator => {
    const span = monthSpan(sent.yearMonth)
    const progress = progressOf(caller.id, span)
    const list = progress.map(({ key, target, weight, go, count, rate }): IndicatorRow => ({
      id: key,
      indicator_name: indicatorNames[key],
      number_indicators: target,
      completed_quantity: count,
      completion_rate: rate,
      score_weight: weight,
      go_to_program: go,
      year_month: span.month,
      doubts_and_answers: article,
    }))
    return {
      activation_status: activationOf(caller),
      user_level: partnerLevel(caller),
      start_date_time: span.from,
      stop_date_time: span.to,
      completion_score: scoreOf(progress),
      cmpletion_progress: scoreOf(progress),
      list,
    }
  },
)

endpoint('GET /user/public/query_user_info', { for: 'user' }, (caller) => ({
  complete_status: isPartner(caller) ? 1 : 0,
}))
