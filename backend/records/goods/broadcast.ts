import type { BroadcastNotice } from '../../../contract/home'
import { before } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { letTimePass } from '../../core/ledger'

/** Good things that happened to others since yesterday, the newest first: the app says that they have just happened. */
endpoint('POST /order/message', { for: 'user' }, (caller) => {
  letTimePass()
  return db.all<BroadcastNotice>(
    `SELECT events.type, staff.name, staff.photo, printf('%.2f', events.cents / 100.0) AS savings FROM (
       SELECT 'register' AS type, id AS user_id, 0 AS cents, create_time FROM users
       UNION ALL SELECT 'addMerchant', id, 0, create_time FROM merchants WHERE state = 2
       UNION ALL SELECT 'task', owner_id, money, create_time FROM bills WHERE movement = 'pay' AND account = 'wallet'
       UNION ALL SELECT 'income', owner_id, -money, end_time FROM bills WHERE movement = 'withdraw' AND state = 50
     ) events JOIN users ON users.id = events.user_id JOIN staff ON staff.id = users.staff_id
     WHERE events.create_time >= ? AND users.id <> ? ORDER BY events.create_time DESC LIMIT 10`,
    before('24h'),
    caller.id,
  )
})
