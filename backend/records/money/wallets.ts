import { moneyStates, walletBillKinds, type WalletBill } from '../../../contract/money'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { holdings, letTimePass } from '../../core/ledger'
import { allOf, page, text } from '../../core/read'
import { schema } from '../../core/schema'
import { table } from '../forms/tables'

/** The bills of talents as their pages read them: in yuan, and dated by their last change. */
schema('walletBills', [
  `CREATE VIEW wallet_bills AS SELECT
    id,
    id AS bill_number,
    owner_id AS user_id,
    type AS icon_type,
    way,
    title AS business_name,
    task_name,
    task_number,
    merchant_name,
    printf('%.2f', money / 100.0) AS amount,
    printf('%.2f', tax / 100.0) AS paying_taxes,
    printf('%.2f', iif(state = 30, -money, 0) / 100.0) AS refund_amount,
    printf('%.2f', available_after / 100.0) AS balance,
    state AS money_state,
    create_time AS time,
    change_time AS change_record_time,
    create_time,
    end_time,
    thaw_time,
    remark,
    substr(coalesce(change_time, create_time), 1, 7) AS month
  FROM bills WHERE account = 'wallet'`,

  // A withdrawal stays in the month that it is taxed in, whenever it arrives.
  `DROP VIEW wallet_bills; CREATE VIEW wallet_bills AS SELECT
    id,
    id AS bill_number,
    owner_id AS user_id,
    type AS icon_type,
    way,
    title AS business_name,
    task_name,
    task_number,
    merchant_name,
    printf('%.2f', money / 100.0) AS amount,
    printf('%.2f', tax / 100.0) AS paying_taxes,
    printf('%.2f', iif(state = 30, -money, 0) / 100.0) AS refund_amount,
    printf('%.2f', available_after / 100.0) AS balance,
    state AS money_state,
    create_time AS time,
    change_time AS change_record_time,
    create_time,
    end_time,
    thaw_time,
    remark,
    substr(iif(movement = 'withdraw', create_time, coalesce(change_time, create_time)), 1, 7) AS month
  FROM bills WHERE account = 'wallet'`,

  // It also stays at the moment at which the money left, since its balance is that of then. One that has failed
  // stands where the money came back.
  `DROP VIEW wallet_bills; CREATE VIEW wallet_bills AS SELECT
    id,
    id AS bill_number,
    owner_id AS user_id,
    type AS icon_type,
    way,
    title AS business_name,
    task_name,
    task_number,
    merchant_name,
    printf('%.2f', money / 100.0) AS amount,
    printf('%.2f', tax / 100.0) AS paying_taxes,
    printf('%.2f', iif(state = 30, -money, 0) / 100.0) AS refund_amount,
    printf('%.2f', available_after / 100.0) AS balance,
    state AS money_state,
    create_time AS time,
    iif(movement = 'withdraw' AND state <> 60, NULL, change_time) AS change_record_time,
    create_time,
    end_time,
    thaw_time,
    remark,
    substr(coalesce(iif(movement = 'withdraw' AND state <> 60, NULL, change_time), create_time), 1, 7) AS month
  FROM bills WHERE account = 'wallet'`,

  // A commission whose buyer has sent the goods back before it was free was never theirs, so nothing was taken either.
  `DROP VIEW wallet_bills; CREATE VIEW wallet_bills AS SELECT
    id,
    id AS bill_number,
    owner_id AS user_id,
    type AS icon_type,
    way,
    title AS business_name,
    task_name,
    task_number,
    merchant_name,
    printf('%.2f', money / 100.0) AS amount,
    printf('%.2f', tax / 100.0) AS paying_taxes,
    printf('%.2f', iif(state = 30, -money, 0) / 100.0) AS refund_amount,
    printf('%.2f', available_after / 100.0) AS balance,
    state AS money_state,
    create_time AS time,
    iif(movement = 'withdraw' AND state <> 60, NULL, change_time) AS change_record_time,
    create_time,
    end_time,
    thaw_time,
    remark,
    substr(coalesce(iif(movement = 'withdraw' AND state <> 60, NULL, change_time), create_time), 1, 7) AS month
  FROM bills WHERE account = 'wallet' AND NOT (movement = 'earn by promotion' AND state = 30)`,

  `DROP VIEW wallet_bills; CREATE VIEW wallet_bills AS SELECT
    id,
    id AS bill_number,
    owner_id AS user_id,
    type AS icon_type,
    way,
    title AS business_name,
    task_name,
    task_number,
    merchant_name,
    printf('%.2f', money / 100.0) AS amount,
    printf('%.2f', tax / 100.0) AS paying_taxes,
    printf('%.2f', iif(state = 30, -money, 0) / 100.0) AS refund_amount,
    printf('%.2f', available_after / 100.0) AS balance,
    state AS money_state,
    create_time AS time,
    iif(movement = 'withdraw' AND state <> 60, NULL, change_time) AS change_record_time,
    create_time,
    end_time,
    thaw_time,
    remark,
    substr(coalesce(iif(movement = 'withdraw' AND state <> 60, NULL, change_time), create_time), 1, 7) AS month, turn
  FROM bills WHERE account = 'wallet' AND NOT (movement = 'earn by promotion' AND state = 30)`,

  // Nothing is withheld from money that has come back.
  `DROP VIEW wallet_bills; CREATE VIEW wallet_bills AS SELECT
    id,
    id AS bill_number,
    owner_id AS user_id,
    type AS icon_type,
    way,
    title AS business_name,
    task_name,
    task_number,
    merchant_name,
    printf('%.2f', money / 100.0) AS amount,
    printf('%.2f', iif(state = 60, 0, tax) / 100.0) AS paying_taxes,
    printf('%.2f', iif(state = 30, -money, 0) / 100.0) AS refund_amount,
    printf('%.2f', available_after / 100.0) AS balance,
    state AS money_state,
    create_time AS time,
    iif(movement = 'withdraw' AND state <> 60, NULL, change_time) AS change_record_time,
    create_time,
    end_time,
    thaw_time,
    remark,
    substr(coalesce(iif(movement = 'withdraw' AND state <> 60, NULL, change_time), create_time), 1, 7) AS month, turn
  FROM bills WHERE account = 'wallet' AND NOT (movement = 'earn by promotion' AND state = 30)`,

  // The same holds for what a leader earns by the sales of others.
  `DROP VIEW wallet_bills; CREATE VIEW wallet_bills AS SELECT
    id,
    id AS bill_number,
    owner_id AS user_id,
    type AS icon_type,
    way,
    title AS business_name,
    task_name,
    task_number,
    merchant_name,
    printf('%.2f', money / 100.0) AS amount,
    printf('%.2f', iif(state = 60, 0, tax) / 100.0) AS paying_taxes,
    printf('%.2f', iif(state = 30, -money, 0) / 100.0) AS refund_amount,
    printf('%.2f', available_after / 100.0) AS balance,
    state AS money_state,
    create_time AS time,
    iif(movement = 'withdraw' AND state <> 60, NULL, change_time) AS change_record_time,
    create_time,
    end_time,
    thaw_time,
    remark,
    substr(coalesce(iif(movement = 'withdraw' AND state <> 60, NULL, change_time), create_time), 1, 7) AS month, turn
  FROM bills WHERE account = 'wallet' AND NOT (movement IN ('earn by promotion', 'earn by subsidy') AND state = 30)`,
])

schema('2026-12-24 17:23 walletBills', [
  // And for whatever else is taken back before it was free, as a month's wage is.
  `DROP VIEW wallet_bills; CREATE VIEW wallet_bills AS SELECT
    id,
    id AS bill_number,
    owner_id AS user_id,
    type AS icon_type,
    way,
    title AS business_name,
    task_name,
    task_number,
    merchant_name,
    printf('%.2f', money / 100.0) AS amount,
    printf('%.2f', iif(state = 60, 0, tax) / 100.0) AS paying_taxes,
    printf('%.2f', iif(state = 30, -money, 0) / 100.0) AS refund_amount,
    printf('%.2f', available_after / 100.0) AS balance,
    state AS money_state,
    create_time AS time,
    iif(movement = 'withdraw' AND state <> 60, NULL, change_time) AS change_record_time,
    create_time,
    end_time,
    thaw_time,
    remark,
    substr(coalesce(iif(movement = 'withdraw' AND state <> 60, NULL, change_time), create_time), 1, 7) AS month, turn
  FROM bills WHERE account = 'wallet' AND NOT (movement LIKE 'earn by %' AND state = 30)`,
])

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
  return page<WalletBill>(
    allOf(sent),
    `${bills} ORDER BY coalesce(change_record_time, time) DESC, turn DESC, id DESC`,
    id,
    text(sent.time),
  )
})

/** What a talent has, and has earned so far; money that is still frozen is not earned yet. */
function statement(userId: string) {
  const { available, frozen, debt } = holdings('wallet', userId)
  const { earned, tasks } = db.one<{ earned: number; tasks: number }>(
    `SELECT coalesce(sum(money), 0) AS earned, count(DISTINCT iif(type = ${walletBillKinds.task}, nullif(task_id, ''), NULL)) AS tasks
     FROM bills WHERE account = 'wallet' AND owner_id = ? AND state = ${moneyStates.settled} AND money > 0`,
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
