/*
 * Plays three months on one back end and compares what the rankings and the sellers' own pages
 * show after each. `rankings` gathers the public lists, with a reading from before the first
 * month, and `figures` reads one seller's amounts, which are held against those of the month
 * before. Every month builds on the data of the last, so the order of the steps counts. Bills and
 * merchants are read straight from the database at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { db } from './core/database'
import { holdings } from './core/ledger'
import { isPartner } from './records/partners/accounts'
import { people, startBackend } from './testing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { partner, supervisor, invited, talent, merchant } = people
const paged = { pageNo: 1, pageSize: 50 }

/** What everybody sees of the last month. */
async function rankings() {
  // The last checks go through the keys of this result, so a list that is added here is checked
  // along with the others.
  const ask = backend.call
  const home = (await ask(talent, 'GET /wxdistribution/homePage/hotGoodsAndBrands')).result
  return {
    goods: home.goods_list,
    brands: home.brand_list,
    earnings: home.earnings_list,
    free: (await ask(talent, 'POST /qelapi/statistics/zeroGoodsRank', { page: 1, limit: 10 })).data.list,
    stores: (await ask(partner, 'GET /boss/page/shop/revenue/ranking', paged)).result.records,
    teams: (await ask(partner, 'GET /boss/page/team/revenue/ranking', paged)).result.records,
    bosses: (await ask(partner, 'GET /boss/page/commissionRanking', paged)).result.mapIPage.records,
    workers: (await ask(partner, 'GET /boss/page/userIncomeRank')).result,
    incomes: (await ask(talent, 'GET /user/getASummary')).result.cumulativeIncomeList,
    storeGoods: (await ask(partner, 'GET /wxdistribution/homePage/wxGoodsRank')).result,
  }
}

/** What somebody who sells reads of their own. */
async function figures(who: typeof partner) {
  // The wallet comes straight from the ledger, in cents; the rest is asked for through the
  // endpoints as `who`.
  return {
    wallet: holdings('wallet', who.id).available,
    settled: (await backend.call(who, 'GET /tarvoPartner/public/getCommissionAmount', { id: '' })).result
      .settled_commission,
    month: (
      await backend.call(who, 'GET /tarvoPartner/public/getShopIncome', { id: '', boss_membership_start_date: '' })
    ).result,
  }
}

test('in a quarter of a year nobody’s figures stand still, and no ranking is empty', async () => {
  const asked = { staff_id: invited.staffId, characteristic: 'INVITATION_ACTIVATE' } as const
  // The account is opened here and not beforehand, so this has to succeed before the first figures
  // of `invited` are taken.
  const opened = await backend.call(invited, 'POST /qel_project/public/open_partnership_account', asked)
  expect(opened.success).toBe(true)
  expect((await backend.call(invited, 'POST /tarvoPartner/public/addUser', { full_id: '' })).success).toBe(true)
  const sellers = [partner, supervisor, invited]
  const months = [await rankings()]
  let own = await Promise.all(sellers.map(figures))
  for (const _month of [1, 2, 3]) {
    const played = await backend.operate('POST month', {})
    expect(played).toMatchObject({ customers: expect.any(Number) as number })
    months.push(await rankings())
    const theirs = await Promise.all(sellers.map(figures))
    // `Promise.all` keeps the order of `sellers`, so one index fits `theirs`, `own` and `sellers`.
    theirs.forEach((figure, at) => {
      // The wallet has to grow with each month. The month's income may also fall, but not stay the
      // same.
      expect(figure.wallet, sellers[at]!.realname).toBeGreaterThan(own[at]!.wallet)
      expect(figure.month).not.toEqual(own[at]!.month)
    })
    // Otherwise each month would be held against the start, and one that brought nothing could
    // pass on the earnings of an earlier one.
    own = theirs
  }
  for (const name of Object.keys(months[0]!) as (keyof (typeof months)[0])[]) {
    // Four readings, at least three of them different: A, B, B, C passes, while A, A, B, B fails.
    const seen = months.map((month) => month[name])
    // The reading from before the first month may be empty, the three after it may not.
    seen.slice(1).forEach((rows) => expect(rows, name).not.toHaveLength(0))
    // Two months can come to the same amounts by chance.
    expect(new Set(seen.map((rows) => JSON.stringify(rows))).size, name).toBeGreaterThan(2)
  }
  expect(holdings('funds', merchant.id).available).toBeGreaterThan(0)
  // Staff have seen to what waited for them: whoever meets each month is paid for it, and stays a partner.
  const paid = "SELECT remark FROM bills WHERE owner_id = ? AND movement = 'earn by subsidy'"
  // At least two such bills must have come out of the three months.
  expect(db.all(paid, invited.id).length).toBeGreaterThan(1)
  expect(isPartner(invited)).toBe(true)
  expect(db.all('SELECT id FROM merchants WHERE state = 0 AND NOT is_fee_due')).toEqual([])
}, 60_000)
