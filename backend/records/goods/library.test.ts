/*
 * Runs the requests of the goods library, and of the posts that users share, against one backend
 * started for the whole suite. The tests share its data and its clock: one moves the clock on by a
 * day, and the last one sells goods. Counts of use, sale and stock are therefore compared with
 * what was read at the start of a test.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Sent } from '../../../contract/envelope'
import { noEnterpriseWeChat } from '../../../contract/partners/accounts'
import { people, startBackend } from '../../testing'

const { talent, partner } = people
const orange = '1780000000000030001'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const search = async (wish: Partial<Sent<'POST /qelapi/goods/newCommissionGoodsList'>>) =>
  (await backend.call(talent, 'POST /qelapi/goods/newCommissionGoodsList', { page: 1, limit: 20, ...wish })).data

test('goods are found by words and by kind, and each of them has a package and its single items', async () => {
  const { list: categories } = (await backend.call(talent, 'POST /qelapi/goodsCategory/categoryList', {})).data
  const food = categories.find(({ name }) => name === '食品')!
  const tea = food.children!.find(({ name }) => name === '茶饮')!
  expect(
    (await search({ category_id: food.id, category_two: tea.id })).list.map(({ goods_name }) => goods_name),
  ).toEqual(['高山云雾绿茶 250g', '云南小粒咖啡 挂耳20包'])
  // A bare % is a wildcard in SQL's LIKE. That it finds nothing shows that the search takes it as
  // a plain character.
  expect([(await search({ name: '%' })).total, (await search({ name: '脐橙' })).total]).toEqual([0, 1])
  for (const { goods_id, suite_id, retail_price } of (await search({})).list) {
    const { suite_info } = (
      await backend.call(talent, 'POST /qelapi/goods/newCommissionGoodsDetail', { goods_id, suite_id })
    ).data
    expect(suite_info!.retail_price).toBe(retail_price)
    // A package without items would fail below, so this also holds each listed package to at least
    // one item.
    const [item] = suite_info!.specAccesses
    const single = await backend.call(talent, 'POST /qelapi/goods/commissionGoodsSpecDetail', {
      spec_id: item!.spec.id,
    })
    expect(single.data.goods_info!.goods_name).toBe(item!.spec.goods_name)
  }
  expect(
    (await backend.call(talent, 'POST /qelapi/goods/newCommissionGoodsDetail', { goods_id: 'gone' })).data,
  ).toEqual({})
})

test('a link names who passes it on, whatever the app says, and leads to goods only', async () => {
  const link = (path: string) => backend.call(talent, 'POST /qelapi/goods/getGoodsLink', { path })
  // The path names the partner, yet the link must carry the caller's id.
  const { data } = await link(`packageShop/pages/product/product?id=${orange}&d=${partner.id}`)
  expect(new URL(data.link).searchParams.get('d')).toBe(talent.id)
  // The second path fits the expected pattern, since d may be empty, and is refused because no
  // goods have the id 1. The other two do not fit it.
  for (const path of ['', 'packageShop/pages/product/product?id=1&d=', `pages/other?id=${orange}`])
    expect((await link(path)).status).toBe('400')
})

test('a post counts once a day and user, and goes to those who have enterprise WeChat', async () => {
  const wish = {
    pageNo: 1,
    pageSize: 10,
    keyword: '',
    material_type: '2',
    material_category: '',
    product_material_category: '',
  }
  const [post] = (await backend.call(talent, 'POST /tarvoPartner/public/momentsMaterials/pageList', wish)).result
    .records
  const { id, used_count } = post!
  // The partner's id is sent as user_id, whoever calls. The result is how far the count has risen
  // since the test began.
  const use = async (who: typeof talent) =>
    (await backend.call(who, 'POST /tarvoPartner/public/momentsMaterials/useCount', { id, user_id: partner.id }))
      .result - used_count
  // A second use by the same caller on the same day adds nothing. The partner's adds one although
  // user_id is unchanged, so it is the caller who counts.
  expect([await use(talent), await use(talent), await use(partner)]).toEqual([1, 1, 2])
  await backend.operate('POST clock', { advance: '24h' })
  expect(await use(talent)).toBe(3)
  const forward = await backend.call(talent, 'POST /tarvoPartner/public/momentsMaterials/shareToMoments', {
    id,
    user_id: partner.staffId,
  })
  expect(forward).toMatchObject({ success: false, code: 400, message: noEnterpriseWeChat })
})

test('orders move what is sold and what is left, of which the shop gets more in time', async () => {
  const told = async () => {
    const goods = { goods_id: orange, suite_id: '' }
    const { data } = await backend.call(talent, 'POST /qelapi/goods/commissionGoodsDetail', goods)
    const { goodsInfo } = (
      await backend.call(talent, 'POST /qelapi/goods/activeGoodsDetail', { ...goods, type: 'goods' })
    ).data
    return { sold: data!.actual_sales_svolume, left: goodsInfo.qelGoodsSuite[0]!.stock_num }
  }
  const order = (number: string, count: number) =>
    backend.operate(`POST shop/${number}/paid`, { customer: '13912340000', goods: orange, count })
  const { sold, left } = await told()
  await order('STOCK1', 2)
  expect(await told()).toEqual({ sold: sold + 2, left: left - 2 })
  // This asks for all that the first order left. The stock is then not greater than the quantity,
  // so 300 is added and nothing taken off: left - 2 becomes left + 298.
  await order('STOCK2', left - 2)
  expect((await told()).left).toBeGreaterThan(0)
})
