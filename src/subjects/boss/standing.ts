import { moment } from '@/common/util/moment'
import { serverNow } from '@/common/util/serverTime'
import type { OpenConditions } from '@contract/boss/membership'
import type { StaffInfo } from '@contract/people/account'

type Standing = Partial<Pick<StaffInfo, 'is_boss_membership_open' | 'boss_membership_expiration_date'>>

export const isBoss = (staff: Standing | null | undefined, now = serverNow()) =>
  Number(staff?.is_boss_membership_open) === 1 &&
  !!staff?.boss_membership_expiration_date &&
  moment(staff.boss_membership_expiration_date).valueOf() > now

/** How many conditions of the first purchase are met. */
export const metOf = (conditions?: OpenConditions | null) => Object.values(conditions ?? {}).filter((met) => Number(met) === 1).length
