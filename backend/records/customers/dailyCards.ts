import { orderStates } from '../../../contract/customers/orders'
import { cardObjects } from '../../../contract/messages'
import { contactStep, stepStates } from '../../../contract/customers/customers'
import { yuan } from '../../core/cents'
import { after, before, today } from '../../core/clock'
import { db } from '../../core/database'
import { sentence } from '../messages/notifications'
import { standingCard } from '../messages/processingCards'
import { isPartner } from '../partners/accounts'
import { triggers } from './scripts'

/** What there is to do with customers today: each card is about one of them, and what their partner puts away is done. */

const tonight = () => `${today()} 23:59:59`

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

standingCard('visit', (caller) => {
  if (!isPartner(caller)) return
  const due = db.all<{ id: string; name: string; said: string | null }>(
    `SELECT id, name, (SELECT content FROM customer_visits WHERE customer_id = customers.id ORDER BY visit_time DESC LIMIT 1) AS said
     FROM customers WHERE partner_id = ? AND standing = 'kept' AND next_visit_time = ? ORDER BY id`,
    caller.id,
    today(),
  )
  return due.map(({ id, name, said }) => ({
    ...cardAbout(id, 'Interaction', triggers.visit),
    about: `${id} ${today()}`,
    title: `回访客户${name}`,
    task_content: `您约好今天回访${name}。${said ? `上次：${sentence(said)}` : '问问近况，并约好下次回访的时间。'}`,
    task_end_time: tonight(),
    button_name: '去回访',
  }))
})

const hasCard = (kind: string, about: string, isDone: 0 | 1) =>
  `EXISTS (SELECT 1 FROM processing_cards
     WHERE user_id = partner_id AND kind = '${kind}' AND about = ${about} AND complete_status = ${isDone})`

/** The end of a question for a few at a time: nothing new takes the place of what still waits, and nothing comes twice. */
const fewOf = (kind: string, about: string, time: string) =>
  `AND NOT ${hasCard(kind, about, 1)} ORDER BY ${hasCard(kind, about, 0)} DESC, ${time} DESC, ${about} LIMIT ?`
const few = 5

standingCard('newCustomer', (caller) => {
  if (!isPartner(caller)) return
  const came = db.all<{ id: string; name: string; source: string; joined_time: string }>(
    `SELECT id, name, clue_sources_name AS source, joined_time FROM customers
     WHERE partner_id = ? AND standing = 'kept' AND joined_time > ? AND next_visit_time = ''
     ${fewOf('newCustomer', 'customers.id', 'joined_time')}`,
    caller.id,
    before('3d'),
    few,
  )
  return came.map(({ id, name, source, joined_time }) => ({
    ...cardAbout(id, 'FollowUp', triggers.newcomer),
    about: id,
    title: `跟进新客户${name}`,
    task_content: `${name}是新来的客户${source ? `（${source}）` : ''}。打个招呼，加为企业微信好友，问问最关心什么。`,
    task_end_time: after('3d', joined_time),
    button_name: '去跟进',
  }))
})

/** Goods have arrived: a good moment to ask how they are. */
standingCard('arrivedOrder', (caller) => {
  if (!isPartner(caller)) return
  const arrived = db.all<{ id: string; customer: string; name: string; goods_id: string; goods: string; time: string }>(
    `SELECT customer_orders.id, customers.id AS customer, name, goods_id, order_goods AS goods, received_time AS time
     FROM customers JOIN customer_orders ON customer_id = customers.id
     WHERE partner_id = ? AND standing = 'kept' AND order_status_name = '${orderStates.received}' AND received_time > ?
     ${fewOf('arrivedOrder', 'customer_orders.id', 'received_time')}`,
    caller.id,
    before('7d'),
    few,
  )
  return arrived.map(({ id, customer, name, goods_id, goods, time }) => ({
    ...cardAbout(customer, 'Product', triggers.evaluation, { product_id: goods_id, product_name: goods }),
    about: id,
    title: `${name}的订单已送达`,
    task_content: `${name}收到了“${goods}”。问问满意吗，请他打个分，并上传聊天截图。`,
    task_start_time: time,
    task_end_time: after('7d', time),
    button_name: '去评价',
  }))
})

/** So many customers a day are led a step further. */
const stepsADay = 3

function wishFor(name: string, step: string) {
  if (step === contactStep) return `加${name}为企业微信好友`
  return `${step.startsWith('传达') ? '向' : '带'}${name}${step}`
}

standingCard('customerStep', (caller) => {
  if (!isPartner(caller)) return
  const doneToday = db.one<{ count: number }>(
    `SELECT count(*) AS count FROM processing_cards
     WHERE user_id = ? AND kind = 'customerStep' AND complete_status = 1 AND completion_time >= ?`,
    caller.id,
    today(),
  )!.count
  const open = db.all<{ customer: string; name: string; id: string; step: string; cents: number }>(
    `SELECT customers.id AS customer, name, step.id, subsidy_dimension_id_name AS step, subsidy_cents AS cents
     FROM customers JOIN customer_steps AS step ON step.id = (
       SELECT id FROM customer_steps WHERE customer_id = customers.id AND completion_status <> ${stepStates.done} ORDER BY id LIMIT 1)
     WHERE partner_id = ? AND standing = 'kept' AND joined_time <= ? AND next_visit_time < ?
     ${fewOf('customerStep', 'step.id', 'joined_time')}`,
    caller.id,
    before('3d'),
    today(),
    Math.max(0, stepsADay - doneToday),
  )
  return open.map(({ customer, name, id, step, cents }) => ({
    ...cardAbout(customer, 'FollowUp', triggers.newcomer),
    about: id,
    title: wishFor(name, step),
    task_content: `完成后您可得${yuan(cents)}元补贴。`,
    button_name: '去跟进',
  }))
})
