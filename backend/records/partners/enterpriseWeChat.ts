import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { schema } from '../../core/schema'
import { whenDone } from '../messages/processingCards'
import { needPartner } from './accounts'

/** Which partners have an account in enterprise WeChat, on which their subsidy depends. The id is that of the staff record. */
schema('enterpriseWeChat', [
  `CREATE TABLE enterprise_accounts (
    id TEXT PRIMARY KEY REFERENCES staff (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL
  ) STRICT`,
])

export const hasEnterpriseWeChat = ({ staffId }: { staffId: string }) =>
  !!db.one('SELECT 1 FROM enterprise_accounts WHERE id = ?', staffId)

whenDone('enterpriseWeChat', (_card, caller) => hasEnterpriseWeChat(caller))

endpoint('POST /tarvoPartner/public/get/User', { for: 'user' }, (caller) => ({
  status: hasEnterpriseWeChat(caller) ? 1 : 0,
}))

endpoint('POST /tarvoPartner/public/addUser', { for: 'user' }, (caller) => {
  needPartner(caller, undefined, 400)
  db.run('INSERT OR IGNORE INTO enterprise_accounts VALUES (?, ?)', caller.staffId, now())
  return { errcode: 0, errmsg: '' }
})
