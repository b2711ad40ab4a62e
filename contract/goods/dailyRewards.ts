import type { Endpoint } from '../envelope'
import type { Yuan } from '../money'

/** `state` of a day that is signed in, and paid. */
export const dayPaid = 2

/** A day's sign-in. */
export interface SignInDay {
  completion_date: string
  state: number
  red_envelope: Yuan
}

export interface DailyRewardsApi {
  'GET /daily/tasks/signInList': Endpoint<{ yyyyMM: string }, SignInDay[]>
  /** Signs the caller in for today and answers what that pays, once however often it is asked. */
  'GET /daily/tasks/receiveARedEnvelope': Endpoint<{ id: '' }, Yuan>
}

declare module '../envelope' {
  interface Api extends DailyRewardsApi {}
}
