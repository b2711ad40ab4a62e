/*
 * Gives users the contact of whoever looks after them, once they have asked for it. One endpoint
 * both binds and reads; the row just marks that a user has asked, while the contact comes from the
 * settings and is the same for all.
 */
import type { HrContact } from '../../../contract/people/contacts'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { schema } from '../../core/schema'
import { setting } from '../../core/setting'

/** Who of the platform's people looks after a user, from the day on which the user asked for somebody. */
schema('hr', [
  `CREATE TABLE hr_bindings (
    user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL
  ) STRICT`,
])

export const contact = {
  wechat_number: setting('HR_WECHAT', 'TarvoHR2026'),
  wechat_qr_code: setting('HR_WECHAT_QR_CODE', ''),
  mobile_phone: setting('HR_PHONE', setting('OPERATOR_PHONE', '400-000-2026')),
}
const nobody: HrContact = { haveHr: false, wechat_number: '', wechat_qr_code: '', mobile_phone: '' }

endpoint('GET /wxmini/user/public/getHr', { for: 'user' }, ({ id }, sent) => {
  // Asking again changes nothing: the first `create_time` stays, as the day from which they are
  // looked after.
  if (sent.type === 'bind') db.run('INSERT OR IGNORE INTO hr_bindings VALUES (?, ?)', id, now())
  return db.one('SELECT 1 FROM hr_bindings WHERE user_id = ?', id) ? { haveHr: true, ...contact } : nobody
})
