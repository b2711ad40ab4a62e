import type { RoleId } from '../../../contract/people/roles'
import { endpoint } from '../../core/endpoint'

/** Who is shown what in the app. Hiding a button protects nothing: each endpoint checks for itself. */
const grants: Record<string, 'everybody' | readonly RoleId[]> = {
  'work:merchants:in': 'everybody',
}

endpoint('GET /sys/permission/getUserPermissionByToken', { for: 'user' }, ({ roles }) => {
  const granted = Object.entries(grants).filter(
    ([, to]) => to === 'everybody' || to.some((role) => roles.includes(role)),
  )
  return { menu: [], auth: granted.map(([action]) => ({ action })) }
})
