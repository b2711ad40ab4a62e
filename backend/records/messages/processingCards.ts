import {
  asDone,
  cardObjects,
  cardStates as states,
  type CardState,
  type ProcessingCenterCard,
} from '../../../contract/messages'
import type { Caller } from '../../core/caller'
import { before, now, today, type Duration } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { newId } from '../../core/ids'
import { life } from '../../core/life'
import { owned } from '../../core/owned'
import { alone } from '../../core/passing'
import { schema } from '../../core/schema'
import { firstCards } from './firstCards'

/** Its time is up and nobody can do it any more. To its owner it is an overdue one that is over. */
export const missedForGood = 4

/**
 * What the platform tells a user and asks them to do next. Most cards are done when the app says so; the others
 * ("2") when the thing itself is done, which their `kind` tells how to find out.
 *
 * Events bring cards by `notifyUser`, how things stand with people by `standingCard`.
 */
schema('processingCards', [
  `CREATE TABLE processing_cards (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    kind TEXT NOT NULL DEFAULT '',
    beginner INTEGER NOT NULL DEFAULT 0,
    title TEXT NOT NULL,
    profile_picture TEXT NOT NULL DEFAULT '/static/images/login/logo.png',
    task_object TEXT NOT NULL DEFAULT '1',
    task_content TEXT NOT NULL,
    task_start_time TEXT NOT NULL,
    task_end_time TEXT,
    completion_time TEXT,
    task_timeframe INTEGER GENERATED ALWAYS AS (task_end_time IS NOT NULL),
    task_state INTEGER NOT NULL DEFAULT 0,
    complete_status INTEGER GENERATED ALWAYS AS (task_state IN (1, 3)),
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
  `CREATE INDEX processing_cards_of_kind ON processing_cards (user_id, kind, about);
  CREATE TABLE card_looks (
    user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
    minute TEXT NOT NULL
  ) STRICT, WITHOUT ROWID;
  UPDATE processing_cards SET kind = 'dispute' WHERE kind = 'penalty'`,
  `DROP INDEX processing_cards_of_user;
  ALTER TABLE processing_cards DROP COLUMN complete_status;
  ALTER TABLE processing_cards ADD COLUMN
    complete_status INTEGER GENERATED ALWAYS AS (task_state IN (1, 3, 4));
  CREATE INDEX processing_cards_of_user ON processing_cards (user_id, complete_status)`,
  // Work that somebody has found another way counts too.
  `UPDATE processing_cards SET kind = 'firstWork' WHERE beginner AND kind = '' AND button_path <> ''`,
  'ALTER TABLE processing_cards ADD COLUMN can_wait INTEGER NOT NULL DEFAULT 0',
])

schema('2026-12-24 17:20 oldNews', [
  `UPDATE processing_cards SET completion_time = task_start_time
   WHERE task_state = 1 AND completion_time IN (datetime(task_start_time, '+30 days'), datetime(task_start_time, '+7 days'))`,
])

export interface Card extends Omit<ProcessingCenterCard, 'task_state'> {
  task_state: CardState | typeof missedForGood
  user_id: string
  kind: string
  about: string
  beginner: number
  /** 1: an offer, or a way that stays open. It stands below what waits for its reader. 2: the only way to their work. */
  can_wait: number
}

/** A card as its owner reads it. */
export const shown = ({
  user_id: _user,
  kind: _kind,
  about: _about,
  beginner: _beginner,
  can_wait: _canWait,
  ...rest
}: Card): ProcessingCenterCard => {
  const card = { ...rest, task_state: rest.task_state === missedForGood ? states.overdue : rest.task_state }
  return card.complete_status ? asDone(card) : card
}

type Written = 'id' | 'task_timeframe' | 'complete_status'
export type NewCard = Pick<Card, 'title' | 'task_content'> & Partial<Omit<Card, Written | 'user_id'>>

/** Newer news takes the place of older news of its kind, about the same thing if it names one. */
export type News = Pick<NewCard, 'kind' | 'about'>

export const isConfirmedHere = (card: Pick<Card, 'result_verification_method'>) =>
  card.result_verification_method === '2'

/** The newest card of a kind about one thing takes the place of the one before. */
export function addCard(userId: string, card: NewCard) {
  if (card.kind) finishCards(userId, card.kind, card.about)
  const id = newId()
  db.insert('processing_cards', { id, user_id: userId, task_start_time: now(), ...(card as Record<string, Value>) })
  return id
}

type Press = (card: Card, caller: Caller) => void
const presses = new Map<string, Press>()

/** For what is done in another app, where nobody tells this one: whoever has gone there by such a card has done it. */
export const whenGone = (kind: string, happens: Press) => void presses.set(kind, happens)

/** Whoever finishes a card has read what came with it. */
function finished(card: Card, _sent: object, caller?: Caller) {
  if (caller) {
    db.run('UPDATE notifications SET is_have_read = 1 WHERE card_id = ?', card.id)
    presses.get(card.kind)?.(card, caller)
  }
  return { completion_time: now() }
}

/** How long what its owner may put away waits for them: news, and what leads somewhere. */
const lasts = ({ button_path }: Card): Duration => (button_path ? '30d' : '7d')
const isOldNews = (card: Card) =>
  !isConfirmedHere(card) && !card.task_end_time && card.task_start_time < before(lasts(card))

/** Overdue ones can still be done for a while. */
const isLongOver = ({ task_end_time: end }: Card) => !!end && end < before('30d')

export const owners = owned<Card>('processing_cards', 'user_id')
export const cards = life({ table: 'processing_cards', column: 'task_state', who: { owner: owners.isOf } }, [
  { from: states.open, request: 'finish', who: 'owner', to: states.done, does: finished },
  { from: states.open, request: 'finish', who: 'time', to: states.done, does: finished },
  {
    from: states.open,
    request: 'grow old',
    who: 'time',
    to: states.done,
    // Whoever looks for old news looks for the day on which it came.
    does: ({ task_start_time }) => ({ completion_time: task_start_time }),
  },
  { from: states.open, request: 'expire', who: 'time', to: states.overdue },
  {
    from: [states.open, states.overdue],
    request: 'miss',
    who: 'time',
    to: missedForGood,
    does: (card) => ({ completion_time: isPast(card) ? card.task_end_time : now() }),
  },
  { from: states.overdue, request: 'finish', who: 'owner', to: states.doneLate, does: finished },
  { from: states.overdue, request: 'finish', who: 'time', to: states.doneLate, does: finished },
])

/** The thing that cards of this kind asked their owner for is done, or nobody waits for it any more. */
export function finishCards(userId: string, kind: string, about = '') {
  const open = 'SELECT id FROM processing_cards WHERE user_id = ? AND complete_status = 0 AND kind = ? AND about = ?'
  for (const { id } of db.all<{ id: string }>(open, userId, kind, about)) cards.pass(id, 'finish')
}

/** What such cards lead to is gone. */
export function closeCards(userId: string, kind: string, about: string) {
  finishCards(userId, kind, about)
  const sql =
    "UPDATE processing_cards SET button_name = '', button_path = '' WHERE user_id = ? AND kind = ? AND about = ?"
  db.run(sql, userId, kind, about)
}

/** The customers of these cards are no longer theirs. */
export function loseCustomerCards(userId: string) {
  const open = 'SELECT id FROM processing_cards WHERE user_id = ? AND complete_status = 0 AND task_object = ?'
  for (const { id } of db.all<{ id: string }>(open, userId, cardObjects.customer)) cards.pass(id, 'miss')
}

/** Their owner has read elsewhere what the card says. One that asks for something stays. */
export function finishNews(id: string) {
  const card = db.one<Card>('SELECT * FROM processing_cards WHERE id = ? AND complete_status = 0', id)
  if (card && !isConfirmedHere(card)) cards.pass(id, 'finish')
}

type Check = (card: Card, caller: Caller) => boolean
const checks = new Map<string, Check>()

/** How the back end finds out that the thing a card of this kind asks for is done. */
export function whenDone(kind: string, isDone: Check) {
  if (checks.has(kind)) throw new Error(`Two records say when "${kind}" is done.`)
  checks.set(kind, isDone)
}

export interface StandingCard extends Omit<NewCard, 'kind'> {
  /** When the newest of the things came that the card counts. Without it, another title tells that there is news. */
  latest?: string
}
type Due = (caller: Caller) => StandingCard | StandingCard[] | false | undefined
type Most = (caller: Caller) => number
const standings = new Map<string, { due: Due; most: Most }>()

/**
 * Cards that people have by how things stand with them: work to be done, an end that comes near. `due` answers them
 * for as long as that holds, with their newest text; then they are done by themselves, or missed when their time was
 * up before. Several differ by `about`.
 *
 *     standingCard('membershipEnd', (caller) => {
 *       const end = membershipEnd(caller)
 *       return end < after('7d') && { title: '会员即将到期', task_content: `…`, button_name: '去续费', button_path: '/…' }
 *     })
 *
 * With `result_verification_method: '1'` the reader puts the card away, and they get no other one with its `about`.
 * Where so many can fall due that they would drown each other, `most` says how many may wait before no new ones come.
 * `due` still answers all of them, the most important first: whatever it leaves out counts as done.
 * News needs another `kind`: as one that is no longer due, it would be put away at the next look.
 * Everybody is asked about once a minute and after each notice, so find out by an index.
 */
export function standingCard(kind: string, due: Due, most: Most = () => Infinity) {
  if (standings.has(kind)) throw new Error(`Two records say who gets the card "${kind}".`)
  standings.set(kind, { due, most })
}

const wasGiven = (userId: string, kind: string, about: string) =>
  !!db.one('SELECT 1 FROM processing_cards WHERE user_id = ? AND kind = ? AND about = ?', userId, kind, about)

const isPast = ({ task_end_time: end }: Pick<Card, 'task_end_time'>) => !!end && end <= now()

/** What says something new moves up. */
function renew(card: Card, due: Omit<StandingCard, 'latest'>, latest = due.title === card.title ? undefined : now()) {
  const wanted = { ...due, ...(latest && { task_start_time: latest }) }
  const changes = Object.entries(wanted).filter(([field, value]) => card[field as keyof Card] !== value)
  if (changes.length) db.update('processing_cards', card.id, Object.fromEntries(changes))
}

function stand({ id }: Caller, kind: string, due: StandingCard[], open: Card[], most: number) {
  const over = open.filter((card) => !due.some(({ about = '' }) => about === card.about))
  for (const card of over) cards.pass(card.id, isPast(card) ? 'miss' : 'finish')
  let room = most - (open.length - over.length)
  for (const { about = '', latest, task_start_time, ...rest } of due) {
    const card = { result_verification_method: '2', ...rest }
    const known = open.find((one) => one.about === about)
    if (known) renew(known, card, latest)
    else if (room > 0 && (isConfirmedHere(card) || !wasGiven(id, kind, about))) {
      addCard(id, {
        ...card,
        kind,
        about,
        task_start_time: latest ?? task_start_time ?? now(),
      })
      room--
    }
  }
}

export const isWaiting = (userId: string, kind: string) =>
  !!db.one('SELECT 1 FROM processing_cards WHERE user_id = ? AND kind = ? AND complete_status = 0', userId, kind)

/** For offers that are made again: the `about` of the last one until this time is over, then a new one. */
export const offeredEvery = (pause: Duration, userId: string, kind: string) =>
  db.one<{ about: string }>(
    `SELECT about FROM processing_cards WHERE user_id = ? AND kind = ? AND task_start_time > ?
     ORDER BY task_start_time DESC LIMIT 1`,
    userId,
    kind,
    before(pause),
  )?.about ?? today()

/** Something has happened to a user: the next look at the cards begins with how things stand now. */
export const lookAnew = (userId: string) => void db.run('DELETE FROM card_looks WHERE user_id = ?', userId)

/** True once in each minute of the clock. */
const isNewLook = ({ id }: Caller) =>
  !!db.run(
    `INSERT INTO card_looks VALUES (?, ?)
     ON CONFLICT DO UPDATE SET minute = excluded.minute WHERE minute <> excluded.minute`,
    id,
    now().slice(0, 16),
  )

/** Levels ask for the first steps, however long ago they were told, and customers wait as long as their card stands. */
const isLasting = ({ beginner, button_path, task_object, kind }: Card) =>
  beginner ? !!button_path : task_object === cardObjects.customer && standings.has(kind)

const isOverdue = (card: Card) => card.task_state === states.open && isPast(card)

/** What has happened by itself since somebody last looked; every look at the cards begins with it. */
export function catchUp(caller: Caller) {
  const mine = owners.of(caller)
  if (!mine.all('SELECT 1 FROM mine WHERE beginner LIMIT 1').length)
    firstCards.forEach((card) => addCard(caller.id, { ...card, beginner: 1 }))
  const open = mine.all('SELECT * FROM mine WHERE complete_status = 0')
  const isOver = (card: Card) => {
    if (checks.get(card.kind)?.(card, caller)) return cards.pass(card.id, 'finish')
    if (isOverdue(card)) cards.pass(card.id, 'expire')
    if (isLasting(card)) return
    if (isOldNews(card)) return cards.pass(card.id, 'grow old')
    if (isLongOver(card)) return cards.pass(card.id, 'miss')
  }
  const left = open.filter((card) => !isOver(card))
  const isNew = isNewLook(caller)
  for (const [kind, { due, most }] of standings) {
    const known = left.filter((card) => card.kind === kind)
    if (known.length || isNew) alone(() => stand(caller, kind, [due(caller) || []].flat(), known, most(caller)))
  }
}

/** Whether everything is done that newcomers are asked for. */
export function hasDoneFirstSteps(caller: Caller) {
  catchUp(caller)
  return !owners.of(caller).all('SELECT 1 FROM mine WHERE beginner AND complete_status = 0 LIMIT 1').length
}
