/*
 * Follows a partner's daily cards over simulated days: visits agreed on, new customers, arrived
 * orders and next steps. A test changes something through an endpoint or an operator call, moves
 * the clock, then reads the card list and compares titles, states or first sentences. The order of
 * awaits matters, also inside array literals, because helpers such as `day` move the clock before
 * they read. Cards leave the list when the partner puts them away, when what they ask for has
 * happened, or when their customer no longer waits.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { customerIds } from '../../seeds/customers'
import { people, startBackend } from '../../testing'

const { partner } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeEach(async () => {
  backend = await startBackend()
  // A fixed day, because one test expects '3月12日', two days after this one. The clock is set first
  // so that the reset runs at that time.
  await backend.operate('POST clock', { now: '2027-03-10 10:00:00' })
  await backend.operate('POST reset')
})
afterEach(() => backend.stop())

/**
 * The search also looks into the text: '回访李强' stands only in task_content, as the title reads
 * 回访客户李强. 'history' asks for cards that have left the current list.
 */
const cards = async (search_content = '', task_center_type?: 'history') =>
  (
    await backend.call(partner, 'GET /task_processing_center/query_today_need_track_customer_list', {
      staff_id: partner.staffId,
      pageNo: 1,
      pageSize: 50,
      search_content,
      ...(task_center_type && { task_center_type }),
    })
  ).result.records
const titles = async (about: string) => (await cards(about)).map(({ title }) => title)
/**
 * Only the first sentence is compared; what follows varies with the next step, the last talk or
 * the month's score.
 */
const tasks = async (about: string) => (await cards(about)).map(({ task_content }) => task_content.split('。')[0])
const finish = async (ids: string[]) => backend.call(partner, 'POST /task_processing_center/updateById', { ids })
const speakWith = (customer_id: string, next_visit_time: string) =>
  backend.call(partner, 'POST /tarvoPartner/public/addVisitRecord', {
    customer_id,
    next_visit_time,
    servicer_id: '',
    tarvo_id: '',
    customer_type: 11,
    content: '想买给父母',
    platform_servicer_id: '',
    imageList: '',
  })

const state = async (about: string) =>
  (await cards(about)).map(({ task_state, task_content }) => [task_state, task_content.split('。')[0]])

test('a visit that was agreed on waits until the customer was spoken with, however late, or the card put away', async () => {
  const id = customerIds.liqiang
  await speakWith(id, after('2d').slice(0, 10))
  const day = async (advance = '1d') => {
    await backend.operate('POST clock', { advance })
    return state('回访李强')
  }
  // 11 March brings nothing, 12 March the card. Once that day is over it turns to state 2 and
  // stays, whether one day late or 61.
  expect([await day(), await day()]).toEqual([[], [[0, '您约好今天回访李强']]])
  expect([await day(), await day('60d')]).toEqual(Array(2).fill([[2, '您约好3月12日回访李强，还没有联系']]))

  await speakWith(id, after('1d').slice(0, 10))
  // The talk came after the agreed day, which finishes the old card with state 3. The new date is
  // tomorrow, so nothing is due yet.
  expect(await state('回访李强')).toEqual([])
  expect((await cards('回访李强', 'history'))[0]!.task_state).toBe(3)
  await day()
  expect((await cards('回访李强'))[0]!.task_content).toContain('想买给父母')
  await finish((await cards('回访李强')).map((card) => card.id))
  // The date is still due, but a card would be about the same customer and day as the one put
  // away, so it must not come back.
  expect(await day()).toEqual([])
})

test('a visit that is agreed on for the same day waits for another one', async () => {
  const speakToday = async () => {
    // The visit is later than the bare date it names ('2027-03-10 10:00:00' > '2027-03-10'), so
    // without agreedSameDay it would finish its own card at once. The list is read twice below, as
    // the card must also survive a reading.
    await speakWith(customerIds.liqiang, now().slice(0, 10))
    await backend.operate('POST clock', { advance: '1m' })
    return [await state('回访李强'), await state('回访李强')]
  }
  const waits = [[0, '您约好今天回访李强']]
  // The second talk, a minute later, ends the first card and brings one of its own, so one card
  // waits and not two.
  expect([await speakToday(), await speakToday()]).toEqual(Array(2).fill([waits, waits]))
  await speakWith(customerIds.liqiang, after('7d').slice(0, 10))
  expect(await state('回访李强')).toEqual([])
})

test('whoever is visited as agreed can be led a step further', async () => {
  await speakWith(customerIds.wangjianguo, after('1d').slice(0, 10))
  await backend.operate('POST clock', { advance: '1d' })
  // The whole text this time: the promise, the first step still open, and what was said at the
  // last visit.
  expect((await cards('回访王建国'))[0]!.task_content).toBe(
    '您约好今天回访王建国。下一步：带王建国完成企业价值的有奖问答。上次：想买给父母。',
  )
})

test('only what was done is done: other customers still wait, also when new ones come or the account ends', async () => {
  const steps = async () => (await cards('跟进客户')).map(({ id }) => id)
  // Five days leave three cards waiting, not three for each day.
  for (let day = 5; day; day--) await backend.operate('POST clock', { advance: '1d' })
  const [first, ...others] = await steps()
  expect(others).toHaveLength(2)
  await finish([first!])
  await backend.operate('POST clock', { advance: '1m' })
  // One of today's three is used up and two still wait, so no third comes before tomorrow.
  expect(await steps()).toEqual(others)
  await backend.operate('POST clock', { advance: '1d' })
  expect(await steps()).toHaveLength(3)
  expect(await steps()).toEqual(expect.arrayContaining(others))

  // An ended account lowers the limit for new cards to 0, while those that wait stay.
  db.run('UPDATE partners SET end_time = ? WHERE id = ?', now(), partner.staffId)
  await backend.operate('POST clock', { advance: '1d' })
  expect(await steps()).toEqual(expect.arrayContaining(others))
  // Without an account there is no month's sum to work for.
  expect(await cards('计入本月指标')).toEqual([])
  // The customers wait no longer, and nobody has spoken with them.
  for (const advance of ['35d', '5d']) {
    await backend.operate('POST clock', { advance })
    await cards()
  }
  expect(await cards()).toEqual([])
  const lost = (await cards('跟进客户', 'history')).filter(({ id }) => others.includes(id))
  // State 2 with complete_status 1 means closed without the step being done, unlike the 3 of a
  // customer who was spoken with. The filter leaves out the card that was put away.
  expect(lost.map(({ task_state, complete_status }) => [task_state, complete_status])).toEqual(Array(2).fill([2, 1]))
})

test('whoever has put all cards away gets new ones by what happens with customers', async () => {
  // Each day's cards are put away, so that no old one takes up a place the new customer needs.
  for (let day = 9; day; day--) {
    await finish((await cards()).map(({ id }) => id))
    await backend.operate('POST clock', { advance: '1d' })
  }
  const sent = { customer: '13700000001', name: '新来的', goods: '赣南脐橙 5斤装', through: partner.phone }
  await backend.operate('POST shop/T1/paid', sent)
  await backend.operate('POST shop/T1/sent')
  await backend.operate('POST clock', { advance: '1m' })
  expect(await titles('新来的')).toEqual(['跟进新客户新来的'])
  await backend.operate('POST shop/T1/received')
  await backend.operate('POST clock', { advance: '1m' })
  // Sorted, so the order of the two cards in the list does not matter; 新 comes before 跟.
  expect((await titles('新来的')).toSorted()).toEqual(['新来的的订单已送达', '跟进新客户新来的'])
  // The page of such a card offers the texts that fit it.
  for (const card of await cards('新来的')) expect(JSON.parse(card.front_end_parameters)).toHaveProperty('language')

  await finish((await cards('新来的')).map(({ id }) => id))
  // Four days take them past the three in which a customer counts as new, so the next step takes
  // over. They are no contact yet, which makes adding them the first one.
  await backend.operate('POST clock', { advance: '4d' })
  expect(await tasks('新来的')).toEqual(['加新来的为企业微信好友'])
  await backend.operate('POST customers/contact', { customer: '新来的' })
  await backend.operate('POST clock', { advance: '1m' })
  // For a contact the contact step is passed over, and the next open one by id follows.
  expect(await tasks('新来的')).toEqual(['带新来的看完个人隐私象限'])
})
