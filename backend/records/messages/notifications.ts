import type { MessageKind, SmsButton, SmsMessage } from '../../../contract/messages'
import { reviewLists } from '../../../contract/tasks/reviews'
import type { Caller } from '../../core/caller'
import { after, before, now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { owned } from '../../core/owned'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import { pathOf, type Road } from './pagePaths'
import { addCard, finishNews, lookAnew, type NewCard } from './processingCards'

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
  `ALTER TABLE notifications ADD COLUMN card_id TEXT NOT NULL DEFAULT '';
  CREATE INDEX notifications_of_card ON notifications (card_id)`,
])

/** Text that somebody has typed, as a sentence between others. */
export const sentence = (typed: string) => (/[。！？.!?]$/.test(typed.trim()) ? typed.trim() : `${typed.trim()}。`)

/** "8月1日", and with its year where that is another one than people would think of. */
export function dayInWords(moment: string) {
  const isFar = moment < before('300d') || moment > after('300d')
  return `${isFar ? `${moment.slice(0, 4)}年` : ''}${Number(moment.slice(5, 7))}月${Number(moment.slice(8, 10))}日`
}
/** "8月1日至9月1日". After a day with its year the other one has one too, or both seem to be of the same year. */
export function daysInWords(first: string, last: string) {
  const [from, to] = [dayInWords(first), dayInWords(last)]
  return `${from}至${from.includes('年') && !to.includes('年') ? `${last.slice(0, 4)}年` : ''}${to}`
}
/** "8月1日10:00" */
export const momentInWords = (moment: string) => dayInWords(moment) + moment.slice(11, 16)

export interface Notice {
  kind: MessageKind
  title: string
  content: string
  /** Where the notification and its card lead alike: the words on the button, and a road. */
  door?: [words: string, ...road: Road]
  /** Where the notification alone leads. */
  button?: Notice['door']
  time?: string
  /**
   * What the card on the message tab has besides the text: a picture, a button, a `kind` and `about` that newer news
   * replaces. Without a button it is done once it was opened. False: no card, as where a standing one tells it.
   */
  card?: Partial<Omit<NewCard, 'button_name' | 'button_path'>> | false
}

function buttonsOf({ door, button }: Notice) {
  const way = door ?? button
  if (!way) return {}
  const [text, ...road] = way
  const [content, param] = road
  const told: SmsButton = { text, content }
  return { button: told, param, opens: door && { button_name: text, button_path: pathOf(road) } }
}

/** Tells a user, by the id of the account, what has happened to them: among the notifications and by a card. */
export function notifyUser(userId: string, notice: Notice) {
  const { kind, title, content, time = now(), card } = notice
  const { button, param = {}, opens } = buttonsOf(notice)
  const staff = db.one<{ staff_id: string }>('SELECT staff_id FROM users WHERE id = ?', userId)!
  lookAnew(userId)
  const news = { title, task_content: content, task_start_time: time }
  db.insert('notifications', {
    id: newId(),
    receiver: staff.staff_id,
    sms_code: kind,
    title,
    content,
    create_time: time,
    buttons: JSON.stringify(button ? [button] : []),
    param: JSON.stringify(param),
    card_id: card === false ? '' : addCard(userId, { ...news, ...opens, ...card }),
  })
}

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

/** What was read here is no news on the message tab either. */
function read(caller: Caller, which: string, ...values: string[]) {
  const unread = notices
    .of(caller)
    .all<{ id: string; card_id: string }>(`SELECT id, card_id FROM mine WHERE NOT is_have_read AND ${which}`, ...values)
  for (const notice of unread) {
    db.update('notifications', notice.id, { is_have_read: 1 })
    finishNews(notice.card_id)
  }
  return null
}

export const readAll = (caller: Caller, until = '9') => read(caller, 'create_time <= ?', until)
endpoint('POST /sms/clear/unread', { for: 'user' }, (caller) => readAll(caller))
endpoint('POST /sms/read', { for: 'user' }, (caller, sent) =>
  read(caller, 'id = ?', text(sent.id) || refuse('没有这条消息。')),
)

/** A task's page shows its complaints only to whoever asks for that list. */
const aboutComplaint = `param ->> 'currentIndex' IS ${reviewLists.complaints}`

/**
 * Whoever looks at a thing, whichever way they came, has read what they were told about it. It is found by the
 * parameter with which the notices open its page.
 */
export const readAbout = (caller: Caller, parameter: 'id' | 'feedbackId' | 'tasksId', id: string) =>
  read(caller, `param ->> ? = ? AND NOT (${aboutComplaint})`, parameter, id)
export const readComplaints = (caller: Caller, taskId: string) =>
  read(caller, `param ->> 'id' = ? AND ${aboutComplaint}`, taskId)
