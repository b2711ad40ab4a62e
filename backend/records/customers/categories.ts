import { db } from '../../core/database'
import { whenOrder } from './shopOrders'

/** The platform itself sorts customers: who has only come, and who has bought something. Partners read it as a tag. */
export const category = '客户类别'

export function sortInto(customer_id: string, name: '新客户' | '老客户') {
  const tags = db.all<{ id: string; name: string }>(
    'SELECT id, name FROM customer_tags WHERE offered = 1 AND info = ? -- reads all: only staff offer some',
    category,
  )
  const tag = tags.find((one) => one.name === name)
  if (!tag) return
  for (const { id } of tags) db.run('DELETE FROM customer_tagged WHERE customer_id = ? AND tag_id = ?', customer_id, id)
  // Before those that partners choose.
  db.insert('customer_tagged', { customer_id, tag_id: tag.id, place: -1 })
}

whenOrder('paid', ({ customer_id }) => sortInto(customer_id, '老客户'))
