import { computed, ref, watch } from 'vue'
import { isSignedIn } from '@/common/service/guest'
import { useCountdown } from '@/common/use/useCountdown'
import { isAhead } from '@/common/util/dateText'
import { moment, twoDigits } from '@/common/util/moment'
import { onShow } from '@/platform/page'
import { staffInfo } from '@/store'
import { renewStaff } from '@/store/staff'
import { membershipState } from '@/subjects/people/memberships/state'
import { headStartMinutes } from '@contract/tasks/takes'
import type { Task } from '@contract/tasks/tasks'

/** By the record that the phone has, which tells nobody when it changes. */
function isMemberNow() {
  const staff = staffInfo()
  return !!staff && membershipState(staff, '').isMember && isAhead(staff.end_time)
}

/** Members can apply for a first-version task before all others. */
export function useHeadStart(task: () => Pick<Task, 'release_time'> | undefined) {
  const { left, seconds, countTo } = useCountdown()
  watch(
    () => task()?.release_time,
    (release) => countTo(release ? moment(release).valueOf() + headStartMinutes * 60_000 : undefined),
    { immediate: true },
  )
  const runs = computed(() => seconds.value > 0)
  const isMember = ref(isMemberNow())
  async function renew() {
    // Guests have no record to read.
    if (isSignedIn()) await renewStaff().catch(() => {})
    isMember.value = isMemberNow()
  }
  watch(runs, (running) => running && void renew(), { immediate: true })
  // Whoever comes back may have become a member.
  onShow(() => void (runs.value && renew()))
  return {
    runs,
    /** "19:59" */
    left: computed(() => `${twoDigits(left.value.m)}:${twoDigits(left.value.s)}`),
    isMember,
  }
}
