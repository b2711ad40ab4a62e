import { cardObjects, cardStates as states, type ProcessingCenterCard } from '../../../contract/messages'
import type { Caller } from '../../core/caller'
import { now, today } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { life } from '../../core/life'
import { owned } from '../../core/owned'
import { containing, list, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { firstCards } from './firstCards'
import { hasProvenName } from '../people/profile'
import { staffHas } from '../people/staff'

/**
 * What the platform asks a user to do next. Most cards are done when the app says so; the others when the
 * thing itself is done, which their `kind` tells how to find out.
 */
schema('processingCards', [
  `CREATE TABLE processing_cards (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    kind TEXT NOT NULL DEFAULT '',
    beginner INTEGER NOT NULL DEFAULT 0,
    title TEXT NOT NULL,
    profile_picture TEXT NOT NULL DEFAULT '/static/images/login/logo.png',
    task_object TEXT NOT NULL DEFAULT '${cardObjects.system}',
    task_content TEXT NOT NULL,
    task_start_time TEXT NOT NULL,
    task_end_time TEXT,
    completion_time TEXT,
    task_timeframe INTEGER GENERATED ALWAYS AS (task_end_time IS NOT NULL),
    task_state INTEGER NOT NULL DEFAULT ${states.open},
    complete_status INTEGER GENERATED ALWAYS AS (task_state IN (${states.done}, ${states.doneLate})),
    button_name TEXT NOT NULL DEFAULT '',
    button_type TEXT NOT NULL DEFAULT '',
    button_path TEXT NOT NULL DEFAULT '',
    result_verification_method TEXT NOT NULL DEFAULT '1',
    trigger_interface_button TEXT NOT NULL DEFAULT '',
    trigger_interface_parameters_button TEXT NOT NULL DEFAULT '',
    trigger_id TEXT NOT NULL DEFAULT '',
    front_end_parameters TEXT NOT NULL DEFAULT '',
    interface_parameter_transmission TEXT NOT NULL DEFAULT '',
    show_help INTEGER NOT NULL DEFAULT 0,
    help_article_id TEXT NOT NULL DEFAULT ''
  ) STRICT;
  CREATE INDEX processing_cards_of_user ON processing_cards (user_id, complete_status)`,
  // Which work, customer or other thing the card is about, for those that are found done.
  `ALTER TABLE processing_cards ADD COLUMN about TEXT NOT NULL DEFAULT ''`,
])

interface Card extends ProcessingCenterCard {
  user_id: string
  kind: string
  about: string
  beginner: number
}

/** A card as its owner reads it. */
const shown = ({
  user_id: _user,
  kind: _kind,
  about: _about,
  beginner: _beginner,
  ...card
}: Card): ProcessingCenterCard => card

type Written = 'id' | 'task_timeframe' | 'complete_status'
export type NewCard = Pick<Card, 'title' | 'task_content'> & Partial<Omit<Card, Written | 'user_id'>>

export function addCard(userId: string, card: NewCard) {
  const id = newId()
  db.insert('processing_cards', { id, user_id: userId, task_start_time: now(), ...(card as Record<string, Value>) })
  return id
}

const finished = () => ({ completion_time: now() })

const owners = owned<Card>('processing_cards', 'user_id')
const cards = life({ table: 'processing_cards', column: 'task_state', who: { owner: owners.isOf } }, [
  { from: states.open, request: 'finish', who: 'owner', to: states.done, does: finished },
  { from: states.open, request: 'finish', who: 'time', to: states.done, does: finished },
  { from: states.open, request: 'expire', who: 'time', to: states.overdue },
  { from: states.overdue, request: 'finish', who: 'owner', to: states.doneLate, does: finished },
  { from: states.overdue, request: 'finish', who: 'time', to: states.doneLate, does: finished },
])

/** The thing that cards of this kind asked their owner for is done, or nobody waits for it any more. */
export function finishCards(userId: string, kind: string, about: string) {
  const open = 'SELECT id FROM processing_cards WHERE user_id = ? AND complete_status = 0 AND kind = ? AND about = ?'
  for (const { id } of db.all<{ id: string }>(open, userId, kind, about)) cards.pass(id, 'finish')
}

type Check = (card: Card, caller: Caller) => boolean
const checks = new Map<string, Check>()

/** How the back end finds out that the thing a card of this kind asks for is done. */
export function whenDone(kind: string, isDone: Check) {
  if (checks.has(kind)) throw new Error(`Two records say when "${kind}" is done.`)
  checks.set(kind, isDone)
}

whenDone('profile', (_card, caller) => staffHas(caller, "gender > '' AND staff_age > '' AND region > ''"))
whenDone('realName', (_card, caller) => hasProvenName(caller))

const isConfirmedHere = (card: Card) => card.result_verification_method === '2'
const isOverdue = ({ task_state, task_end_time: end }: Card) => task_state === states.open && !!end && end < now()

/** What has happened by itself since somebody last looked; every look at the cards begins with it. */
function catchUp(caller: Caller) {
  const mine = owners.of(caller)
  if (!mine.all('SELECT 1 FROM mine WHERE beginner LIMIT 1').length)
    firstCards.forEach((card) => addCard(caller.id, { ...card, beginner: 1 }))
  for (const card of mine.all('SELECT * FROM mine WHERE complete_status = 0')) {
    if (isConfirmedHere(card) && checks.get(card.kind)?.(card, caller)) cards.ask(caller, card.id, 'finish')
    else if (isOverdue(card)) cards.pass(card.id, 'expire')
  }
}

endpoint('POST /user/create_task', { for: 'user' }, (caller) => {
  catchUp(caller)
  return null
})

const count = (what: string, caller: Caller) =>
  owners.of(caller).all<{ count: number }>(`SELECT count(*) AS count FROM mine WHERE ${what}`)[0]!.count

const aboutCustomers = `task_object = '${cardObjects.customer}'`
const tabs = ['true', aboutCustomers, `NOT ${aboutCustomers}`]

const searched = "(title LIKE ? ESCAPE '\\' OR task_content LIKE ? ESCAPE '\\')"

/** The open ones first, each part with the newest at the top. */
endpoint('GET /task_processing_center/page_list', { for: 'user' }, (caller, sent) => {
  catchUp(caller)
  const wanted = containing(sent.task_content)
  const found = owners.of(caller).page(
    sent,
    `SELECT * FROM mine
     WHERE ${searched}
       AND ${tabs[whole(sent.type)] ?? tabs[0]} AND beginner >= ?
     ORDER BY complete_status, coalesce(completion_time, task_start_time) DESC, id DESC`,
    wanted,
    wanted,
    whole(sent.beginner) === 1,
  )
  return {
    ...found,
    records: found.records.map(shown),
    friend_count: count(`complete_status = 0 AND ${aboutCustomers}`, caller),
    other_count: count(`complete_status = 0 AND NOT ${aboutCustomers}`, caller),
  }
})

/** One page of the cards about customers: those to be worked on, the most urgent first, or those that are over. */
export function customerCards(
  caller: Caller,
  sent: { pageNo?: unknown; pageSize?: unknown; word?: unknown },
  isOver: boolean,
) {
  catchUp(caller)
  const wanted = containing(sent.word)
  const which = isOver ? `task_state <> ${states.open}` : 'complete_status = 0'
  const order = isOver ? 'coalesce(completion_time, task_end_time) DESC' : "coalesce(task_end_time, '9999')"
  const sql = `SELECT * FROM mine WHERE ${aboutCustomers} AND ${which} AND ${searched} ORDER BY ${order}, id DESC`
  const found = owners.of(caller).page(sent, sql, wanted, wanted)
  return { ...found, records: found.records.map(shown) }
}

/** The caller's own card. The popups that ask for it show the refusal themselves. */
export const ownCard = (caller: Caller, id: unknown) =>
  shown(owners.of(caller).get(id, '这条消息不存在，或不属于您。', 400))

const perCent = (part: number, of: number) => (of ? Math.round((part / of) * 100) : 0)

endpoint('GET /task_processing_center/query_task_center_statistics', { for: 'user' }, (caller) => {
  catchUp(caller)
  const thisMonth = `task_start_time >= '${today().slice(0, 7)}'`
  const missed = count(`${thisMonth} AND task_state IN (${states.overdue}, ${states.doneLate})`, caller)
  const inTime = count(`${thisMonth} AND task_state = ${states.done}`, caller)
  return {
    all_count: count(thisMonth, caller),
    completion_count: count(`${thisMonth} AND complete_status = 1`, caller),
    pengding_count: count('complete_status = 0', caller),
    // What still has time speaks neither for nor against the user.
    completion_rate: missed ? perCent(inTime, inTime + missed) : 100,
  }
})

endpoint('GET /task_processing_center/query_pending_quantity', { for: 'user' }, (caller) => {
  catchUp(caller)
  return count('complete_status = 0', caller)
})

endpoint('GET /task_processing_center/query_today_need_track_customer', { for: 'user' }, (caller) => {
  catchUp(caller)
  const open = count(`${aboutCustomers} AND complete_status = 0`, caller)
  const done = count(`${aboutCustomers} AND completion_time >= '${today()}'`, caller)
  return {
    total_quantity: open + done,
    completion_quantity: done,
    pending_quantity: open,
    should_completion_quantity: count(
      `${aboutCustomers} AND complete_status = 0 AND task_end_time <= '${today()} 23:59:59'`,
      caller,
    ),
    completion_rate: perCent(done, open + done),
  }
})

/** Cards that the app may not finish itself stay open until their thing is found done. */
endpoint('POST /task_processing_center/updateById', { for: 'user' }, (caller, sent) => {
  catchUp(caller)
  const named = new Set(list(sent.ids).map((id) => text(id)))
  const done = owners
    .of(caller)
    .all()
    .filter(({ id }) => named.has(id))
    .map((card) => (card.complete_status || isConfirmedHere(card) ? card : cards.ask(caller, card.id, 'finish')))
  return done.filter((card) => card.complete_status).map(({ id }) => id)
})

/** The moment is written in the outside app; having taken it on is all that can be known here. */
endpoint('POST /customer/service/public/add_moment_task', { for: 'user' }, (caller, sent) => {
  cards.ask(caller, text(sent.id), 'finish')
  return null
})
