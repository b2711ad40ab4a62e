import { contactStep, stepStates } from '../../../contract/customers/customers'
import type { IndicatorRow, PartnerIndicator } from '../../../contract/partners/accounts'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { setting } from '../../core/setting'
import { activationOf, isPartner, partnerLevel } from './accounts'
import { userOf } from './figures'
import { monthSpan, type Span } from './months'

/** What partners are to lead their customers to each month. */
interface Indicator {
  /** Also names it in the lists behind the figures. */
  key: string
  name: string
  /** The step of a customer that counts for it. */
  step: string
  target: number
  weight: number
  /** What each customer brings, as a rule. */
  cents: number
  /** Where the partner works on it. */
  go: string
}

/** Explains all of them. */
const article = setting('INDICATORS_COURSE', '1987076502525411333')

const customers = '/pages/tabBar/circle'
const shop = (path: string) => JSON.stringify({ type: 'wechart', path })

export const indicators: Indicator[] = [
  {
    key: 'wechat',
    name: '新增企业微信客户数',
    step: contactStep,
    target: 10,
    weight: 2,
    cents: 500,
    go: '/pages_circle/circleFriendList?circleType=1',
  },
  {
    key: 'privacy',
    name: '个人隐私象限传达客户数',
    step: '传达个人隐私象限',
    target: 10,
    weight: 1,
    cents: 50,
    go: customers,
  },
  {
    key: 'founder',
    name: '创始人信息传达客户数',
    step: '传达创始人信息',
    target: 10,
    weight: 1,
    cents: 50,
    go: customers,
  },
  { key: 'company', name: '企业价值传达客户数', step: '传达企业价值', target: 10, weight: 1, cents: 50, go: customers },
  {
    key: 'app',
    name: '下载TarvoAPP客户数',
    step: '下载TarvoAPP',
    target: 6,
    weight: 2,
    cents: 500,
    go: '/pages_mine/inviteFriends/index',
  },
  {
    key: 'vote',
    name: '完成投票客户数',
    step: '完成投票',
    target: 6,
    weight: 1,
    cents: 300,
    go: shop('pages/newCarveRed/index'),
  },
  {
    key: 'zero',
    name: '完成零元购客户数',
    step: '完成零元购',
    target: 4,
    weight: 1,
    cents: 500,
    go: shop('pages/newCarveRed/index'),
  },
  { key: 'health', name: '完成健康问卷客户数', step: '完成健康问卷', target: 4, weight: 1, cents: 1000, go: customers },
  { key: 'deal', name: '完成小额交易客户数', step: '完成小额交易', target: 2, weight: 2, cents: 500, go: customers },
]

/** What there is to do with a new customer. */
export const addSteps = (
  customer_id: string,
  isDone: (indicator: Indicator, place: number) => boolean,
  completion_time = now(),
) =>
  indicators.forEach((indicator, place) =>
    db.insert('customer_steps', {
      id: newId(),
      customer_id,
      subsidy_dimension_id_name: indicator.step,
      subsidy_cents: indicator.cents,
      ...(isDone(indicator, place) && { completion_status: stepStates.done, completion_time }),
    }),
  )

/** How far a partner is with an indicator. */
export interface Progress extends Indicator {
  count: number
  earned: number
  /** In percent, also above a hundred. */
  rate: number
}

/** A step counts for the partner who has the customer, if it was done since then. */
export const stepsDone = `customers JOIN customer_steps ON customer_steps.customer_id = customers.id
  WHERE partner_id = ? AND standing = 'kept' AND completion_status = 3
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
export const completionOf = (staffId: string, span: Span) => scoreOf(progressOf(userOf(staffId), span))

endpoint(
  'GET /indicator_statistics/queryPersonalIndicatorByStaffId',
  { for: 'user' },
  (caller, sent): PartnerIndicator => {
    const span = monthSpan(sent.yearMonth)
    const progress = progressOf(caller.id, span)
    const list = progress.map(({ key, name, target, weight, go, count, rate }): IndicatorRow => ({
      id: key,
      indicator_name: name,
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
