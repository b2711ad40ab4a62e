import { afterAll, beforeAll, expect, test } from 'vitest'
import { after } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { payoutArrived, withdraw } from '../../core/movements'
import { neighbours } from '../../seeds/home'
import { buy, goodsNamed, newNumber } from '../../seeds/purchases'
import { advanceClock, closeAccount, msOf, people, startBackend } from '../../testing'
import { paid } from '../customers/shopOrders'
import { needUser, phoneOfNobody } from '../people/users'
import { teamOf } from './divisions'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { supervisor } = people
const customerOf = ({ id }: { id: string }) =>
  db.one<{ id: string }>("SELECT id FROM customers WHERE partner_id = ? AND standing = 'kept'", id)!.id

test('a partner leaves after they were paid, and lets go of customers and division', async () => {
  const leave = () => closeAccount(supervisor)
  expect(leave).toThrow('佣金未结算')
  advanceClock(msOf('40d'))
  await backend.call(people.partner, 'GET /user/getStaff', {})
  const cents = holdings('wallet', supervisor.id).available
  const [payout] = withdraw({
    key: 'all',
    cents,
    owner: supervisor.id,
    way: '支付宝提现',
    tax: 0,
    arrives: after('1d'),
  })
  payoutArrived(payout!.id)
  const distributor = { name: '小满', phone: '13912345678' }
  expect(await backend.operate(`POST stores/${supervisor.phone}/distributors`, distributor)).toHaveProperty('openid')
  const late = newNumber()
  buy({ number: late, customer: customerOf(supervisor), goods: goodsNamed('赣南脐橙 5斤装') }, '待付款')
  leave()
  db.update('users', supervisor.id, { phone: phoneOfNobody(supervisor.id) })
  paid(late)
  expect(
    db.one('SELECT 1 FROM commissions WHERE partner_id = ? AND settled_time IS NULL', supervisor.id),
  ).toBeUndefined()
  expect(teamOf(supervisor)).toEqual([])
  for (const place of ['stores', 'store_distributors']) {
    expect(db.one(`SELECT 1 FROM ${place} WHERE user_id = ?`, supervisor.id)).toBeUndefined()
  }
  expect(db.one('SELECT 1 FROM customers WHERE partner_id = ?', supervisor.id)).toBeUndefined()
  const join = {
    worker_user_id: '',
    worker_user_avatar: '',
    worker_user_name: '',
    worker_user_level: '1',
    join_status: '1',
  } as const
  const other = db.one<{ id: string }>('SELECT id FROM divisions')!
  const member = needUser(neighbours.suqing)
  expect(
    (await backend.call(member, 'POST /tarvoPartner/public/join_team_group', { team_group_id: other.id, ...join }))
      .code,
  ).toBe(200)
})
