import { db } from '../../core/database'
import { schema } from '../../core/schema'
// Their tables have to be there.
import './sampleOrders'
import './sampleWorks'

/** "….png.jpg" is what an earlier version left of "….png-original.jpg". No file lies there. */
const leftOver = /(\/\w+\.\w+)\.jpg(?=,|$)/g

function mend(table: string, column: string) {
  const found = db.all<{ id: string; text: string }>(
    `SELECT id, ${column} AS text FROM ${table} WHERE ${column} LIKE '%.%.jpg%' -- reads all: once`,
  )
  for (const { id, text } of found) db.update(table, id, { [column]: text.replace(leftOver, '$1') })
}

schema('formerScreenshots', [
  {
    name: 'screenshots by their own addresses',
    run() {
      mend('sample_orders', 'authorized_image')
      mend('sample_works', 'chat_screenshot')
    },
  },
])
