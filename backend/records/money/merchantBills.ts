/*
 * Shows merchants the bills of their funds, through a view that turns cents into yuan and, in its
 * second form, puts the earner's name behind the title of a pay. The list, the months to choose
 * from and the page of one task all read this view, and each is limited to the caller's own id.
 * The list and the task's page let time pass for the merchant first, so that what has fallen due
 * by now is booked before it is read. What a task is beyond its bills comes from a lookup that
 * another module hands in.
 */
import type { MerchantBill, TaskBillingSummary } from '../../../contract/money'
import { roles } from '../../../contract/people/roles'
import { taskStates } from '../../../contract/tasks/tasks'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { frozenFor, letTimePass } from '../../core/ledger'
import { text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { settledBy } from '../../core/taskMoney'
import { table } from '../forms/tables'

/** The bills of merchants as their pages read them: amounts in yuan, without a sign. */
schema('merchantBills', [
  `CREATE VIEW merchant_bills AS SELECT
    id,
    id AS bill_number,
    owner_id AS merchant_id,
    substr(create_time, 1, 10) AS date,
    type,
    CASE type WHEN 1 THEN '转入' WHEN 2 THEN '转出' WHEN 3 THEN '结算' WHEN 4 THEN '退款' WHEN 5 THEN '冻结' ELSE '罚款' END
      AS type_name,
    title,
    task_id,
    task_name,
    money / 100.0 AS money,
    printf('%.2f', -gift / 100.0) AS deducting_gift_money,
    printf('%.2f', available_after / 100.0) AS balance,
    printf('%.2f', available_after / 100.0) AS available_balance,
    printf('%.2f', frozen_after / 100.0) AS amount_to_be_settled,
    printf('%.2f', task_frozen_after / 100.0) AS task_freeze_balance,
    method AS withdraw_method,
    create_time,
    thaw_time,
    end_time,
    remark
  FROM bills WHERE account = 'funds'`,
  `DROP VIEW merchant_bills; CREATE VIEW merchant_bills AS SELECT
    id,
    id AS bill_number,
    owner_id AS merchant_id,
    substr(create_time, 1, 10) AS date,
    type,
    CASE type WHEN 1 THEN '转入' WHEN 2 THEN '转出' WHEN 3 THEN '结算' WHEN 4 THEN '退款' WHEN 5 THEN '冻结' ELSE '罚款' END
      AS type_name,
    title || coalesce((
  SELECT '（' || realname || '）' FROM bills AS earned JOIN users ON users.id = earned.owner_id
  WHERE earned.movement = iif(bills.movement = 'pay taken back', 'pay', bills.movement) AND earned.key = bills.key
    AND earned.account = 'wallet' AND bills.movement IN ('pay', 'pay taken back', 'compensation') AND realname <> ''
), '') AS title,
    task_id,
    task_name,
    money / 100.0 AS money,
    printf('%.2f', -gift / 100.0) AS deducting_gift_money,
    printf('%.2f', available_after / 100.0) AS balance,
    printf('%.2f', available_after / 100.0) AS available_balance,
    printf('%.2f', frozen_after / 100.0) AS amount_to_be_settled,
    printf('%.2f', task_frozen_after / 100.0) AS task_freeze_balance,
    method AS withdraw_method,
    create_time,
    thaw_time,
    end_time,
    remark
  FROM bills WHERE account = 'funds'`,
])

/**
 * These names serve the list and are also joined into the SQL of the task's page, so each must be
 * a column of the view. The compiler checks them only against MerchantBill; a name that the view
 * lacks fails when the query runs.
 */
const columns = [
  'bill_number',
  'merchant_id',
  'date',
  'type',
  'type_name',
  'title',
  'task_id',
  'task_name',
  'money',
  'deducting_gift_money',
  'balance',
  'available_balance',
  'amount_to_be_settled',
  'task_freeze_balance',
  'withdraw_method',
  'create_time',
  'thaw_time',
  'end_time',
  'remark',
] satisfies (keyof MerchantBill)[]

table('RWSJZDB', {
  table: 'merchant_bills',
  inFull: true,
  columns,
  // The filter comes from the caller and not from what was sent, under the name that the view
  // gives to owner_id.
  owner({ id }) {
    letTimePass(id)
    return { merchant_id: id }
  },
})

endpoint('POST /task/bill/month', { for: 'user' }, ({ id }, sent) => {
  const type = whole(sent.type)
  // A type of 0 stands for all: 0 IN (0, type) holds for each row, while 3 IN (0, type) holds for
  // settlements only. Months such as 2030-01 sort as text in the order of time.
  return db.all<{ month: string }>(
    `SELECT DISTINCT substr(date, 1, 7) AS month FROM merchant_bills
     WHERE merchant_id = ? AND ? IN (0, type) ORDER BY month DESC`,
    id,
    type,
  )
})

/** What the page of a task's bills says about the task itself. */
export type TaskCard = Omit<TaskBillingSummary, 'task_total' | 'accumulated_settlement' | 'taskMerchantBill'>

/** Who knows tasks by their id; their own module says so. Until then a task is what its bills call it. */
let findTask: (taskId: string) => Partial<TaskCard> | undefined = () => undefined
/**
 * The lookup is read anew at each request, so it may be set after the endpoint below is declared.
 * A second call replaces the first.
 */
export const findTasksWith = (find: typeof findTask) => void (findTask = find)

endpoint('GET /task/getBillingDetails', { for: roles.merchant }, ({ id }, sent) => {
  letTimePass(id)
  const taskId = text(sent.task_id)
  const bills = db.all<MerchantBill>(
    `SELECT id, ${columns.join(', ')} FROM merchant_bills WHERE merchant_id = ? AND task_id = ? AND task_id <> '' ORDER BY id DESC`,
    id,
    taskId,
  )
  // Read from the bills themselves, since the view has no task_number. The oldest bill gives the
  // task its name and its time.
  const first = db.one<{ task_name: string; task_number: string; create_time: string }>(
    `SELECT task_name, task_number, create_time FROM bills
     WHERE account = 'funds' AND owner_id = ? AND task_id = ? AND task_id <> '' ORDER BY id LIMIT 1`,
    id,
    taskId,
  )
  // A task of another merchant gets the same answer as one without bills, because both queries ask
  // for the owner.
  if (!first) return refuse('这项工作还没有账单。')
  // The order matters: the values up to employed_num are defaults, which the lookup overrides
  // where it knows better, and the sums and bills come last so that it can't replace them. If it
  // finds nothing, spreading undefined adds nothing.
  return {
    task_status: taskStates.audit,
    task_title: first.task_name,
    task_number: first.task_number,
    salary_type: -1,
    minimum_wage: '',
    maximum_salary: '',
    salary_unit_name: '',
    create_time: first.create_time,
    adopt_num: 0,
    employed_num: 0,
    ...findTask(taskId),
    task_total: yuan(frozenFor(taskId)),
    accumulated_settlement: yuan(settledBy('task_id', taskId)),
    taskMerchantBill: bills,
  }
})
