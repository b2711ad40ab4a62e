import { noAgent, type CustomerServiceAgent } from '../../../contract/people/mine'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { schema } from '../../core/schema'

/** The platform's customer service. */
schema('agents', [
  `CREATE TABLE agents (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL UNIQUE REFERENCES users (id) ON DELETE CASCADE,
    state INTEGER NOT NULL DEFAULT 0
  ) STRICT`,
])

export const createAgent = (user_id: string) => db.insert('agents', { id: newId(), user_id })

endpoint('POST /customer/service/basics/info', { for: 'user' }, ({ id }) => {
  const agent = db.one<CustomerServiceAgent>('SELECT id, user_id, state FROM agents WHERE user_id = ?', id)
  return agent ?? noAgent
})
