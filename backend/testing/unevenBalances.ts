import { taskStates } from '../../contract/tasks/tasks'
import { db } from '../core/database'
import { phoneOfNobody } from '../records/people/users'

const { rejected, finished, cancelled } = taskStates

const sums = (columns: string[]) => columns.map((column) => `sum(${column})`).join(', ')

/** Balances are kept beside the bills. Adding up every bill ever written has to come to the same. */
const books = [
  [
    'SELECT account, owner_id, available, frozen, gift, debt FROM balances',
    `SELECT account, owner_id, ${sums(['available', 'frozen', 'gift', 'debt'])} FROM bills GROUP BY 1, 2`,
  ],
  [
    'SELECT task_id, frozen, gift FROM task_balances',
    `SELECT task_id, ${sums(['frozen', 'task_gift'])} FROM bills WHERE account = 'funds' AND task_id <> '' GROUP BY 1`,
  ],
]

/** The balances that differ, as they are kept and as they should be. */
export const unevenBalances = () =>
  books.flatMap(([kept, summed]) =>
    [`${kept} EXCEPT ${summed}`, `${summed} EXCEPT ${kept}`].flatMap((sql) => db.all(`${sql} -- reads all: to add up`)),
  )

/** Money that is set aside belongs to a task that goes on, and frozen pay to a day, or to a complaint. */
const forgotten = [
  `SELECT 'set aside for a task that has ended' AS found, task_id, frozen FROM task_balances JOIN tasks ON tasks.id = task_id
   WHERE frozen > 0 AND task_status IN (${[rejected, finished, cancelled].join()})`,
  `SELECT 'set aside for a task that nobody can publish' AS found, task_id, frozen
   FROM task_balances JOIN tasks ON tasks.id = task_id WHERE frozen > 0 AND release_time IS NULL AND due_time IS NULL`,
  `SELECT 'frozen for ever' AS found, key, frozen FROM bills WHERE account = 'wallet' AND frozen > 0 AND due_time IS NULL
     AND EXISTS (SELECT 1 FROM takes WHERE key LIKE 'take ' || id || ' %' AND former_status IS NULL)`,
  `SELECT 'paid to somebody who has left' AS found, owner_id, available + frozen AS cents FROM balances
   JOIN users ON users.id = owner_id WHERE phone LIKE '${phoneOfNobody('%')}' AND available + frozen > 0`,
]

/** Money that nothing will ever move. */
export const forgottenMoney = () => forgotten.flatMap((sql) => db.all(`${sql} -- reads all: to find it`))
