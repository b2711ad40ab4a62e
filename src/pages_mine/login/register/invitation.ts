import { moment } from '@/common/util/moment'
import type { ConfigEntry } from '@contract/people/signIn'

/** Newcomers need an invitation code only within a time that the operator has set and switched on. */
export function needsInvitation(config: ConfigEntry[], now = moment()) {
  const valueOf = (key: string) => config.find(({ config_key }) => config_key === key)?.config_value
  const [start, end] = [valueOf('start_date'), valueOf('end_date')]
  if (!start || !end || Number(valueOf('is_using')) !== 1) return false
  return moment(start).valueOf() <= now.valueOf() && now.valueOf() <= moment(end).valueOf()
}
