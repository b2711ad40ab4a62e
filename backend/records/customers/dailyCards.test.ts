import { afterEach, beforeEach, expect, test } from 'vitest'
import { after } from '../../core/clock'
import { customerIds } from '../../seeds/customers'
import { people, startBackend } from '../../testing'

const { partner } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeEach(async () => {
  backend = await startBackend()
  await backend.operate('POST clock', { now: '2027-03-10 10:00:00' })
  await backend.operate('POST reset')
})
afterEach(() => backend.stop())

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

test('a visit that was planned is a card of its day, and missed when the day is over', async () => {
  const id = customerIds.liqiang
  await speakWith(id, after('2d').slice(0, 10))
  const asked = async () => (await titles('回访李强')).length
  const seen = [await asked()]
  for (const _day of [1, 2, 3]) {
    await backend.operate('POST clock', { advance: '1d' })
    seen.push(await asked())
  }
  expect(seen).toEqual([0, 0, 1, 0])
  expect(await cards('回访李强', 'history')).toMatchObject([{ customer_id: id, task_state: 2, complete_status: 1 }])

  // Who is spoken with on the day is done.
  await speakWith(id, after('1d').slice(0, 10))
  await backend.operate('POST clock', { advance: '1d' })
  expect((await cards('回访李强'))[0]!.task_content).toContain('想买给父母')
  await speakWith(id, after('7d').slice(0, 10))
  expect(await asked()).toBe(0)
  expect((await cards('回访李强', 'history')).map(({ task_state }) => task_state)).toEqual([1, 2])
})

test('whoever has put all cards away gets new ones by what happens with customers', async () => {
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
  expect((await titles('新来的')).toSorted()).toEqual(['新来的的订单已送达', '跟进新客户新来的'])
  // The page of such a card offers the texts that fit it.
  for (const card of await cards('新来的')) expect(JSON.parse(card.front_end_parameters)).toHaveProperty('language')

  await finish((await cards('新来的')).map(({ id }) => id))
  await backend.operate('POST clock', { advance: '4d' })
  expect(await titles('新来的')).toEqual(['加新来的为企业微信好友'])
  await backend.operate('POST customers/contact', { customer: '新来的' })
  await backend.operate('POST clock', { advance: '1m' })
  expect(await titles('新来的')).toEqual(['向新来的传达个人隐私象限'])
})
