import { customerOrderStates } from '../../../contract/customers/orders'
import { cardObjects } from '../../../contract/messages'
import { contactStep, stepStates } from '../../../contract/customers/customers'
import type { Caller } from '../../core/caller'
import { after, before, today } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { dayInWords, sentence } from '../messages/notifications'
import { standingCard, whenDone } from '../messages/processingCards'
import { isPartner } from '../partners/accounts'
import { progressOf, scoreOf } from '../partners/indicators'
import { monthSpan } from '../partners/months'
import { indicators } from '../partners/steps'
import { canBeReached } from './customers'
import { triggers } from './scripts'

/** What there is to do with customers today: each card is about one of them, and what their partner puts away is done. */

/** A card whose button opens the popup in which the partner writes down what was said. */
const cardAbout = (id: string, popup: 'Interaction' | 'FollowUp' | 'Product', trigger_id: string, more = {}) => ({
  profile_picture: '/static/images/pages_circle/avatar_1.png',
  task_object: cardObjects.customer,
  button_type: '3',
  button_path: '/pages/tabBar/message/index',
  result_verification_method: '1',
  trigger_id,
  front_end_parameters: JSON.stringify({ pop_flag: popup, language: 1 }),
  interface_parameter_transmission: JSON.stringify({ customer_id: id, ...more }),
})

const promised = (name: string, day: string) =>
  day < today() ? `您约好${dayInWords(day)}回访${name}，还没有联系。` : `您约好今天回访${name}。`

function wishFor(name: string, step: string) {
  if (step === contactStep) return `加${name}为企业微信好友`
  return `带${name}${indicators.find((one) => one.step === step)?.finish ?? step}`
}

const firstOpenStep = `(
  SELECT id FROM customer_steps WHERE customer_id = customers.id AND completion_status <> ${stepStates.done}
    AND (subsidy_dimension_id_name <> '${contactStep}' OR wechat_pass_time = '') ORDER BY id LIMIT 1)`

/** Who speaks with a customer, and agrees to do so again on the same day, has done it only by the next visit. */
const agreedSameDay = `(
  SELECT max(visit_time) FROM customer_visits WHERE customer_id = customers.id AND partner_id = customers.partner_id
    AND next_visit_time = customers.next_visit_time AND visit_time > customers.next_visit_time)`

/** Whoever was promised a call waits for it, however late it comes, and can be led a step further by it. */
standingCard('visit', ({ id: partner }) => {
  const due = db.all<{
    id: string
    name: string
    day: string
    since: string
    step: string | null
    said: string | null
  }>(
    `SELECT customers.id, name, next_visit_time AS day, coalesce(${agreedSameDay}, next_visit_time) AS since,
       subsidy_dimension_id_name AS step,
       (SELECT content FROM customer_visits WHERE customer_id = customers.id ORDER BY visit_time DESC LIMIT 1) AS said
     FROM customers LEFT JOIN customer_steps AS step ON step.id = ${firstOpenStep}
     WHERE partner_id = ? AND standing = 'kept' AND next_visit_time BETWEEN '1' AND ? AND ${canBeReached}
     ORDER BY customers.id`,
    partner,
    today(),
  )
  return due.map(({ id, name, day, since, step, said }) => ({
    ...cardAbout(id, 'Interaction', triggers.visit),
    about: `${id} ${since}`,
    title: `回访客户${name}`,
    task_content: `${promised(name, day)}${step ? `下一步：${wishFor(name, step)}。` : ''}${said ? `上次：${sentence(said)}` : '问问近况，并约好下次回访的时间。'}`,
    task_end_time: `${day} 23:59:59`,
    button_name: '去回访',
  }))
})

whenDone('visit', ({ about }, { id }) => {
  const [customer = '', ...since] = about.split(' ')
  const sql = 'SELECT 1 FROM customer_visits WHERE customer_id = ? AND visit_time > ? AND partner_id = ?'
  return !!db.one(sql, customer, since.join(' '), id)
})

/** Whose account has ended still sees what waits, for as long as the customers are theirs, and gets nothing new. */
const atMost = (count: (caller: Caller) => number) => (caller: Caller) => (isPartner(caller) ? count(caller) : 0)
const few = atMost(() => 5)

standingCard(
  'newCustomer',
  (caller) => {
    const came = db.all<{ id: string; name: string; source: string; joined_time: string; isContact: number }>(
      `SELECT id, name, clue_sources_name AS source, joined_time, wechat_pass_time <> '' AS isContact FROM customers
       WHERE partner_id = ? AND standing = 'kept' AND joined_time > ? AND next_visit_time = '' AND ${canBeReached}
       ORDER BY joined_time DESC, id`,
      caller.id,
      before('3d'),
    )
    return came.map(({ id, name, source, joined_time, isContact }) => ({
      ...cardAbout(id, 'FollowUp', triggers.newcomer),
      about: id,
      title: `跟进新客户${name}`,
      task_content: `${name}是新客户${source ? `（来源：${source}）` : ''}。打个招呼，${isContact ? '' : '加为企业微信好友，'}问问对方最关心什么。`,
      task_end_time: after('3d', joined_time),
      button_name: '去跟进',
    }))
  },
  few,
)

/** Goods have arrived: a good moment to ask how they are. */
standingCard(
  'arrivedOrder',
  (caller) => {
    const arrived = db.all<{
      id: string
      customer: string
      name: string
      goods_id: string
      goods: string
      time: string
    }>(
      `SELECT customer_orders.id, customers.id AS customer, name, goods_id, order_goods AS goods, received_time AS time
       FROM customers JOIN customer_orders ON customer_id = customers.id
       WHERE partner_id = ? AND standing = 'kept' AND order_status_name = '${customerOrderStates.received}' AND received_time > ?
         AND ${canBeReached}
       ORDER BY received_time DESC, customer_orders.id`,
      caller.id,
      before('7d'),
    )
    return arrived.map(({ id, customer, name, goods_id, goods, time }) => ({
      ...cardAbout(customer, 'Product', triggers.evaluation, { product_id: goods_id, product_name: goods }),
      about: id,
      title: `${name}的订单已送达`,
      task_content: `${name}收到了“${goods}”。问问是否满意，请对方打个分，并上传聊天截图。`,
      task_start_time: time,
      task_end_time: after('7d', time),
      button_name: '去评价',
    }))
  },
  few,
)

/** So many customers a day are led a step further. */
const stepsADay = 3

const stepsLeftToday = ({ id }: Caller) =>
  stepsADay -
  db.one<{ count: number }>(
    `SELECT count(*) AS count FROM processing_cards
     WHERE user_id = ? AND kind = 'customerStep' AND complete_status = 1 AND completion_time >= ?`,
    id,
    today(),
  )!.count

/** Each step is paid within the month's sum only, so it names what it brings nearer: nothing once the account is over. */
function countsFor(caller: Caller) {
  if (!isPartner(caller)) return ''
  const missing = 100 - scoreOf(progressOf(caller.id, monthSpan()))
  return missing ? `计入本月指标，还差${missing}分。` : '您的本月指标已满100分。'
}

/** The next steps of those customers that fit a condition, whoever came last first. */
const nextSteps = ({ id }: Caller, which: string, ...values: Value[]) =>
  db.all<{ customer: string; name: string; id: string; step: string }>(
    `SELECT customers.id AS customer, name, step.id, subsidy_dimension_id_name AS step
     FROM customers JOIN customer_steps AS step ON step.id = ${firstOpenStep}
     WHERE partner_id = ? AND standing = 'kept' AND joined_time <= ? AND next_visit_time < ? AND ${canBeReached}
       AND NOT EXISTS (SELECT 1 FROM processing_cards WHERE user_id = partner_id AND kind = 'visit'
         AND about BETWEEN customers.id || ' ' || next_visit_time AND customers.id || ' ' || next_visit_time || '~'
         AND complete_status = 0)
       AND ${which}`,
    id,
    before('3d'),
    today(),
    ...values,
  )

/** Of thousands of customers only those are looked at who have a card, and as many others as may get one. */
const stepsToTell = (caller: Caller) => [
  ...nextSteps(
    caller,
    `customers.id IN (SELECT customer_id FROM processing_cards JOIN customer_steps ON customer_steps.id = about
       WHERE user_id = ? AND kind = 'customerStep' AND complete_status = 0) ORDER BY joined_time DESC, step.id`,
    caller.id,
  ),
  ...nextSteps(
    caller,
    `NOT EXISTS (SELECT 1 FROM processing_cards WHERE user_id = partner_id AND kind = 'customerStep' AND about = step.id)
     ORDER BY joined_time DESC, step.id LIMIT ?`,
    stepsADay,
  ),
]

standingCard(
  'customerStep',
  (caller) => {
    const open = stepsToTell(caller)
    const counts = open.length ? countsFor(caller) : ''
    return open.map(({ customer, name, id, step }) => ({
      ...cardAbout(customer, 'FollowUp', triggers.newcomer),
      about: id,
      title: `跟进客户${name}`,
      task_content: `${wishFor(name, step)}。${counts}`,
      button_name: '去跟进',
    }))
  },
  atMost(stepsLeftToday),
)
