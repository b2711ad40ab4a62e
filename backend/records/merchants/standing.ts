import { roles } from '../../../contract/people/roles'
import { operator } from '../../core/operator'
import { refuse } from '../../core/refuse'
import { bannedUntil } from '../people/bans'
import { grantRole, needUser } from '../people/users'
import { merchantRow } from './merchants'

/** Staff can bar a merchant from publishing, for a time, and whoever can't sign in publishes nothing either. */
export const barredUntil = (merchantId: string) =>
  bannedUntil(merchantId, 'publishing') ?? bannedUntil(merchantId, 'signing in')

export function needPublisher(merchantId: string) {
  if (!merchantRow(merchantId)) refuse('您还不是入驻商家。')
  const end = barredUntil(merchantId)
  if (end) refuse(`亲爱的商家，您被系统检测到存在违规行为，被禁止发布工作至${end}。`)
}

operator(
  'POST official/PHONE',
  'Lets the user publish official work of the platform, after the next sign-in.',
  ({ PHONE }) => {
    grantRole(needUser(PHONE).id, roles.officialWork)
  },
)
