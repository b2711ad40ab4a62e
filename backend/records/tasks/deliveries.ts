/*
 * Copies a resume into a row of its own when it is sent, so that later edits of the resume don't
 * change what the merchant reads. `deliver` returns the id of the copy, and `deliveryOf` and
 * `deliveredTo` find it by this id and rebuild the resume through `read`.
 */
import type { Resume, ResumeContent } from '../../../contract/tasks/resumes'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { owned } from '../../core/owned'
import { schema } from '../../core/schema'

/** Resumes as they were when they went to a merchant with an application. Only this merchant reads them. */
schema('deliveries', [
  `CREATE TABLE deliveries (
    id TEXT PRIMARY KEY,
    resume_id TEXT NOT NULL,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    merchant_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    content TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT`,
])
// Those of closed accounts used to stay.
schema('2026-12-25 12:34 deliveries', [
  `CREATE INDEX deliveries_of_user ON deliveries (user_id);
  DELETE FROM deliveries WHERE user_id IN (SELECT id FROM users WHERE phone LIKE '已注销%')`,
])

interface Delivery {
  id: string
  resume_id: string
  user_id: string
  content: string
}

export function deliver(resume: Resume, merchant_id: string) {
  // Ids get columns of their own, the default flag and the update time are left out, and the rest
  // becomes the JSON. A field added to `Resume` is thus copied without a change here.
  const { id: resume_id, user_id, selected_by_default: _default, update_time: _time, ...content } = resume
  const id = newId()
  db.insert('deliveries', { id, resume_id, user_id, merchant_id, content: JSON.stringify(content), create_time: now() })
  return id
}

const read = ({ resume_id, user_id, content }: Delivery) => ({
  resume_id,
  user_id,
  ...(JSON.parse(content) as ResumeContent),
})

/**
 * Asks for no owner, unlike `deliveredTo`, so callers decide who may see the result. An unknown id
 * isn't refused here.
 */
export const deliveryOf = (id: string) => {
  const found = db.one<Delivery>('SELECT * FROM deliveries WHERE id = ?', id)
  return found && read(found)
}

const deliveries = owned<Delivery>('deliveries', 'merchant_id')

export const deliveredTo = (merchant: Caller, id: unknown, refusalCode?: number) =>
  read(deliveries.of(merchant).get(id, '没有找到这份简历，对方可能已注销账号。', refusalCode))
