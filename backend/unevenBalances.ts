import { db } from './core/database'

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
