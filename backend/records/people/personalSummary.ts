/*
 * Answers a user with a summary of their own work. One endpoint gives the age of the account,
 * income, savings and the finished takes per task type; the other gives the ratings of a single
 * task type, a page at a time. Both take their counts from the same grouped query, so the number
 * shown for one type agrees with its share of the total. Nothing is written here.
 */
import type { PractisedWork, WorkRating } from '../../../contract/people/personal'
import { payFree } from '../../../contract/tasks/takes'
import { yuan } from '../../core/cents'
import { msAt, nowMs } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { page, whole } from '../../core/read'
import { earnedInAll } from '../money/wallets'
import { dictText } from '../system/dictionaries'
import { averagesOf } from '../tasks/ratings'
import { medalsOf } from './medals'
import { shoppingOf } from './shopping'

/** What talents read about themselves: how much they have done, and what merchants think of it. */

const finished = `recycle_bin = 0 AND status IN (${payFree.join()})`

/**
 * The prefix "takes." lands on recycle_bin only, the first word of the condition; status stands
 * bare, so no more than one of the two joined tables may have such a column. A type without
 * finished takes gets no row at all.
 */
const practised = (userId: string) =>
  db
    .all<Omit<PractisedWork, 'task_type_name'>>(
      `SELECT task_type, count(*) AS number FROM takes JOIN tasks ON tasks.id = task_id
       WHERE user_id = ? AND takes.${finished} GROUP BY task_type ORDER BY number DESC`,
      userId,
    )
    .map((work) => ({ ...work, task_type_name: dictText('dict_jfrw_task_type', work.task_type) }))

const day = 86_400_000

endpoint('POST /mine/user/info', { for: 'user' }, ({ id }) => {
  const user = db.one<{ realname: string; avatar: string; register_time: string }>(
    'SELECT realname, photo AS avatar, users.create_time AS register_time FROM users JOIN staff ON staff.id = staff_id WHERE users.id = ?',
    id,
  )!
  const task_list = practised(id)
  const { orders, saved } = shoppingOf(id)
  // Whole days are counted: 36 hours after registration give 1, and the first 24 hours give 0.
  // With 3 takes of one type and 2 of another, count is 5; without any it is 0.
  return {
    ...user,
    register_day: Math.floor((nowMs() - msAt(user.register_time)) / day),
    cumulativeIncome: earnedInAll(id),
    cumulativeSavings: yuan(saved),
    total_order_number: orders,
    count: task_list.reduce((sum, { number }) => sum + number, 0),
    evaluate_list: averagesOf(id),
    task_list,
  }
})

endpoint('POST /mine/complete/task/info', { for: 'user' }, ({ id }, sent) => {
  const kind = whole(sent.task_type)
  // The take_id settles the order of ratings with the same create_time, so that none moves between
  // pages.
  const { records } = page<Omit<WorkRating, 'medalList'> & { merchant_id: string }>(
    { pageNo: sent.page, pageSize: sent.page_size },
    `SELECT take_id AS id, task_title, overall AS rating, coalesce(shown_avatar_url, '') AS avatar_url,
       coalesce(shown_name, '') AS merchant_name, content AS type_info, ratings.create_time, takes.merchant_id
     FROM ratings JOIN takes ON takes.id = take_id JOIN tasks ON tasks.id = task_id JOIN merchants ON merchants.id = takes.merchant_id
     WHERE ratings.user_id = ? AND task_type = ? ORDER BY ratings.create_time DESC, take_id`,
    id,
    kind,
  )
  // The total counts finished takes rather than ratings, so it need not equal the length of the
  // list. The merchant_id is selected for the medals alone and is taken out of each entry before
  // it is sent.
  return {
    evaluate_list: averagesOf(id, kind),
    total_task_number: practised(id).find(({ task_type }) => task_type === kind)?.number ?? 0,
    task_list: records.map(({ merchant_id, ...rating }) => ({
      ...rating,
      medalList: medalsOf('merchant', merchant_id).map(({ icon }) => ({ icon })),
    })),
  }
})
