/*
 * Pays a partner a random red packet for the first sign-in of a day, and answers later requests of
 * that day with the same amount. The row in `sign_ins` decides: the month's list, the reminder
 * card and the payment all read it. The card and the endpoint ask `maySignIn` first, but `signIn`
 * doesn't, so whoever calls it must have done so.
 */
import { randomInt } from 'node:crypto'
import { dayPaid, maySignIn, type SignInDay } from '../../../contract/goods/dailyRewards'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { nowMs, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { earn } from '../../core/movements'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import { standingCard } from '../messages/processingCards'
import { accountsBefore } from '../people/formerNumbers'
import { staffOf } from '../people/staff'

/** Partners sign in once a day, and get a red packet for it. */
schema('dailyRewards', [
  `CREATE TABLE sign_ins (
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    day TEXT NOT NULL,
    cents INTEGER NOT NULL,
    PRIMARY KEY (user_id, day)
  ) STRICT, WITHOUT ROWID`,
  `ALTER TABLE sign_ins ADD COLUMN phone_mark TEXT NOT NULL DEFAULT '';
  CREATE INDEX sign_ins_by_number ON sign_ins (phone_mark, day)`,
  'DROP INDEX sign_ins_by_number; ALTER TABLE sign_ins DROP COLUMN phone_mark',
])

interface SignIn {
  day: string
  cents: number
}

const signedIn = (user: string, day = today()) =>
  db.one<SignIn>('SELECT day, cents FROM sign_ins WHERE user_id = ? AND day = ?', user, day)

endpoint('GET /daily/tasks/signInList', { for: 'user' }, ({ id }, sent): SignInDay[] => {
  const month = text(sent.yyyyMM)
  // Days are compared as texts, so 31 serves as the end of shorter months too.
  const days = db.all<SignIn>(
    'SELECT day, cents FROM sign_ins WHERE user_id = ? AND day BETWEEN ? AND ?',
    id,
    `${month}-01`,
    `${month}-31`,
  )
  return days.map(({ day, cents }) => ({ completion_date: day, state: dayPaid, red_envelope: yuan(cents) }))
})

// Gives `false` instead of a card for those who may not sign in or have done so today.
standingCard(
  'signIn',
  (caller) =>
    maySignIn(staffOf(caller), nowMs()) &&
    !signedIn(caller.id) && {
      title: '今天的签到红包还没领',
      task_content: '每天签到领红包，直接转入余额。',
      profile_picture: '/static/images/dodadevIndex/signInOneNew.png',
      button_name: '去签到',
      button_path: '/pages/tabBar/components/dailyTasks/index',
    },
)

/** In cents. */
const [least, most] = [30, 188]

export function signIn({ id, phone }: Pick<Caller, 'id' | 'phone'>, day = today()) {
  // This comes before the check of former accounts, so that a repeated request gets its amount
  // again and no refusal. Nothing is awaited between here and the insert, so another request can't
  // slip in between.
  const known = signedIn(id, day)
  if (known) return known.cents
  // Whoever closes their account and comes back is the same partner that day.
  if (accountsBefore(phone).some((before) => signedIn(before, day)))
    refuse('您的手机号今天已经领取过日常红包，请明天再试。')
  // `randomInt` leaves out its upper bound; the added 1 makes 188 possible, for 0.30 to 1.88 yuan.
  const cents = randomInt(least, most + 1)
  // The row goes in before the money moves: a second one for the same user and day would break the
  // primary key and stop here.
  db.insert('sign_ins', { user_id: id, day, cents })
  earn({ key: `sign-in ${id} ${day}`, cents, user: id, by: 'redPacket' })
  return cents
}

endpoint('GET /daily/tasks/receiveARedEnvelope', { for: 'user' }, (caller) =>
  maySignIn(staffOf(caller), nowMs()) ? yuan(signIn(caller)) : refuse('您还未开通签到权限，请开通后再签到~'),
)
