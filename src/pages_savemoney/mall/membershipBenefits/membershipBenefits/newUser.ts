import { moment } from '@/common/util/moment'
import { serverNow } from '@/common/util/serverTime'

const newFor = 72 * 3_600_000

/** Nobody is turned away over a registration time that isn't known. */
export const isNewUser = (createTime?: string, now = serverNow()) =>
  !createTime || !(moment(createTime).valueOf() + newFor < now)
