/*
 * Keeps sample orders and moves them from review or payment to receipt. `place` creates an order;
 * after that `lives` holds the steps it may take, whether the agent, a timer, staff, a closing
 * account or an ended cooperation asks for one. What a step's `does` returns are further columns
 * to write along with the new state. Whether `cents` is 0 decides what is given back when an order
 * fails: a sample count or money. For the app, orders are joined with the work owed for them and
 * go through `shown`, which drops what the contract doesn't have.
 */
import {
  sampleStates as states,
  sampleWays as ways,
  type InfluencerSample,
  type SampleWorkState,
  type SampleState,
} from '../../../contract/distribution/samples'
import type { LogisticsTrace } from '../../../contract/goods/mallOrders'
import { messageKinds } from '../../../contract/messages'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { isDay, now, today } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { life } from '../../core/life'
import { repaidInWords } from '../../core/movements'
import { operator } from '../../core/operator'
import { owned } from '../../core/owned'
import { containing, needed, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { notifyUser, sentence } from '../messages/notifications'
import { whenClosing } from '../people/closing'
import { giveSamples } from './agents'
import { payBack } from './sampleReturns'
import { whenCooperationEnds } from './experts'
import { beginWork } from './sampleWorks'
import { unlessPlayed } from '../system/unplayed'

/** Samples that agents have sent to their influencers. An order keeps the goods and the receiver as they were. */
schema('sampleOrders', [
  `CREATE TABLE sample_orders (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    order_no TEXT NOT NULL UNIQUE,
    order_status INTEGER NOT NULL,
    work_sample_type INTEGER NOT NULL,
    platform INTEGER NOT NULL,
    product_id TEXT NOT NULL,
    product_name TEXT NOT NULL,
    product_images TEXT NOT NULL,
    platform_account TEXT NOT NULL,
    exexpert_nickname TEXT NOT NULL,
    recipients TEXT NOT NULL,
    recipients_phone TEXT NOT NULL,
    receiving_address TEXT NOT NULL,
    authorized_image TEXT NOT NULL DEFAULT '',
    cents INTEGER NOT NULL DEFAULT 0,
    payment_method INTEGER NOT NULL DEFAULT 0,
    create_time TEXT NOT NULL,
    review_time TEXT NOT NULL DEFAULT '',
    payment_time TEXT NOT NULL DEFAULT '',
    delivery_time TEXT NOT NULL DEFAULT '',
    remark TEXT NOT NULL DEFAULT '',
    logistics_name TEXT NOT NULL DEFAULT '',
    logistics_tracking_number TEXT NOT NULL DEFAULT '',
    logistics_trajectory TEXT NOT NULL DEFAULT ''
  ) STRICT;
  CREATE INDEX sample_orders_of_user ON sample_orders (user_id, order_status)`,
  // Who gets it, and when its price came back.
  `ALTER TABLE sample_orders ADD COLUMN expert_id TEXT NOT NULL DEFAULT '';
  ALTER TABLE sample_orders ADD COLUMN returned_time TEXT;
  UPDATE sample_orders SET expert_id = coalesce((
    SELECT id FROM experts WHERE experts.user_id = sample_orders.user_id AND experts.platform = sample_orders.platform
      AND daren_account = platform_account ORDER BY collaboration_status, id DESC LIMIT 1
  ), '')`,
  `CREATE INDEX sample_orders_by_status ON sample_orders (order_status)`,
])

/**
 * Parts of the answer that the table has no column for; `shown` works them out.
 */
type Hidden =
  | 'payment_amount'
  | 'latest_logistics_trajectory'
  | 'sample_sending_work_id'
  | 'sample_work_status'
  | 'work_create_time'
export interface OrderRow extends Omit<InfluencerSample, Hidden> {
  user_id: string
  expert_id: string
  platform_account: string
  authorized_image: string
  cents: number
  logistics_name: string
  logistics_tracking_number: string
  logistics_trajectory: string
}
/**
 * The three work fields are null together while an order has no work, as with a sample that isn't
 * for a video.
 */
type Listed = OrderRow & { work_id: string | null; work_status: SampleWorkState | null; work_time: string | null }

const orders = owned<OrderRow>('sample_orders', 'user_id')
/**
 * Looks among the caller's own orders only, so that another user's id ends with the same message
 * as one that doesn't exist.
 */
const mine = (caller: Caller, id: unknown) => orders.of(caller).get(id, '没有找到这个订单，请返回后重试。')

/**
 * The column is empty until the sample is shipped, and JSON.parse would throw on an empty string.
 */
const tracesOf = ({ logistics_trajectory: traces }: Pick<OrderRow, 'logistics_trajectory'>) =>
  (traces ? JSON.parse(traces) : []) as LogisticsTrace[]

/**
 * LEFT JOIN keeps orders without work in the list. It counts on one work per order at most: a
 * second would show the order twice.
 */
const withWork = `SELECT mine.*, work.id AS work_id, work.status AS work_status, work.create_time AS work_time
  FROM mine LEFT JOIN sample_works work ON work.order_id = mine.id`

/**
 * Takes the private columns off by name, so a column added to the table goes out to the app unless
 * it is named here as well.
 */
function shown(order: Listed): InfluencerSample {
  const {
    user_id: _owner,
    expert_id: _expert,
    authorized_image: _pictures,
    platform_account: _account,
    cents,
    work_id,
    work_status,
    work_time,
    ...rest
  } = order
  // The carrier's columns have an endpoint of their own; here only the newest event is told, which
  // is the first in the list.
  const { logistics_name: _carrier, logistics_tracking_number: _number, logistics_trajectory: _traces, ...told } = rest
  return {
    ...told,
    payment_amount: yuan(cents),
    latest_logistics_trajectory: tracesOf(order)[0]?.AcceptStation ?? '',
    sample_sending_work_id: work_id ?? '',
    sample_work_status: work_status,
    work_create_time: work_time ?? '',
  }
}

/** A sample that comes to nothing gives its count back, unless it was paid for. */
const comesToNothing = ({ user_id, cents }: OrderRow) => void (cents || giveSamples(user_id))

/**
 * Serves free and paid orders alike, since `comesToNothing` gives no count back where cents were
 * paid. The reason may be missing here, whereas `callOff` insists on one.
 */
function refuseOrder(order: OrderRow, sent: Record<string, unknown>) {
  comesToNothing(order)
  return { review_time: now(), remark: text(sent.reason) }
}

/** What is sold out by now can't be sent, and costs nothing. */
function callOff(order: OrderRow, sent: Record<string, unknown>) {
  const { user_id, cents, product_name: goods, exexpert_nickname: name } = order
  // Asked for before any money moves, so a command without a reason changes nothing.
  const reason = needed(sent.reason, 'Give the "reason".')
  // Approved free samples come this way too, as they share the paid state. Theirs is the second
  // sentence, and `refuseOrder` below gives the count back.
  const back = cents
    ? `您付的样品费用${yuan(cents)}元已返还到余额${repaidInWords(...payBack(order))}。`
    : '这次寄样次数已退回。'
  notifyUser(user_id, {
    kind: messageKinds.user,
    title: '样品无法寄出',
    content: `寄给“${name}”的“${goods}”无法寄出，原因：${sentence(reason)}${back}`,
  })
  // A sale may have brought the price back before the order was called off; the earlier time then
  // stays. For a free order `cents` is 0, and spreading 0 adds no returned_time.
  return { ...refuseOrder(order, sent), ...(cents && { returned_time: order.returned_time ?? now() }) }
}

/** The newest event first. */
function traced(order: OrderRow, event: string) {
  const trace: LogisticsTrace = { AcceptTime: now(), AcceptStation: event }
  return { logistics_trajectory: JSON.stringify([trace, ...tracesOf(order)]) }
}

/**
 * A timer gives neither company nor number, so both have defaults: an id ending in 0123456789 gets
 * SF0123456789.
 */
function ship(order: OrderRow, sent: Record<string, unknown>) {
  const logistics_name = text(sent.company, '顺丰速运')
  return {
    delivery_time: now(),
    logistics_name,
    logistics_tracking_number: text(sent.number, `SF${order.id.slice(-10)}`),
    ...traced(order, `【${logistics_name}】已揽收，正在发往目的地`),
  }
}

/**
 * Only a video leaves work to be done; a sample sent for orders is finished on receipt.
 */
function receive(order: OrderRow) {
  if (order.work_sample_type === ways.video) beginWork(order)
  return traced(order, '您的快件已签收，感谢使用')
}

/**
 * Requests with a caller come through `ask` as the agent, those without through `pass` as "time".
 * That is why cancelling appears twice: the agent may do it, and so may the end of a cooperation.
 * Once an order has left review it can't be cancelled, only refused before it is shipped.
 */
const lives = life<OrderRow, 'agent', SampleState, 'cancel' | 'approve' | 'refuse' | 'ship' | 'track' | 'receive'>(
  { table: 'sample_orders', column: 'order_status', who: { agent: orders.isOf } },
  [
    { from: states.review, request: 'cancel', who: 'agent', to: states.cancelled, does: comesToNothing },
    { from: states.review, request: 'cancel', who: 'time', to: states.cancelled, does: comesToNothing },
    {
      from: states.review,
      request: 'approve',
      who: 'time',
      to: states.paid,
      // Nothing was paid, but the wait for shipping counts from payment_time, so it has to be set
      // here.
      does: () => ({ review_time: now(), payment_time: now() }),
    },
    { from: states.review, request: 'refuse', who: 'time', to: states.refused, does: refuseOrder },
    { from: states.paid, request: 'refuse', who: 'time', to: states.refused, does: callOff },
    { from: states.paid, request: 'ship', who: 'time', to: states.shipped, does: ship },
    {
      from: states.shipped,
      request: 'track',
      who: 'time',
      to: states.shipped,
      // The state stays the same; the step only adds an event, and only while the sample is on its
      // way.
      does: (order, sent) => traced(order, needed(sent.event, 'Say what has happened as "event".')),
    },
    { from: states.shipped, request: 'receive', who: 'time', to: states.completed, does: receive },
  ],
)
/**
 * Takes an order's id and no caller, so whoever uses it must already know that the order is the
 * right one.
 */
export const moveOrder = lives.pass

/** The last first, so that none takes two at once. */
const steps = [
  ['3d', states.shipped, 'delivery_time', 'receive'],
  ['1d', states.paid, 'payment_time', 'ship'],
  ['2d', states.review, 'create_time', 'approve'],
] as const
// Each wait counts from a column that the step before has filled: approval sets payment_time,
// shipping sets delivery_time. A step that left its column empty would give the next one nothing
// to count from.
for (const [patience, state, since, request] of steps) {
  const waiting = { table: 'sample_orders', where: `order_status = ${state}`, since }
  unlessPlayed(patience, waiting, (id) => lives.pass(id, request))
}

const commands = {
  approve: 'Staff let a sample be sent.',
  refuse: 'Staff refuse to send it, or can’t send what was paid for: {"reason": "…"}.',
  ship: 'A carrier takes the sample along: {"company": "顺丰速运", "number": "SF1234567890"}.',
  track: 'The carrier tells where it is: {"event": "快件正在派送"}.',
  receive: 'The influencer has got it. For a video they owe their work from now on.',
} as const
// Object.entries knows the keys only as strings; the cast keeps them to requests that `lives` has.
for (const [request, line] of Object.entries(commands) as [keyof typeof commands, string][]) {
  operator(`POST influencers/samples/ORDER/${request}`, `${line} ORDER is the order’s number.`, (sent) => {
    // Staff name an order by its number, while `lives` goes by id.
    const order =
      db.one<OrderRow>('SELECT * FROM sample_orders WHERE order_no = ?', text(sent.ORDER)) ?? refuse('No such order.')
    // The whole request goes along, since the steps read "reason", "company", "number" and "event"
    // from it themselves.
    lives.pass(order.id, request, sent)
  })
}

whenClosing((caller) => {
  const onTheWay = `SELECT * FROM mine WHERE order_status IN (${states.paid}, ${states.shipped}) LIMIT 1`
  const [order] = orders.of(caller).all(onTheWay)
  // Refuses before anything is cancelled, so an account that can't be closed yet keeps its orders
  // in review.
  if (order) refuse(`您的寄样订单${order.order_no}还没有完成，请等达人收货后再注销。`)
  // Nobody is left for whom staff could let them be sent.
  const asked = orders.of(caller).all(`SELECT * FROM mine WHERE order_status = ${states.review}`)
  // Cancelling a free request also gives its sample back to the count.
  for (const { id } of asked) lives.ask(caller, id, 'cancel')
})

// Only requests still in review end with the cooperation; samples already paid for or approved go
// on their way.
whenCooperationEnds(({ id, user_id }) => {
  const asked = `SELECT id FROM sample_orders WHERE user_id = ? AND order_status = ${states.review} AND expert_id = ?`
  for (const order of db.all<{ id: string }>(asked, user_id, id)) lives.pass(order.id, 'cancel')
})

/** Answers the new order's id. */
export function place(userId: string, order: Record<string, Value>) {
  const id = newId()
  // An id ending in 0123456789 on 2025-03-14 gives JY202503140123456789. The column is UNIQUE, so
  // a number that came up twice would fail the insert.
  const order_no = `JY${today().replaceAll('-', '')}${id.slice(-10)}`
  // Columns the order doesn't name take the table's defaults. As `order` is spread last, a key in
  // it would win over those before it.
  db.insert('sample_orders', { id, user_id: userId, order_no, create_time: now(), ...order })
  return id
}

endpoint('GET /distribution/sample/getSampleOrderList', { for: 'user' }, (caller, sent) => {
  // Only the day of each time is used: "2025-03-05 10:00:00" as the end becomes "2025-03-05
  // 23:59:59" and takes in that whole day. A start that is no day becomes '', which sorts before
  // any time, and such an end becomes the year 9999, so either side may stay open.
  const [found, first, last, status] = [
    containing(sent.search),
    text(sent.startTime).slice(0, 10),
    text(sent.endTime).slice(0, 10),
    text(sent.orderStatus),
  ]
  // Both tables have id and create_time, hence the prefix `mine`. The status mark and its value
  // depend on the same test, or the values would no longer fit the marks.
  const { records, ...rest } = orders.of(caller).page<Listed>(
    sent,
    `${withWork} WHERE (mine.product_name LIKE ? ESCAPE '\\' OR exexpert_nickname LIKE ? ESCAPE '\\' OR order_no LIKE ? ESCAPE '\\')
       AND mine.create_time BETWEEN ? AND ? ${status ? 'AND order_status = ?' : ''} ORDER BY mine.create_time DESC, mine.id DESC`,
    found,
    found,
    found,
    isDay(first) ? first : '',
    `${isDay(last) ? last : '9999-12-31'} 23:59:59`,
    ...(status ? [whole(status)] : []),
  )
  return { ...rest, records: records.map(shown) }
})

// `mine` refuses first where the order isn't the caller's, so the row read after it is there.
endpoint('GET /distribution/sample/getOrderInfoById', { for: 'user' }, (caller, sent) =>
  shown(orders.of(caller).all<Listed>(`${withWork} WHERE mine.id = ?`, mine(caller, sent.id).id)[0]!),
)

endpoint('GET /distribution/sample/queryLogisticsById', { for: 'user' }, (caller, sent) => {
  // The events go out as the JSON text they are stored as, empty before shipping.
  const { logistics_name, logistics_tracking_number, logistics_trajectory } = mine(caller, sent.id)
  return { logistics_name, logistics_tracking_number, logistics_trajectory }
})

endpoint('POST /distribution/cancel/order', { for: 'user' }, (caller, sent) => {
  lives.ask(caller, mine(caller, sent.id).id, 'cancel')
  return answer(null, { message: '订单已取消' })
})
