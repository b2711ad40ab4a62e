import {
  customerSources as sources,
  contactStep,
  firstPurchase,
  stepStates,
} from '../../../contract/customers/customers'
import { contactCents, indicatorCents, type IndicatorKey } from '../../../contract/partners/subsidy'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { schema } from '../../core/schema'
import { firstUnsureMonth } from '../distribution/paydays'
import { pathOf } from '../messages/pagePaths'

// Partners were told to explain things that count only once the customer has finished them.
schema('2026-12-24 22:20 customerSteps', [
  `UPDATE customer_steps SET description = CASE description
     WHEN '说明如何保护客户的个人信息' THEN '客户看完了个人隐私象限'
     WHEN '介绍平台的创始人和理念' THEN '客户完成了创始人信息的有奖问答'
     ELSE '客户完成了企业价值的有奖问答' END
   WHERE description IN ('说明如何保护客户的个人信息', '介绍平台的创始人和理念', '介绍平台能为客户带来什么')`,
  `UPDATE courses SET article_content = replace(replace(article_content,
     '再介绍公司和产品', '再引导客户看完个人隐私象限，完成创始人信息和企业价值的有奖问答'), '每做完一步', '客户每完成一步')
   WHERE id = '1987076502525411333'`,
])

/** What partners are to lead their customers to each month. */
export interface Indicator {
  /** Also names it in the lists behind the figures. */
  key: IndicatorKey
  /** The step of a customer that counts for it. */
  step: string
  /** What the customer is to do, or the partner with them. */
  hint: string
  /** What the customer has to finish, where the step is named by what the partner does. */
  finish?: string
  target: number
  weight: number
  /** Where the partner works on it. */
  go: string
}

/** From how much on an order counts as a first deal, in cents. */
export const smallDeal = 30_00

const customers = '/pages/tabBar/circle'
const shop = (path: string) => JSON.stringify({ type: 'wechart', path })

export const indicators: Indicator[] = [
  {
    key: 'wechat',
    step: contactStep,
    hint: '客户通过了企业微信好友申请',
    target: 10,
    weight: 2,
    go: pathOf(['circleFriendList', { circleType: 1 }]),
  },
  {
    key: 'privacy',
    step: '传达个人隐私象限',
    hint: '客户看完了个人隐私象限',
    finish: '看完个人隐私象限',
    target: 10,
    weight: 1,
    go: customers,
  },
  {
    key: 'founder',
    step: '传达创始人信息',
    hint: '客户完成了创始人信息的有奖问答',
    finish: '完成创始人信息的有奖问答',
    target: 10,
    weight: 1,
    go: customers,
  },
  {
    key: 'company',
    step: '传达企业价值',
    hint: '客户完成了企业价值的有奖问答',
    finish: '完成企业价值的有奖问答',
    target: 10,
    weight: 1,
    go: customers,
  },
  {
    key: 'app',
    step: '下载TarvoAPP',
    hint: '客户用自己的手机登录',
    target: 6,
    weight: 2,
    go: '/pages_mine/inviteFriends/index',
  },
  {
    key: 'vote',
    step: '完成投票',
    hint: '客户参加了一次投票',
    target: 6,
    weight: 1,
    go: shop('pages/newCarveRed/index'),
  },
  {
    key: 'zero',
    step: '完成零元购',
    hint: '客户领到了第一件零元购商品',
    target: 4,
    weight: 1,
    go: shop('pages/newCarveRed/index'),
  },
  {
    key: 'health',
    step: '完成健康问卷',
    hint: '客户填写了健康状况',
    target: 4,
    weight: 1,
    go: customers,
  },
  {
    key: 'deal',
    step: firstPurchase,
    hint: `客户完成第一笔${smallDeal / 100}元以上的订单`,
    target: 2,
    weight: 2,
    go: customers,
  },
]

const centsFrom: Record<string, number> = {
  [sources.invited]: contactCents.invited,
  [sources.scanned]: contactCents.scanned,
}

const contactFrom = (source: string) => centsFrom[source] ?? contactCents.fromPool

/** What there is to do with a new customer. */
export function addSteps(customer_id: string) {
  const { source } = db.one<{ source: string }>(
    'SELECT clue_sources_name AS source FROM customers WHERE id = ?',
    customer_id,
  )!
  for (const { key, step, hint } of indicators)
    db.insert('customer_steps', {
      id: newId(),
      customer_id,
      subsidy_dimension_id_name: step,
      description: hint,
      subsidy_cents: step === contactStep ? contactFrom(source) : indicatorCents[key],
    })
}

/** Somebody of the pool has come by a partner. Whom no other has had or was offered counts with the app from now on. */
export function beginAnew(customerId: string, source: string, wasNobodys: boolean) {
  const change = 'UPDATE customer_steps SET subsidy_cents = ? WHERE customer_id = ? AND subsidy_dimension_id_name = ?'
  db.run(change, contactFrom(source), customerId, contactStep)
  if (!wasNobodys) return
  db.run(
    `UPDATE customer_steps SET completion_time = ?
     WHERE customer_id = ? AND subsidy_dimension_id_name = '下载TarvoAPP' AND completion_status = ${stepStates.done}`,
    now(),
    customerId,
  )
}

/** A step is taken once. */
export const completeStep = (customerId: string, step: string) =>
  void db.run(
    `UPDATE customer_steps SET completion_status = ${stepStates.done}, completion_time = ?
     WHERE customer_id = ? AND subsidy_dimension_id_name = ? AND completion_status <> ${stepStates.done}`,
    now(),
    customerId,
    step,
  )

/** The first month that isn't certain for a customer's partner. Until it is settled it can be an earlier one for a while. */
const openMonth = `min(?, coalesce(
  (SELECT open_month FROM customers JOIN users ON users.id = partner_id JOIN partners ON partners.id = staff_id
   WHERE customers.id = customer_id), '9'))`

/** It has come to nothing, or was done only later. What is certain stays. */
export const undoStep = (customerId: string, step: string, later: string | null) =>
  void db.run(
    `UPDATE customer_steps SET completion_status = ?, completion_time = ?
     WHERE customer_id = ? AND subsidy_dimension_id_name = ? AND completion_status = ${stepStates.done}
       AND completion_time >= ${openMonth} AND completion_time < ?`,
    later ? stepStates.done : stepStates.open,
    later,
    customerId,
    step,
    firstUnsureMonth(),
    later ?? '9',
  )

/** The customer was asked for the next step, and gave no answer. They can still take it. */
export const staysSilent = (customerId: string) =>
  void db.run(
    `UPDATE customer_steps SET completion_status = ${stepStates.noAnswer} WHERE id =
       (SELECT id FROM customer_steps WHERE customer_id = ? AND completion_status = ${stepStates.open} ORDER BY id LIMIT 1)`,
    customerId,
  )
