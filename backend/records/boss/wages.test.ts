/*
 * Plays one month of BOSS work for five members against a running backend and a clock set by hand.
 * The first member reaches all goals, and each of the others misses one, so one run covers the
 * payment and the reasons for refusing it. Visits and orders are made first, then the days are
 * shared one by one, and last the clock crosses the month's end to see what is paid and told.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { after } from '../../core/clock'
import { db } from '../../core/database'
import { resetClock, setClock, startBackend } from '../../testing'
import { createUser } from '../people/users'
import { visit } from '../stores/effects'
import { extendMembership } from './membership'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterEach(resetClock)
afterAll(() => backend.stop())

const idOf = (sql: string) => db.one<{ id: string }>(sql)!.id

test('a month of shared posters and articles is paid once on the first, if its orders and clicks were reached', async () => {
  const first = '2033-03-01 00:00:00'
  setClock(first)
  const [meId, article] = [
    idOf('SELECT id FROM promotion_pictures LIMIT 1'),
    idOf("SELECT id FROM moments_materials WHERE material_type = '1' LIMIT 1"),
  ]
  // The position in this list decides what a member lacks: 1 gets two orders instead of three, 2
  // stops after 21 days, 3 has no membership, 4 has all visits from one friend.
  const members = ['全勤', '缺单', '差一天', '无会员', '自己点'].map((realname, at) => {
    const phone = `1390000120${at}`
    const id = createUser({ phone, realname })
    const staffId = db.one<{ staffId: string }>('SELECT staff_id AS staffId FROM users WHERE id = ?', id)!.staffId
    if (at !== 3) extendMembership({ id, staffId }, 60)
    db.transaction(() => {
      // `clicks % 100` spreads 1000 visits over 100 friends, 10 each, which is just the daily
      // limit for one person, so all 1000 count. The same number from 'only friend' counts as 10.
      for (let clicks = 1000; clicks; clicks--) visit(id, at === 4 ? 'only friend' : `friend ${clicks % 100}`)
    })
    return { phone, id }
  })
  for (const [at, { phone }] of members.entries())
    for (let order = at === 1 ? 2 : 3; order; order--)
      await backend.operate(`POST shop/W${at}${order}/paid`, {
        customer: '13912340077',
        goods: '赣南脐橙 5斤装',
        through: phone,
      })

  const share = async (who: { phone: string; id: string }) => {
    await backend.call(who, 'POST /boss/member/posterShared', { meId })
    await backend.call(who, 'POST /tarvoPartner/public/momentsMaterials/useCount', { id: article, user_id: who.id })
  }
  // Days 0 to 23 put the clock at 09:00 from the 1st to the 24th of March.
  for (let day = 0; day < 24; day++) {
    // In the morning: a slow machine may need seconds for all that comes before it.
    setClock(after(`${day * 24 + 9}h`, first))
    await Promise.all(members.filter((_, at) => at !== 2 || day < 21).map(share))
  }
  // One of the two is no day's work.
  await backend.call(members[2]!, 'POST /boss/member/posterShared', { meId })
  const wages = async () =>
    Promise.all(members.map(async (who) => (await backend.call(who, 'GET /boss/member/wage')).result.earned))
  expect(await wages()).toEqual(['240.00', '0.00', '0.00', '0.00', '0.00'])

  const paid = () =>
    members.map(({ id }) =>
      db.all("SELECT money FROM bills WHERE owner_id = ? AND title = '保底工资'", id).map((bill) => bill.money),
    )
  setClock('2033-03-31 23:59:59')
  await wages()
  expect(paid()).toEqual([[], [], [], [], []])
  // The clock goes back into March after the first payment and then forward again; a single bill
  // must remain.
  for (const moment of ['2033-04-01 00:00:01', '2033-03-31 12:00:00', '2033-04-02 00:00:00']) {
    setClock(moment)
    await wages()
  }
  expect(paid()).toEqual([[240_00], [], [], [], []])
  const told = async (at: number) =>
    (await backend.cards(members[at]!))
      .filter(({ title }) => title.includes('保底工资'))
      .map((card) => card.task_content)
  expect(await told(0)).toEqual(['您完成了24天工作，240.00元已转入您的余额。'])
  expect(await told(1)).toEqual(['出单2单，需要3单（自己购买的不计）。'])
  expect(await told(2)).toEqual(['每日工作完成21天，满22天才有保底工资。'])
  // Without a membership no share was noted, so no month waits to be settled and no card is sent.
  expect(await told(3)).toEqual([])
  expect(await told(4)).toEqual(['商品点击13次，需要1000次（每人每天最多计10次）。'])
})
