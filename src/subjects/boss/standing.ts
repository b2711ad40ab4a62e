import { isAhead } from '@/common/util/dateText'
import type { OpenConditions } from '@contract/boss/membership'
import type { StaffInfo } from '@contract/people/account'

type Standing = Partial<Pick<StaffInfo, 'is_boss_membership_open' | 'boss_membership_expiration_date'>>

export const isBoss = (staff: Standing | null | undefined, now?: number) =>
  Number(staff?.is_boss_membership_open) === 1 && isAhead(staff?.boss_membership_expiration_date, now)

export const hasEnded = (staff: Standing | null | undefined, now?: number) =>
  !!staff?.boss_membership_expiration_date && !isBoss(staff, now)

/** How many conditions of the first purchase are met. */
export const metOf = (conditions?: OpenConditions | null) =>
  Object.values(conditions ?? {}).filter((met) => Number(met) === 1).length
