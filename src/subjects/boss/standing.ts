import { isAhead } from '@/common/util/dateText'
import { renewStaff } from '@/store/staff'
import type { OpenConditions } from '@contract/boss/membership'
import type { StaffInfo } from '@contract/people/account'

type Standing = Partial<Pick<StaffInfo, 'is_boss_membership_open' | 'boss_membership_expiration_date'>>

export const isBoss = (staff: Standing | null | undefined, now?: number) =>
  Number(staff?.is_boss_membership_open) === 1 && isAhead(staff?.boss_membership_expiration_date, now)

export const hasEnded = (staff: Standing | null | undefined, now?: number) =>
  !!staff?.boss_membership_expiration_date && !isBoss(staff, now)

/** For answers that are shown by the membership: it may just have been bought. */
export const withMembership = async <Answer>(asked: Promise<Answer>) =>
  (await Promise.all([asked, renewStaff().catch(() => {})]))[0]

/** How many conditions of the first purchase are met. */
export const metOf = (conditions?: OpenConditions | null) =>
  Object.values(conditions ?? {}).filter((met) => Number(met) === 1).length
