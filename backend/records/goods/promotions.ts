import type { PromotionTerms } from '../../../contract/goods/promotion'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { schema } from '../../core/schema'
import { mallGoods } from './mall'

/** What a task says that promotes goods of the shop. The platform pays for such work, not a merchant's funds. */
schema('promotions', [
  `CREATE TABLE promotion_terms (
    task_id TEXT PRIMARY KEY REFERENCES tasks (id) ON DELETE CASCADE,
    product_id TEXT NOT NULL,
    quoted_cents INTEGER NOT NULL,
    new_user_cents INTEGER NOT NULL,
    reward_cents INTEGER NOT NULL DEFAULT 0,
    sales_commission_ratio INTEGER NOT NULL,
    feedback_requirements TEXT NOT NULL
  ) STRICT`,
])

export interface StoredTerms {
  task_id: string
  product_id: string
  quoted_cents: number
  new_user_cents: number
  reward_cents: number
  sales_commission_ratio: number
  feedback_requirements: string
}

/** Nothing for a task that promotes no goods. */
export const storedTerms = (taskId: string) =>
  db.one<StoredTerms>('SELECT * FROM promotion_terms WHERE task_id = ?', taskId)

/** The platform pays for it, so the merchant whose name it bears neither decides about it nor adds to it. */
export const isPlatforms = (taskId: string) => !!storedTerms(taskId)

export function termsOf(taskId: string): PromotionTerms | undefined {
  const terms = storedTerms(taskId)
  const goods = terms && mallGoods(terms.product_id)
  if (!terms || !goods) return
  const { product_id, sales_commission_ratio, feedback_requirements } = terms
  const { id, product_name, product_main_image, sales_volume } = goods
  const quoted_price = yuan(terms.quoted_cents)
  return {
    product_id,
    sales_commission_ratio,
    feedback_requirements,
    quoted_price,
    product_map: { id, product_name, product_main_image, sales_volume, quoted_price, sales_commission_ratio },
    new_user_price: yuan(terms.new_user_cents),
    new_product_rewards: yuan(terms.reward_cents),
  }
}
