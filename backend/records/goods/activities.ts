/*
 * Tells which activities a product has, prices its suites for them, and records that a user has
 * passed on a free one. The activities lie as JSON beside the goods without sales or commission;
 * both are worked out at each request, so a new price or rate shows at once. Passing one on can be
 * repeated: a user and an activity share a single row, whose id is the answer each time.
 */
import type {
  ActivityGoods,
  Earning,
  FreeActivity,
  GoodsActivities,
  PricedSuite,
  RechargeActivity,
  ThreePeopleActivity,
} from '../../../contract/goods/library'
import { centsOf, yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import { earningOf, goodsOf, suiteOf, suitesOf, type Suite } from './library'

/** Who has passed on an activity for free goods, so that the friends who help count for them. */
schema('sharedActivities', [
  `CREATE TABLE shared_activities (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    zero_id TEXT NOT NULL,
    create_time TEXT NOT NULL,
    UNIQUE (user_id, zero_id)
  ) STRICT`,
])

/** What they bring follows the goods themselves. */
export interface StoredActivities {
  zeroInfo?: FreeActivity
  recharge?: Omit<RechargeActivity, keyof Earning>
  threepeopleInfo?: Omit<ThreePeopleActivity, keyof Earning>
}

endpoint('POST /qelapi/goods/activeList', { for: 'everybody' }, (_caller, sent): GoodsActivities => {
  const goods = goodsOf(sent.goods_id)
  if (!goods) return {}
  const { actual_sales_svolume } = goods
  // One suite's rate stands for the whole product here, while `priced` reckons each suite by its
  // own.
  const { commission_percent } = suiteOf(goods, '')
  const earning = (price: string) => ({ actual_sales_svolume, ...earningOf(centsOf(price), commission_percent) })
  const { zeroInfo, recharge, threepeopleInfo } = JSON.parse(goods.activities) as StoredActivities
  // An activity that isn't stored leaves its key out altogether. The free one gets sales figures
  // but no commission, having no price to reckon it from.
  return {
    ...(zeroInfo && { zeroInfo: { ...zeroInfo, actual_sales_svolume } }),
    ...(recharge && { recharge: { ...recharge, ...earning(recharge.recharge) } }),
    ...(threepeopleInfo && { threepeopleInfo: { ...threepeopleInfo, ...earning(threepeopleInfo.retail_price) } }),
  }
})

function priced({ id, suite_name, stock_num, cents, commission_percent, recharge_cents }: Suite): PricedSuite {
  // Both calls of `earningOf` give the same field names, so the recharge amounts are picked out
  // and renamed; spreading them too would overwrite those for the ordinary price.
  const recharged = earningOf(recharge_cents, commission_percent)
  return {
    id,
    suite_name,
    stock_num,
    retail_price: yuan(cents),
    recharge: yuan(recharge_cents),
    ...earningOf(cents, commission_percent),
    talent_recharge_commission_amount: recharged.talent_commission_amount,
    full_recharge_commission_amount: recharged.full_commission_amount,
  }
}

endpoint('POST /qelapi/goods/activeGoodsDetail', { for: 'everybody' }, (_caller, sent): ActivityGoods => {
  const goods = goodsOf(sent.goods_id) ?? refuse('商品已下架')
  // A suite whose recharge price is 0 is left out, but only where the recharge activity is asked
  // for.
  const suites = suitesOf(goods.id).filter(({ recharge_cents }) => sent.type !== 'recharge' || recharge_cents)
  return {
    goodsInfo: { image: goods.image, qelGoodsSuite: suites.map(priced) },
    defaultGoodsSuite: { id: suiteOf(goods, sent.suite_id).id },
  }
})

endpoint('POST /qelapi/zero/sharaSaveRule', { for: 'user' }, ({ id: user_id }, sent) => {
  const zero_id = text(sent.zero_id)
  const known = db.one("SELECT 1 FROM commission_goods WHERE json_extract(activities, '$.zeroInfo.id') = ?", zero_id)
  if (!known) refuse('活动已结束', 400)
  // On a second share the UNIQUE pair makes this do nothing and the new id is dropped. The query
  // below therefore reads the id back, and finds a row in either case.
  db.run('INSERT OR IGNORE INTO shared_activities VALUES (?, ?, ?, ?)', newId(), user_id, zero_id, now())
  const { id } = db.one<{ id: string }>(
    'SELECT id FROM shared_activities WHERE user_id = ? AND zero_id = ?',
    user_id,
    zero_id,
  )!
  return { customid: user_id, join_id: id }
})
