import { db } from '../core/database'
import { startServer } from '../server'

/**
 * The back end for tests of what a sudden end leaves behind. It dies as by `kill -9` right after it has written to
 * the table named in DIES_AFTER or, for "keeping", once it has kept a user's request and before it answers.
 */
const moment = process.env.DIES_AFTER
const { insert, transaction } = db
let answered = false

const die = () => process.kill(process.pid, 'SIGKILL')

db.insert = (table, row) => {
  insert(table, row)
  if (table === moment) die()
  answered ||= table === 'intentions'
}
db.transaction = (work) => {
  const result = transaction(work)
  if (answered && moment === 'keeping') die()
  return result
}

const { port } = await startServer(0, process.env.DATA_DIR!)
console.log(port)
