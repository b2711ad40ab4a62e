import type { Endpoint, PageRequest, PageResult } from '../envelope'

/** `type` of a change in how one side stands to the other. */
export const relationChanges = { cancel: 0, follow: 1, block: 2, pin: 3, unpin: 4 } as const
export type RelationChange = (typeof relationChanges)[keyof typeof relationChanges]

/** `isAttention`: how somebody stands to somebody else. */
export const relationStates = { none: 0, following: 1, blocked: 2 } as const
export type RelationState = (typeof relationStates)[keyof typeof relationStates]

export interface Medal {
  id: string
  icon: string
}

/** A merchant whom a talent follows. */
export interface FollowedMerchant {
  id: string
  merchant_id: string
  merchant_name: string
  avatar_url: string
  /** 1: has published work within the last seven days. */
  is_released_in_seven: number
  operation_time: string
  /** 1: the merchant follows the talent too. */
  isAttention: RelationState
  is_top: number
}

export interface FollowedMerchants {
  iPage: PageResult<FollowedMerchant>
  totalAttentionMerchant: number
  totalAttentionShop: number
  totalAttentionSquare: number
}

/** Somebody whom the user has invited, or who has invited the user. */
export interface Friend {
  id: string
  avatar: string
  realname: string
  add_way: string
  invitation_time: string
}

export type BlockedMerchant = Pick<FollowedMerchant, 'id' | 'merchant_id' | 'merchant_name' | 'avatar_url'>

/** People under their first letters, and how many there are. */
export type ByLetter<Person> = Record<string, Person[] | number> & { total: number }

/** `attnType` of a merchant's lists. */
export const regardLists = { follows: 0, blacklist: 1, fans: 2 } as const
export type RegardList = (typeof regardLists)[keyof typeof regardLists]

/** A user in one of a merchant's lists. */
export interface RegardedUser {
  user_id: string
  avatar: string
  realname: string
  /** Since when. */
  create_time: string
  /** 1: both follow each other. */
  isAttention: RelationState
  is_top: number
}

interface NameSearch {
  page: number
  pageSize: number
  name: string
}

export interface RelationsApi {
  /** How a talent stands to a merchant. */
  'GET /user/tasks/updateUserAttentionStatus': Endpoint<{ merchantId: string; type: RelationChange }, null>
  /** How a merchant stands to a user. */
  'GET /merchant/tasks/changeManagementRegardStatus': Endpoint<{ userId: string; type: RelationChange }, null>
  /** `attentionType` 1: merchants. */
  'POST /mine/user/attention': Endpoint<NameSearch & { attentionType: number }, FollowedMerchants>
  'POST /mine/user/friend': Endpoint<NameSearch, ByLetter<Friend>>
  'POST /mine/user/blacklist': Endpoint<NameSearch, ByLetter<BlockedMerchant>>
  /** `sortType` 1 has the latest first. */
  'GET /merchant/tasks/findMerchantAttentionList': Endpoint<
    PageRequest & { sortType: number; attnType: RegardList; userName: string },
    PageResult<RegardedUser>
  >
  'GET /medal/merchantQueryMedal': Endpoint<{ merchant_id: string }, Medal[]>
  'GET /medal/userQueryMedal': Endpoint<{ user_id: string }, Medal[]>
}

declare module '../envelope' {
  interface Api extends RelationsApi {}
}
