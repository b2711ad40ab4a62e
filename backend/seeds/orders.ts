/*
 * Gives the talent two addresses and orders in different states. Finished or waiting orders are
 * written straight into the table, while the one paid 20 hours ago goes through the real payment.
 * The order tied to a promotion first needs an accepted take, whose work is handed in eight days
 * later.
 */
import { mallOrderStates as states } from '../../contract/goods/orders'
import { payTypes } from '../../contract/money'
import { after, before, type Duration } from '../core/clock'
import { db, type Value } from '../core/database'
import { specOf } from '../records/goods/mall'
import { mine, payFor } from '../records/goods/orders'
import { payPlayed } from '../records/money/payments'
import { apply } from '../records/tasks/applications'
import { takes } from '../records/tasks/takeLife'
import { people } from './people'
import { goods, promotions } from './promotions'
import { idsOf } from './samples'
import { happened, story } from './story'
import { callerOf } from './tasks'

/** Samples that the talent has ordered, and where they go. */

const idOf = idsOf(6)
/**
 * Must stay the number of the shipped order in the story below, since other modules can find the
 * parcel by it.
 */
export const parcelOnItsWay = idOf(14)
const home = { address_province: '410000', address_city: '410100', address_area: '410105' }

const addresses = [
  { details_address: '花园路68号 3单元1201', default_address: 1 },
  { details_address: '农业路东段9号 创意园B座', default_address: 0 },
]

/**
 * The order keeps its own copy of the address text beside the id of the first address.
 */
const parcel = {
  shipping_address_id: idOf(1),
  recipients: people.talent.realname,
  recipients_phone: people.talent.phone,
  receiving_province: '河南省',
  receiving_market: '郑州市',
  receiving_area: '金水区',
  receiving_address: addresses[0]!.details_address,
}

const by = (waybill_no: string) => ({ delivery_method: '顺丰速运', waybill_no })

/**
 * Numbers also make the ids, and addresses use 1 and 2 of the same series, so orders start at 11.
 * What is in more is spread last and wins over the defaults.
 */
const order = (
  at: number,
  ago: Duration,
  order_status: number,
  [product_id, spec]: [string, number],
  more: Record<string, Value> = {},
) => {
  // The spec is padded to four digits: 31 gives 1780000000000050031. It must exist, as must the
  // product, because nothing here handles a missing one.
  const { id, form_name, cents, guide_cents, specification_drawing } = specOf(
    `178000000000005${`${spec}`.padStart(4, '0')}`,
  )!
  const { product_name } = db.one<{ product_name: string }>(
    'SELECT product_name FROM mall_goods WHERE id = ?',
    product_id,
  )!
  // The piece price is promised back only if the order names a take; otherwise the promise is 0.
  db.insert('mall_orders', {
    id: idOf(at),
    user_id: people.talent.id,
    order_no: `YP20260000${at}`,
    order_status,
    create_time: before(ago),
    product_id,
    product_name,
    create_by_photo: specification_drawing,
    specification_drawing,
    specification_id: id,
    specification_name: form_name,
    piece_cents: cents,
    guide_cents,
    promised_cents: more.task_feedback_id ? cents : 0,
    product_count: 1,
    payment_method: payTypes.alipay,
    ...parcel,
    ...more,
  })
}

story(() => {
  const { id: user_id, realname: name, phone: phone_number } = people.talent
  for (const [at, address] of addresses.entries()) {
    db.insert('addresses', {
      id: idOf(at + 1),
      userid: user_id,
      create_time: before('60d'),
      name,
      phone_number,
      ...home,
      ...address,
    })
  }
  order(11, '40d', states.cancelled, [goods.towel, 31])
  order(12, '30d', states.completed, [goods.coffee, 21], {
    payment_time: before('30d'),
    delivery_time: before('29d'),
    ...by('SF1438000096'),
  })
  order(14, '3d', states.shipped, [goods.tea, 11], {
    payment_time: before('3d'),
    delivery_time: before('2d'),
    ...by('SF1438000217'),
  })
  // Created 2 hours ago and due in 22, so it has the same 24 hours to pay as the order below.
  order(16, '2h', states.unpaid, [goods.towel, 31], { due_time: after('22h') })
})

happened('20h', () => {
  // Has to be unpaid and within its time when payFor gets it, so it is created in the same moment
  // and due 24 hours later.
  order(15, '0s', states.unpaid, [goods.coffee, 22], { due_time: after('24h') })
  const caller = callerOf(people.talent)
  payPlayed(payFor(caller, mine(caller, idOf(15))))
})

// One has served its work, which waits for the platform, as the price of the sample does.
happened('20d', () => {
  // The take comes before the order, because the order stores its id as task_feedback_id.
  const take = apply(callerOf(people.talent), promotions.towel, true)!
  takes.pass(take.id, 'accept')
  const work = { task_type: '1', task_id: promotions.towel, task_feedback_id: take.id }
  order(13, '0s', states.cashBack, [goods.towel, 31], {
    payment_time: before('0s'),
    delivery_time: after('1d'),
    ...by('SF1438000134'),
    ...work,
  })
})
happened('12d', () => {
  // Finds the take made in the block of 20 days ago, by the promotion alone, so that block must
  // have been played.
  const { id } = db.one<{ id: string }>('SELECT id FROM takes WHERE task_id = ?', promotions.towel)!
  // Three picture paths in one string, parted by commas.
  const attachment = ['gift', 'note', 'camera'].map((name) => `/files/upFiles/static/images/samples/${name}.png`).join()
  takes.ask(callerOf(people.talent), id, 'hand in promotion', { attachment })
})
