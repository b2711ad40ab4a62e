import { isIntentionKey, type Intention } from '../../contract/intention'
import type { Caller } from './caller'
import { now } from './clock'
import { changesMade, db } from './database'
import { text } from './read'
import { refuse } from './refuse'
import { schema } from './schema'
import { hashOf, seal, unseal } from './secrets'

/** What users have confirmed and got: the request as a hash, and the answer, which may hold secrets, sealed. */
schema('intentions', [
  `CREATE TABLE intentions (
    user_id TEXT NOT NULL,
    key TEXT NOT NULL,
    request TEXT NOT NULL,
    answer TEXT NOT NULL,
    create_time TEXT NOT NULL,
    PRIMARY KEY (user_id, key)
  ) STRICT, WITHOUT ROWID`,
])

/** Tasks had intentions of their own at first. */
schema('taskSubmissions', [
  `CREATE TABLE task_submissions (
    merchant_id TEXT NOT NULL,
    intention TEXT NOT NULL,
    task_id TEXT NOT NULL,
    create_time TEXT NOT NULL,
    PRIMARY KEY (merchant_id, intention)
  ) STRICT`,
  'DROP TABLE task_submissions',
])

type Received = Readonly<Partial<Record<keyof Intention, unknown>>>

/** The phone's own data may change while somebody tries again. */
const phones = ['mobile_phone_code']

const digest = (name: string, sent: object) =>
  hashOf(
    JSON.stringify([
      name,
      ...Object.entries(sent)
        .filter(([field]) => !phones.includes(field))
        .sort(),
    ]),
  )

/** The answer to this very request, for whoever repeats it under its `intention_key`. */
export function firstAnswer<Answer extends object>(caller: Caller | undefined, name: string, sent: Received) {
  const key = text(sent.intention_key)
  if (!caller || !isIntentionKey(key)) return undefined
  const known = db.one<{ request: string; answer: string }>(
    'SELECT request, answer FROM intentions WHERE user_id = ? AND key = ?',
    caller.id,
    key,
  )
  if (known && known.request !== digest(name, sent)) refuse('提交的内容已变化，请返回重新确认。')
  return known && (JSON.parse(unseal(known.answer)) as Answer)
}

/**
 * A request with an `intention_key` acts once, whatever endpoint it is for: a repetition is given the first
 * answer. Runs in the request's transaction, so a request that is refused or cut off leaves nothing behind,
 * and may be tried again under the same key. What has only read is not kept either: it can be asked anew, and whole
 * lists would fill the disk.
 */
export function once<Answer extends object>(
  caller: Caller | undefined,
  name: string,
  sent: Received,
  act: () => Answer,
): Answer {
  const key = text(sent.intention_key)
  if (!caller || !isIntentionKey(key)) return act()
  const known = firstAnswer<Answer>(caller, name, sent)
  if (known) return known
  const before = changesMade()
  const answer = act()
  if (changesMade() === before) return answer
  db.insert('intentions', {
    user_id: caller.id,
    key,
    request: digest(name, sent),
    answer: seal(JSON.stringify(answer)),
    create_time: now(),
  })
  return answer
}

/** What pays, orders or places needs a key, under which the ledger can book it. */
export function needIntention({ id }: Caller, { intention_key }: Received, refusalCode?: number) {
  const key = text(intention_key)
  return isIntentionKey(key) ? `${id} ${key}` : refuse('请返回重新确认后再试。', refusalCode)
}
