import type { Endpoint } from '../envelope'
import type { Yuan } from '../money'

/** What passing on the goods of a store has brought. */
export interface StoreEffects {
  /** How often somebody has looked, and how many people that were. */
  click_count: number
  uv: number
  inure_order_count: number
  inure_order_total: Yuan
  estimated_income: Yuan
}

export interface StoreEffectsApi {
  /** `month_tab` 0 is today, 1 this week, 2 this month; the empty text means the days. */
  'GET /wxStore/statistics/effectData': Endpoint<
    { month_tab: number | ''; startDate: string; endDate: string },
    StoreEffects
  >
  'GET /wxStore/statistics/myStoreAnalysis': Endpoint<{ startDate: string; endDate: string }, { products: number }>
}

declare module '../envelope' {
  interface Api extends StoreEffectsApi {}
}
