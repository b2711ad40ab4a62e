/*
 * Types the requests by which a partner looks into a customer's standing: violations and credit,
 * red packets and free purchases, the people they invited, and the rules for penalties. It holds
 * types alone, and its last block adds the paths to the shared `Api`.
 */
import type { Nothing, StatsEndpoint, StatsList } from '../envelope'
import type { Yuan } from '../money'
import type { StatsPageRequest } from './activity'

export interface Violation {
  /** Its place in the list. */
  no: number
  title: string
  code_label: string
  desc: string
}

export interface UserFraudDetail {
  nickname: string
  avatar: string
  /** "normal", or the list the user was put on. */
  level: string
  level_name: string
  /**
   * A plain number here, whereas `CustomerProfile` and `PoolRow` also allow null for theirs.
   */
  credit_score: number
  trigger_time: string
  /** How the restriction is lifted. */
  solution: { content: string }
  violation_list: Violation[]
}

export interface UserAssetSummary {
  red_packet_total_amount: Yuan
  red_packet_withdrawn_amount: Yuan
  red_packet_balance_amount: Yuan
  zero_buy_order_count: number
}

/** Somebody whom a customer has invited. */
export interface Invitee {
  nickname: string
  avatar: string
  credit_score: number
  zero_buy_count: number
  lottery_count: number
  withdrawal_amount: Yuan
  is_active: boolean
}

export interface InviteeList extends StatsList<Invitee> {
  invite_count: number
  active_count: number
  inactive_count: number
}

/**
 * Requested with `Nothing`, so the answer cannot depend on a `user_id` as the other three do.
 */
export interface PunishmentRules {
  sections: { theme: string; badge: string; subtitle: string; items: { code: string; content: string }[] }[]
  notes: { title: string; content: string }[]
}

/** `user_id` is the customer's user in this app. */
export interface RiskApi {
  'POST /qelapi/risk/userFraudDetail': StatsEndpoint<{ user_id: string }, UserFraudDetail>
  'POST /qelapi/statistics/userAssetSummary': StatsEndpoint<{ user_id: string }, UserAssetSummary>
  'POST /qelapi/risk/inviteUserActivityList': StatsEndpoint<StatsPageRequest & { user_id: string }, InviteeList>
  'POST /qelapi/risk/punishmentRules': StatsEndpoint<Nothing, PunishmentRules>
}

/**
 * Interfaces merge by name, so `Api` gains these paths beside those of other modules; declaring
 * one path twice with different types would not compile.
 */
declare module '../envelope' {
  interface Api extends RiskApi {}
}
