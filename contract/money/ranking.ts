import type { Endpoint, Nothing } from '../envelope'
import type { Yuan } from './index'

/** Somebody in the ranking by all that they have earned. */
export interface RankedUser {
  userId: string
  photo: string
  /** Whether whoever asks has invited them. */
  friendsState: boolean
  realname: string
  is_member: boolean
  money: Yuan
  unit: string
}

export interface IncomeRanking {
  endUpdateTime: string
  /** The best first. */
  cumulativeIncomeList: RankedUser[]
}

export interface RankingApi {
  'GET /user/getASummary': Endpoint<Nothing, IncomeRanking>
  /** `region` is a city, as "郑州市". */
  'GET /user/getRegionRanking': Endpoint<{ region: string }, IncomeRanking>
}

declare module '../envelope' {
  interface Api extends RankingApi {}
}
