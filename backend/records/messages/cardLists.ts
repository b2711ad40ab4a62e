import { cardObjects, cardStates as states, lateStates } from '../../../contract/messages'
import type { Caller } from '../../core/caller'
import { after, now, today } from '../../core/clock'
import { endpoint } from '../../core/endpoint'
import { containing, list, text, whole } from '../../core/read'
import { cards, catchUp, isConfirmedHere, missedForGood, owners, shown } from './processingCards'

/** How users read their cards, and what the app tells of them. */

endpoint('POST /user/create_task', { for: 'user' }, (caller) => {
  catchUp(caller)
  return null
})

const count = (what: string, caller: Caller) =>
  owners.of(caller).all<{ count: number }>(`SELECT count(*) AS count FROM mine WHERE ${what}`)[0]!.count

/** From their second day on, newcomers have one card that leads to the list of all first steps. */
const isInBeginnersList = () => `(beginner AND complete_status = 0 AND task_start_time < '${today()}')`
const isOpen = () => `complete_status = 0 AND NOT ${isInBeginnersList()}`

const aboutCustomers = `task_object = '${cardObjects.customer}'`
const tabs = ['true', aboutCustomers, `NOT ${aboutCustomers}`]

const searched = "(title LIKE ? ESCAPE '\\' OR task_content LIKE ? ESCAPE '\\')"

/**
 * What is to be done stands above what is to be read, and offers below both. Of customers there can be so many that they
 * would hide everything else, so they keep to their time, as do the first steps under their welcome.
 */
const place = `CASE WHEN complete_status THEN 0 WHEN can_wait THEN 2
  WHEN beginner OR ${aboutCustomers} OR result_verification_method <> '2' THEN 1 ELSE 0 END`

/**
 * What ends soon mustn't hide below a dozen newer things. Among them, whatever has no end before it stands as if it had
 * three days.
 */
const ends = () =>
  `CASE WHEN complete_status OR ${place} > 0 THEN '' WHEN task_end_time > '${now()}' THEN task_end_time
     ELSE '${after('3d', today()).slice(0, 10)}' END`

/** The open ones first, each part with the newest at the top, and what is to be done by its end. */
endpoint('GET /task_processing_center/page_list', { for: 'user' }, (caller, sent) => {
  catchUp(caller)
  const wanted = containing(sent.task_content)
  const which = whole(sent.beginner) === 1 ? 'beginner' : `NOT ${isInBeginnersList()}`
  const found = owners.of(caller).page(
    sent,
    `SELECT * FROM mine
     WHERE ${searched}
       AND ${tabs[whole(sent.type)] ?? tabs[0]} AND ${which}
     ORDER BY complete_status, ${place}, ${ends()}, iif(complete_status, 0, can_wait) DESC,
       coalesce(completion_time, task_start_time) DESC, id DESC`,
    wanted,
    wanted,
  )
  return {
    ...found,
    records: found.records.map(shown),
    friend_count: count(`complete_status = 0 AND ${aboutCustomers}`, caller),
    other_count: count(`${isOpen()} AND NOT ${aboutCustomers}`, caller),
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
  shown(owners.of(caller).get(id, '没有找到这条消息，请返回后重试。', 400))

const isDone = `task_state IN (${states.done}, ${states.doneLate})`

const perCent = (part: number, of: number) => (of ? Math.round((part / of) * 100) : 0)

endpoint('GET /task_processing_center/query_task_center_statistics', { for: 'user' }, (caller) => {
  catchUp(caller)
  const thisMonth = `task_start_time >= '${today().slice(0, 7)}'`
  const missed = count(`${thisMonth} AND task_state IN (${[...lateStates, missedForGood].join()})`, caller)
  const inTime = count(`${thisMonth} AND task_state = ${states.done}`, caller)
  return {
    all_count: count(thisMonth, caller),
    completion_count: count(`${thisMonth} AND ${isDone}`, caller),
    pengding_count: count(isOpen(), caller),
    // What still has time speaks neither for nor against the user.
    completion_rate: missed ? perCent(inTime, inTime + missed) : 100,
  }
})

endpoint('GET /task_processing_center/query_pending_quantity', { for: 'user' }, (caller) => {
  catchUp(caller)
  return count(isOpen(), caller)
})

endpoint('GET /task_processing_center/query_today_need_track_customer', { for: 'user' }, (caller) => {
  catchUp(caller)
  const open = count(`${aboutCustomers} AND complete_status = 0`, caller)
  const done = count(`${aboutCustomers} AND ${isDone} AND completion_time >= '${today()}'`, caller)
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
  const card = owners.of(caller).get(text(sent.id))
  if (!card.complete_status) cards.ask(caller, card.id, 'finish')
  return null
})
