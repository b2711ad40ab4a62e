import type { messageKinds, SmsButton, SmsMessage } from '../../../contract/messages'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { owned } from '../../core/owned'
import { text } from '../../core/read'
import { schema } from '../../core/schema'

schema('notifications', [
  `CREATE TABLE notifications (
    id TEXT PRIMARY KEY,
    receiver TEXT NOT NULL REFERENCES staff (id) ON DELETE CASCADE,
    sms_code TEXT NOT NULL,
    title TEXT NOT NULL,
    content TEXT NOT NULL,
    create_time TEXT NOT NULL,
    is_have_read INTEGER NOT NULL DEFAULT 0,
    buttons TEXT NOT NULL,
    param TEXT NOT NULL
  ) STRICT;
  CREATE INDEX notifications_of_receiver ON notifications (receiver, sms_code, create_time)`,
])

export interface Notice {
  kind: (typeof messageKinds)[keyof typeof messageKinds]
  title: string
  content: string
  /** Its target is the route name of a page, opened with `param`. */
  button?: SmsButton
  param?: object
  time?: string
}

/** Tells a user, by the id of the staff record, what has happened to them. */
export function notify(staffId: string, { kind, title, content, button, param = {}, time = now() }: Notice) {
  db.insert('notifications', {
    id: newId(),
    receiver: staffId,
    sms_code: kind,
    title,
    content,
    create_time: time,
    buttons: JSON.stringify(button ? [button] : []),
    param: JSON.stringify(param),
  })
}

/** The same by the id of the account. */
export const notifyUser = (userId: string, notice: Notice) =>
  notify(db.one<{ staff_id: string }>('SELECT staff_id FROM users WHERE id = ?', userId)!.staff_id, notice)

const notices = owned<SmsMessage>('notifications', 'receiver', 'staffId')

endpoint('POST /sms/type', { for: 'user' }, (caller, sent) =>
  notices.of(caller).page(
    { pageNo: sent.page, pageSize: sent.page_size },
    `SELECT id, receiver, title, content, create_time, is_have_read, buttons, param FROM mine
     WHERE sms_code = ? ORDER BY create_time DESC, id DESC`,
    text(sent.sms_code),
  ),
)

endpoint('POST /sms/type/count', { for: 'user' }, (caller) =>
  notices
    .of(caller)
    .all('SELECT sms_code AS code, count(*) AS total FROM mine WHERE NOT is_have_read GROUP BY sms_code'),
)

endpoint('POST /sms/clear/unread', { for: 'user' }, ({ staffId }) => {
  db.run('UPDATE notifications SET is_have_read = 1 WHERE receiver = ?', staffId)
  return null
})

endpoint('POST /sms/read', { for: 'user' }, ({ staffId }, sent) => {
  db.run('UPDATE notifications SET is_have_read = 1 WHERE receiver = ? AND id = ?', staffId, text(sent.id))
  return null
})
