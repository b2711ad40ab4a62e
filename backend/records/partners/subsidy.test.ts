/*
 * Checks who may read whose subsidy figures, and that a finished month is paid exactly once. The
 * tests call a started backend and compare its answers with the bills, wallet and accounts behind
 * them. They share that backend, its database and a movable clock, so their order matters: the
 * first leaves a member's join time changed, the second an extended account and raised step
 * amounts, and the third ends with the clock in September 2040.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SubsidyKind } from '../../../contract/partners/subsidy'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { neighbours } from '../../seeds/home'
import { people, resetClock, setClock, startBackend } from '../../testing'
import { addCustomer } from '../customers/customers'
import { needUser } from '../people/users'
import { isPartner, openPartnerAccount, partnerAccount, partnerLevel } from './accounts'
import { joinEnterpriseWeChat, openEnterpriseWeChat } from './enterpriseWeChat'
import { addSteps, completeStep, indicators } from './steps'
import { monthSpan } from './months'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { supervisor, partner } = people
const details = (who: typeof supervisor, staff_id: string, subsidyt_type: SubsidyKind) =>
  backend.call(who, 'GET /indicator_statistics/query_guaranteed_subsidy_details', {
    staff_id,
    year_month: '',
    subsidyt_type,
  })

test('a leader sees how the members of the division do, and nobody else does', async () => {
  const team = await details(supervisor, supervisor.staffId, 'team_member_subsidy')
  // One member has met all indicators and one hasn't, at 20,000 cents each: 200.00 obtained and
  // 200.00 still open.
  expect(team.result.subsidy_info).toEqual({ have_obtained: '200.00', unattained: '200.00' })
  const member = needUser(neighbours.suqing)
  expect(team.result.indicator_info).toMatchObject({
    completed: [{ user_id: member.staffId, user_phone: '138****0011', completion_rate: 100 }],
    unfinished: [{ user_name: '马远航' }],
  })
  // A higher kind can be looked at and holds nothing yet.
  const department = await details(supervisor, supervisor.staffId, 'departmental_subsidy')
  // The supervisor's level doesn't open this kind, so membersFor returns an empty list before it
  // looks at anybody. The target in yuan is added regardless.
  expect(department.result.indicator_info).toMatchObject({ completed: [], unfinished: [], target_performance: 2000 })

  expect((await details(supervisor, member.staffId, 'customer_subsidy')).code).toBe(200)
  expect((await details(partner, member.staffId, 'customer_subsidy')).message).toContain('只能查看')
  const list = { start_date_time: monthSpan().from, stop_date_time: monthSpan().to }
  const records = (who: typeof supervisor, keyword = '') =>
    backend.call(who, 'POST /tarvoPartner/public/query_customer_subsidy_records_by_partner', {
      pageNo: 1,
      pageSize: 4,
      staff_id: member.staffId,
      subsidy_dimension_id: 'deal',
      keyword,
      ...list,
    })
  expect((await records(partner)).success).toBe(false)
  const { records: rows, total } = (await records(supervisor)).result
  // The page holds four rows while total counts all ten, and phone numbers leave the backend
  // masked.
  expect([rows.length, total, rows[0]!.customer_phone]).toEqual([4, 10, expect.stringMatching(/^139\*{4}\d{4}$/)])
  // A number is matched whole, by its fingerprint, and the dashes don't keep it from being found.
  expect((await records(supervisor, '139-2110-0003')).result.records).toHaveLength(1)
  const customers = (who: typeof supervisor) =>
    backend.call(who, 'POST /tarvoPartner/public/query_worker_customer_subsidy_detail', {
      staff_id: member.staffId,
      search_criteria: '',
      ...list,
    })
  expect([(await customers(partner)).success, (await customers(supervisor)).success]).toEqual([false, true])

  // Whose own account has ended reads the sums, and no customers.
  const { end_time } = partnerAccount(supervisor)!
  // whoseCustomers asks for an open account when the customers are another's, while the details
  // endpoint asks only whose, so it still answers. The old end_time is written back afterwards
  // because later tests use the supervisor too.
  db.update('partners', supervisor.staffId, { end_time: now() })
  for (const answer of [await records(supervisor), await customers(supervisor)])
    expect(answer.message).toContain('续期后可查看下级的客户')
  expect((await details(supervisor, member.staffId, 'customer_subsidy')).code).toBe(200)
  db.update('partners', supervisor.staffId, { end_time })

  // Who joins later has brought nothing in the months before.
  const joined = 'UPDATE division_members SET join_time = ? WHERE staff_id = ?'
  // One second after the month's end is enough for membersOf to leave the member out. Their 200.00
  // disappears, and the 200.00 open for the other member stays.
  db.run(joined, after('1s', monthSpan().to), member.staffId)
  const later = await details(supervisor, supervisor.staffId, 'team_member_subsidy')
  expect(later.result.subsidy_info).toEqual({ have_obtained: '0.00', unattained: '200.00' })
})

/** In cents, what somebody was paid as subsidy. */
const subsidies = ({ id }: { id: string }) =>
  db
    .all<{ money: number }>("SELECT money FROM bills WHERE movement = 'earn by subsidy' AND owner_id = ?", id)
    .map(({ money }) => money)

test('a month with all indicators met is paid once, also when a clock that was moved back brings it again', async () => {
  // The supervisor's fields only fill up the shape of a caller; id and staffId are overwritten by
  // the member's own.
  const member = { ...supervisor, ...needUser(neighbours.suqing) }
  const { id } = db.one<{ id: string }>(
    'SELECT id FROM customers WHERE partner_id = ? ORDER BY joined_time DESC',
    member.id,
  )!
  const broughtBy = async () => {
    const page = 'GET /tarvoPartner/public/erpcustomer/customerInformationDetails'
    const { result } = await backend.call(member, page, { id })
    return [result.customer_subsidy_completed, result.customer_subsidy_unfinished]
  }
  expect(await broughtBy()).toEqual(['0.00', '0.00'])
  // Taken before the clock moves, so it keeps meaning the month that is then over. Both later
  // moves count from its end.
  const month = monthSpan()
  setClock(after('2d', month.to))
  expect(await broughtBy()).toEqual(['30.00', '0.00'])
  // The month is a single bill of 1000.00 yuan, not one for each customer or step.
  expect(subsidies(member)).toEqual([100_000])
  // Afterwards the page tells what has arrived, and promises nothing more.
  const told = async (who: typeof supervisor) => {
    // The month has to be named, as the clock already stands in the next one.
    const wish = { staff_id: who.staffId, year_month: month.month, subsidyt_type: 'customer_subsidy' } as const
    return (await backend.call(who, 'GET /indicator_statistics/query_guaranteed_subsidy_details', wish)).result
      .subsidy_info
  }
  // Nothing is left open because canEarn refuses a month whose end lies before now.
  expect(await told(member)).toEqual({ have_obtained: '1000.00', unattained: '0.00' })
  expect(await told(supervisor)).toEqual({ have_obtained: '0.00', unattained: '0.00' })

  resetClock()
  const level = partnerLevel(member)
  await backend.operate(`POST partners/${neighbours.suqing}/extend`, { days: 90 })
  // With every step worth a hundred times as much, a second settlement of the month would show as
  // another amount.
  db.run(
    'UPDATE customer_steps SET subsidy_cents = subsidy_cents * 100 WHERE customer_id IN (SELECT id FROM customers WHERE partner_id = ?)',
    member.id,
  )
  setClock(after('1d', month.to))
  await broughtBy()
  // subsidyKey is made of the staff id and the month, so it is the same when the month comes
  // again. The one bill keeps its old amount, and the level isn't raised a second time.
  expect([subsidies(member), partnerLevel(member)]).toEqual([[100_000], level])
})

test('what was met before an account ended is paid, though the month went on, and the account stays open', async () => {
  const member = people.newcomer
  setClock('2040-07-01 10:00:00')
  await backend.call(partner, 'GET /user/getStaff', {})
  // Sixty days from 1 July run out on 30 August: after the steps are done on the 29th, but before
  // the month is over.
  openPartnerAccount(member, after('60d'))
  openEnterpriseWeChat(member)
  joinEnterpriseWeChat(member)
  // Noted before any step is done, so that the difference at the end is the subsidy alone.
  const had = holdings('wallet', member.id).available
  setClock('2040-08-29 10:00:00')
  // Ten customers who finish everything meet the highest target, 10, and with it those of 6, 4 and
  // 2.
  for (let left = 10; left; left--) {
    const customer = addCustomer({ partner_id: member.id, name: '新客户', standing: 'kept' })
    // The rows must exist first, since completeStep only updates them. It stamps them with the
    // current clock, 29 August.
    addSteps(customer)
    indicators.forEach(({ step }) => completeStep(customer, step))
  }
  // The 60 days are over but August isn't, so its subsidy can't have been paid yet. The account
  // has to count as open, and no card may speak of its expiry.
  setClock('2040-08-31 10:00:00')
  await backend.call(partner, 'GET /user/getStaff', {})
  expect(isPartner(member)).toBe(true)
  expect((await backend.openCards(member)).filter((title) => title.includes('到期'))).toEqual([])
  setClock('2040-09-01 10:00:00')
  // What is due to others is settled later than their own.
  await backend.call(member, 'GET /user/getStaff', {})
  expect(holdings('wallet', member.id).available - had).toBe(100_000)
  expect(isPartner(member)).toBe(true)
})
