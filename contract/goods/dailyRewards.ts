import type { Endpoint } from '../envelope'
import type { Yuan } from '../money'
import type { StaffInfo } from '../people/account'

/** `state` of a day that is signed in, and paid. */
export const dayPaid = 2

/** For partners whose membership still runs, for a whole minute at least. `now` is in milliseconds. */
export const maySignIn = (
  {
    user_level,
    boss_membership_expiration_date: end,
  }: Pick<StaffInfo, 'user_level' | 'boss_membership_expiration_date'>,
  now: number,
) => Number(user_level) > 0 && Date.parse(`${end?.replace(' ', 'T')}+08:00`) - now >= 60_000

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
