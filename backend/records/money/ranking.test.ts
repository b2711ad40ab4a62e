/*
 * Compares the rankings that the API gives with the income statements, then lets one person earn
 * more and watches the order and the friend mark follow. The steps build on each other within a
 * single test.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { earn } from '../../core/movements'
import { neighbours } from '../../seeds/home'
import { people, startBackend } from '../../testing'
import { db } from '../../core/database'
import { userByPhone } from '../people/users'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

test('people are ranked by all that they have earned, in the country or in one city', async () => {
  const nationwide = async () =>
    (await backend.call(people.talent, 'GET /user/getASummary')).result.cumulativeIncomeList
  const inCity = async (region: string) =>
    (await backend.call(people.talent, 'GET /user/getRegionRanking', { region })).result.cumulativeIncomeList

  const list = await nationwide()
  const cents = list.map(({ money }) => Number(money) * 100)
  expect(cents).toEqual(cents.toSorted((one, other) => other - one))
  for (const { userId, money } of list) {
    const { result } = await backend.call({ id: userId }, 'GET /vl/buVlPersonalIncomeStatement/queryById')
    // The user id stands on both sides so that a mismatch shows whose income differs.
    expect([userId, money]).toEqual([userId, result.cumulativeIncome.toFixed(2)])
  }

  const before = await inCity('郑州市')
  expect(before.map(({ realname }) => realname)).toEqual(['苏晴', '马远航', '何静'])
  const { id, staff_id } = userByPhone(neighbours.hejing)!
  // She stood third in the city. Another 2000.00 yuan puts her first, which shows that a new bill
  // reaches the ranking without a recount.
  earn({ key: 'a good day', cents: 200_000, user: id, by: 'orders' })
  db.update('staff', staff_id, { director_id: people.talent.staffId })
  expect((await inCity('郑州市'))[0]).toMatchObject({ userId: id, friendsState: true })
  expect(await inCity('')).toEqual([])
  // The nationwide list is kept for a minute, so the changed director shows only after it has been
  // read again.
  await backend.operate('POST clock', { advance: '2m' })
  expect((await nationwide()).find(({ userId }) => userId === id)?.friendsState).toBe(true)
})
