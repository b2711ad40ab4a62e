import type { Endpoint, Nothing } from '../envelope'
import type { Yuan } from '../money'

/** What a month of daily work brings a BOSS member, in yuan: a wage for so many days, and more for each further one. */
export const bossWage = { days: 22, base: 220, perFurtherDay: 10 } as const

/** What the month wants besides, and how many clicks of one visitor count a day. */
export const monthlyWork = { orders: 3, clicks: 1000, clicksOfOne: 10 } as const

export type SharedWork = 'poster' | 'article'

export interface BossWage {
  /** The days of this month and the one before on which both were shared. */
  days: string[]
  /** What was shared today. */
  today: SharedWork[]
  orders: number
  clicks: number
  /** What the month would bring if it ended now. */
  earned: Yuan
}

export interface BossWagesApi {
  'GET /boss/member/wage': Endpoint<Nothing, BossWage>
  /** The caller has passed on a poster with their own code. */
  'POST /boss/member/posterShared': Endpoint<{ meId: string }, null>
}

declare module '../envelope' {
  interface Api extends BossWagesApi {}
}
