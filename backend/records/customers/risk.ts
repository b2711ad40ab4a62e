/*
 * Lowers or restores customers' credit, puts them on the black or gray list by their score, and
 * shows both to their partners. A judgement writes score, level and due_time together; once that
 * time has come, recover adds points and sets the next one, until the score is full and due_time
 * is null. Violations live in the customer history: a listing needs one, and the latest decides
 * when the black list can end. The endpoints only read.
 */
import type { Invitee, PunishmentRules, Violation } from '../../../contract/customers/risk'
import { yuan } from '../../core/cents'
import { after, before, msAt, msOf, nowMs } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { isServedToOthers } from '../../core/operator'
import { whenDue } from '../../core/passing'
import { statsPage } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { customerByUser, type CustomerRecord } from './customers'
import { historyOf, tellHistory } from './history'

const levels: Record<string, { name: string; solution: string }> = {
  black: {
    name: '黑名单',
    solution: '停止违规满90天，并退还违规领取的奖励后，客户可以在“我的-帮助与反馈”提交申诉，审核通过即可恢复。',
  },
  gray: { name: '灰名单', solution: '30天内没有新的违规记录，系统会自动解除限制。' },
}

/** Up to which score somebody is on a list. */
const lists = [
  { level: 'black', upTo: 40 },
  { level: 'gray', upTo: 64 },
]

// Whoever had already lost credit starts to recover 30 days after this step has run. Levels
// without a recorded violation are cleared, in keeping with what judge demands.
schema('customerRisk', [
  // When the credit of those who have lost some begins to come back, or goes on to.
  `ALTER TABLE customers ADD COLUMN due_time TEXT;
  CREATE INDEX customers_due ON customers (due_time) WHERE due_time IS NOT NULL;
  UPDATE customers SET due_time = datetime('now', '+8 hours', '+30 days') WHERE credit_score < 100;
  UPDATE customers SET risk_level = '' WHERE risk_level <> '' AND NOT EXISTS (
    SELECT 1 FROM customer_history WHERE customer_id = customers.id AND kind = 'violation'
  )`,
  'CREATE INDEX customers_due_of_partner ON customers (partner_id, due_time) WHERE due_time IS NOT NULL',
])

const full = 100
const perWeek = 5
/**
 * Built from perWeek, so the text that partners read follows the points that recover really adds.
 */
const recovery = `连续30天没有新的违规，信誉分每周恢复${perWeek}分`

/** The platform thinks anew of a customer, because of something that they did against its rules or have made good. */
export function judge(customerId: string, score: number, violation?: Omit<Violation, 'no'>) {
  // Must come before the check below, which looks for it in the history. The number 0 is replaced
  // by the position when the list is shown.
  if (violation) tellHistory(customerId, 'violation', { no: 0, ...violation })
  // The first list that fits wins, so the lowest limit has to stand first: 40 is black, 41 and 64
  // are gray, 65 is on no list.
  const risk_level = lists.find(({ upTo }) => score <= upTo)?.level ?? ''
  if (risk_level && !historyOf(customerId, 'violation').length) refuse('Nobody is on a list without a reason.')
  // Each judgement below the full score starts the 30 days again, also one without a new
  // violation.
  db.update('customers', customerId, {
    credit_score: score,
    risk_level,
    due_time: score < full ? after('30d') : null,
  })
}

/**
 * Without a violation this is an empty text, which sorts before every date and so counts as long
 * ago.
 */
const latestViolation = (customerId: string) =>
  db.one<{ create_time: string }>(
    "SELECT create_time FROM customer_history WHERE customer_id = ? AND kind = 'violation' ORDER BY create_time DESC LIMIT 1",
    customerId,
  )?.create_time ?? ''

/** Where people are played, whoever is on the black list appeals once they can, and staff agree. */
const isForgiven = (id: string, level: string) =>
  level === 'gray' || (!isServedToOthers() && latestViolation(id) < before('90d'))

/** After a month without a violation credit comes back week by week, and nobody stays on the gray list. */
function recover({ id }: { id: string }) {
  const { credit_score, risk_level, due_time } = db.one<CustomerRecord>('SELECT * FROM customers WHERE id = ?', id)!
  // Makes up for checks that came late: on the due day it is one week, and 16 days later floor(16
  // / 7) + 1 = 3, which gives 15 points.
  const weeks = Math.floor((nowMs() - msAt(due_time!)) / msOf('7d')) + 1
  const score = Math.min(full, Number(credit_score) + weeks * perWeek)
  // The level isn't derived from the new score: gray ends with the first recovery, even at 50
  // points, and black once isForgiven agrees. The next date counts from the old one, not from now,
  // so a late check doesn't shift the weekly rhythm; three weeks after a date 16 days ago lies
  // five days ahead.
  db.update('customers', id, {
    credit_score: score,
    risk_level: isForgiven(id, risk_level) ? '' : risk_level,
    due_time: score < full ? after(`${weeks * 7}d`, due_time!) : null,
  })
}
whenDue('customers', { own: 'partner_id = ?' }, recover)

endpoint('POST /qelapi/risk/userFraudDetail', { for: 'user' }, (caller, sent) => {
  const customer = customerByUser(caller, sent.user_id) ?? refuse('没有找到这位客户，可能已不由您跟进。')
  // Customers on no list have an empty level, which has no entry here and is answered as 'normal'.
  const level = levels[customer.risk_level]
  return {
    nickname: customer.customer_network_name || customer.name,
    avatar: customer.avatar,
    level: level ? customer.risk_level : 'normal',
    level_name: level?.name ?? '',
    credit_score: customer.credit_score ?? 100,
    trigger_time: latestViolation(customer.id),
    solution: { content: level?.solution ?? `目前没有限制。${recovery}。` },
    violation_list: historyOf(customer.id, 'violation').map((violation, at) => ({ ...violation, no: at + 1 })),
  }
})

endpoint('POST /qelapi/statistics/userAssetSummary', { for: 'user' }, (caller, sent) => {
  const customer = customerByUser(caller, sent.user_id) ?? refuse('没有找到这位客户，可能已不由您跟进。')
  return {
    red_packet_total_amount: yuan(customer.red_envelope_cents),
    red_packet_withdrawn_amount: yuan(customer.withdrawn_cents),
    red_packet_balance_amount: yuan(customer.red_envelope_cents - customer.withdrawn_cents),
    zero_buy_order_count: customer.zero_purchases,
  }
})

/** Whom a customer has brought, and whether they have done anything lately. */
const brought = `SELECT name AS nickname, avatar, coalesce(credit_score, 100) AS credit_score, zero_purchases AS zero_buy_count, withdrawn_cents,
     (SELECT count(*) FROM customer_history WHERE customer_id = customers.id AND kind = 'activity'
        AND json_extract(data, '$.type') = 'turntable') AS lottery_count,
     EXISTS (SELECT 1 FROM customer_history WHERE customer_id = customers.id AND kind = 'activity' AND create_time >= ?) AS is_active
   FROM customers WHERE invited_by = ? ORDER BY create_time DESC, id DESC`

/**
 * SQLite has no booleans, so is_active arrives as 0 or 1 and can be summed; the endpoint turns it
 * and the cents into what the contract asks for.
 */
interface Brought extends Omit<Invitee, 'withdrawal_amount' | 'is_active'> {
  withdrawn_cents: number
  is_active: number
}

endpoint('POST /qelapi/risk/inviteUserActivityList', { for: 'user' }, (caller, sent) => {
  const id = customerByUser(caller, sent.user_id)?.id ?? ''
  // In the order of the placeholders: the time for is_active stands in the SELECT, before the
  // inviter in the WHERE.
  const values = [before('30d'), id]
  const { list, total } = statsPage<Brought>(sent, brought, ...values)
  // Counts over all invitees and not just the page, so that it can be taken from the total: 12
  // with 5 active leaves 7. A sum over no rows is NULL, hence the coalesce.
  const { active } = db.one<{ active: number }>(
    `SELECT coalesce(sum(is_active), 0) AS active FROM (${brought})`,
    ...values,
  )!
  return {
    list: list.map(({ withdrawn_cents, is_active, ...invitee }): Invitee => ({
      ...invitee,
      withdrawal_amount: yuan(withdrawn_cents),
      is_active: !!is_active,
    })),
    total,
    invite_count: total,
    active_count: active,
    inactive_count: total - active,
  }
})

/**
 * These are texts for display: apart from the recovery line, changing a number here doesn't change
 * what judge and recover do.
 */
const rules: PunishmentRules = {
  sections: [
    {
      theme: 'danger',
      badge: '严重',
      subtitle: '列入黑名单，停止发放奖励',
      items: [
        { code: 'A1', content: '用多个账号或虚拟号码为自己助力' },
        { code: 'A2', content: '领取奖励后恶意退货，或转卖零元购商品' },
      ],
    },
    {
      theme: 'dark',
      badge: '中等',
      subtitle: '列入灰名单30天，奖励延迟发放',
      items: [
        { code: 'B1', content: '邀请的好友大多长期不活跃' },
        { code: 'B2', content: '短时间内频繁更换设备登录' },
      ],
    },
    {
      theme: 'success',
      badge: '恢复',
      subtitle: '限制可以解除',
      items: [{ code: 'C1', content: recovery }],
    },
  ],
  notes: [
    { title: '申诉', content: '对处理结果有异议，可在7天内由客户本人申诉。' },
    { title: '合伙人须知', content: '客户受限期间仍可正常下单，您的服务补贴不受影响。' },
  ],
}

endpoint('POST /qelapi/risk/punishmentRules', { for: 'user' }, () => rules)
