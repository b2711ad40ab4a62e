/*
 * Plays partners working through their follow-up cards, by way of the backend's own calls. One
 * backend serves the whole file, so what a test changes stays changed for those after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { customerIds } from '../../seeds/customers'
import { people, startBackend } from '../../testing'

const { agent, partner, talent } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

/**
 * Asks for the day's cards unless `sent` says otherwise, as it is spread last.
 */
const cards = async (sent: { search_content?: string; task_center_type?: 'history' } = {}) =>
  (
    await backend.call(partner, 'GET /task_processing_center/query_today_need_track_customer_list', {
      staff_id: partner.staffId,
      pageNo: 1,
      pageSize: 20,
      ...sent,
    })
  ).result.records

test('the cards of the day name their customers, and are history once they are done', async () => {
  const [card] = await cards({ search_content: '张丽' })
  expect(card).toMatchObject({
    customer_id: customerIds.zhangli,
    zor_customer_name: '张丽',
    zor_customer_phone_star: '139****0001',
    zor_customer_health_list: ['便秘', '入睡困难'],
  })
  // Done cards move from the day's list to the history, with state 1.
  await backend.call(partner, 'POST /task_processing_center/updateById', { ids: [card!.id] })
  expect(await cards({ search_content: '张丽' })).toEqual([])
  expect(await cards({ search_content: '张丽', task_center_type: 'history' })).toMatchObject([
    { id: card!.id, task_state: 1 },
  ])
  // What is late can still be done, and stands on both sides.
  const late = { search_content: '郑雪' }
  expect([await cards(late), await cards({ ...late, task_center_type: 'history' })]).toMatchObject([
    [{ task_state: 2 }],
    [{ task_state: 2 }],
  ])
})

test('a health problem is decided once, by whoever was asked', async () => {
  const review = async (who: typeof agent, unique_id: string, is_agree = false) =>
    (await backend.call(who, 'POST /tarvoPartner/public/odd/notifyShipment', { unique_id, is_agree, code: 'HEALTH' }))
      .success
  const id = '1780000000000090001'
  // The talent wasn't asked, and no card of the agent asks about `1`. The third call is the one
  // that counts, and it decides against.
  expect([await review(talent, id), await review(agent, '1'), await review(agent, id)]).toEqual([false, false, true])
  // The answer may have got lost; another decision comes too late.
  expect([await review(agent, id), await review(agent, id, true)]).toEqual([true, false])
})

test('screenshots are handed in for one’s own card', async () => {
  // Any open card of the partner will do, so no name is searched for.
  const [card] = await cards()
  const save = (who: typeof agent, file_path: string) =>
    backend.call(who, 'POST /promotion_screenshot_record/save_promotion_screenshot_record', {
      id: card!.id,
      task_processing_center_id: '',
      trigger_id: '',
      description: '',
      file_path,
    })
  // The talent fails because the card is the partner's, the second call because it has no picture.
  // The calls run one after another, in this order.
  expect(
    [await save(talent, 'a.png'), await save(partner, ''), await save(partner, 'a.png')].map(({ success }) => success),
  ).toEqual([false, false, true])
})
