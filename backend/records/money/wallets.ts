/*
 * Shows users their wallet bills, the months that have any, and a statement of what they have and
 * have earned. The lists read wallet_bills after letTimePass, so that whatever has fallen due
 * appears in its new state. The statement takes its balances from holdings and adds up the income
 * from the settled bills.
 */
import { moneyStates, walletBillKinds, type WalletBill } from '../../../contract/money'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { holdings, letTimePass } from '../../core/ledger'
import { allOf, page, text } from '../../core/read'
import { table } from '../forms/tables'
import './walletBillsView'

/**
 * These names are joined into the SQL of the monthly page, so each must also be a column of
 * wallet_bills. The compiler rejects a name that WalletBill lacks, but does not notice one that is
 * left out here.
 */
export const walletBillColumns = [
  'bill_number',
  'icon_type',
  'way',
  'business_name',
  'task_name',
  'task_number',
  'merchant_name',
  'amount',
  'paying_taxes',
  'refund_amount',
  'balance',
  'money_state',
  'time',
  'change_record_time',
  'create_time',
  'end_time',
  'thaw_time',
  'remark',
] satisfies (keyof WalletBill)[]

table('WDSZMX', {
  table: 'wallet_bills',
  columns: walletBillColumns,
  // Besides naming whose rows are shown, this settles what is due for that user.
  owner({ id }) {
    letTimePass(id)
    return { user_id: id }
  },
})

endpoint('POST /mine/bill/month', { for: 'user' }, ({ id }) => {
  letTimePass(id)
  return db.all<{ month: string }>('SELECT DISTINCT month FROM wallet_bills WHERE user_id = ? ORDER BY month DESC', id)
})

endpoint('GET /task/capital/userBillPage', { for: 'user' }, ({ id }, sent) => {
  letTimePass(id)
  const bills = `SELECT id, ${walletBillColumns.join(', ')} FROM wallet_bills WHERE user_id = ? AND month = ?`
  // A bill with a change_record_time is placed by it, any other by its own time. Bills of the same
  // moment are ordered by turn and then by id, so that pages do not overlap.
  return page<WalletBill>(
    allOf(sent),
    `${bills} ORDER BY coalesce(change_record_time, time) DESC, turn DESC, id DESC`,
    id,
    text(sent.time),
  )
})

/** What a talent has, and has earned so far; money that is still frozen is not earned yet, nor is the price of a sample that comes back. */
function statement(userId: string) {
  const { available, frozen, debt } = holdings('wallet', userId)
  // Several bills for one task count as one task, and bills without a task id count for none.
  // Somebody without income gets 0 rather than null.
  const { earned, tasks } = db.one<{ earned: number; tasks: number }>(
    `SELECT coalesce(sum(money), 0) AS earned, count(DISTINCT iif(type = ${walletBillKinds.task}, nullif(task_id, ''), NULL)) AS tasks
     FROM bills WHERE account = 'wallet' AND owner_id = ? AND state = ${moneyStates.settled} AND money > 0
       AND movement <> 'earn by cashBack'`,
    userId,
  )!
  return {
    balance: available / 100,
    freezeBalance: frozen / 100,
    debt: debt / 100,
    cumulativeIncome: earned / 100,
    numberTasksCompleted: tasks,
  }
}

export const earnedInAll = (userId: string) => statement(userId).cumulativeIncome.toFixed(2)

endpoint('GET /vl/buVlPersonalIncomeStatement/queryById', { for: 'user' }, ({ id }) => statement(id))
endpoint('GET /vl/buVlPersonalIncomeStatement/queryByIdDetails', { for: 'user' }, ({ id }) => statement(id))
endpoint('POST /space/station/user/income', { for: 'user' }, ({ id }) => statement(id))
