import { roles } from '../../../contract/people/roles'
import type { DraftRow, TaskDraft } from '../../../contract/tasks/drafts'
import type { TaskForm } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { page, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { asTexts, longTexts } from './requirements'
import { newTaskNumber } from './tasks'

/** Tasks that a merchant hasn't finished writing. `others` is the record as the wizard holds it. */
schema('taskDrafts', [
  `CREATE TABLE task_drafts (
    id TEXT PRIMARY KEY,
    merchant_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    task_number TEXT NOT NULL,
    task_title TEXT NOT NULL,
    task_type INTEGER NOT NULL,
    task_function_version INTEGER NOT NULL DEFAULT 1,
    others TEXT NOT NULL,
    create_time TEXT NOT NULL,
    change_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX drafts_of_merchant ON task_drafts (merchant_id, change_time)`,
])

interface StoredDraft extends DraftRow {
  others: string
}

const find = ({ id }: Caller, draftId: unknown) =>
  db.one<StoredDraft>('SELECT * FROM task_drafts WHERE id = ? AND merchant_id = ?', text(draftId), id)

const formOf = ({ others }: StoredDraft) => JSON.parse(others) as TaskForm

function draftAnswer({ id, task_number, task_title, task_type, task_function_version, create_time, others }: StoredDraft): TaskDraft {
  const row = { id, task_number, task_title, task_type, task_function_version, create_time }
  return { ...row, others, ...asTexts(JSON.parse(others) as TaskForm) }
}

const merchants = { for: roles.merchant } as const

endpoint('GET /task/drafts/page', merchants, ({ id }, sent) =>
  page<DraftRow>(
    sent,
    `SELECT id, task_number, task_title, task_type, task_function_version, create_time
     FROM task_drafts WHERE merchant_id = ? ORDER BY change_time DESC, id DESC`,
    id,
  ),
)

/** Whatever is half written is kept as it is; only a submission is checked. */
export function saveDraft(caller: Caller, { id: draftId, ...form }: { readonly [field: string]: unknown }) {
  const written = { task_title: text(form.task_title), task_type: whole(form.task_type), others: JSON.stringify(form), change_time: now() }
  const known = find(caller, draftId)
  const id = known?.id ?? newId()
  if (known) db.update('task_drafts', id, written)
  else db.insert('task_drafts', { id, merchant_id: caller.id, task_number: newTaskNumber(), create_time: now(), ...written })
  return draftAnswer(find(caller, id)!)
}
endpoint('POST /task/drafts/save', { ...merchants, long: longTexts }, saveDraft)

endpoint('POST /task/drafts/getInfo', merchants, (caller, sent) =>
  draftAnswer(find(caller, sent.id) ?? refuse('这份草稿已删除。')),
)

endpoint('GET /task/drafts/lasttimeInfo', merchants, ({ id }, sent) => {
  const draft = db.one<StoredDraft>(
    `SELECT * FROM task_drafts WHERE merchant_id = ? AND task_type = ? AND task_function_version = 1
     ORDER BY change_time DESC, id DESC LIMIT 1`,
    id,
    whole(sent.task_type),
  )
  return draft ? { ...formOf(draft), id: draft.id } : null
})

export const deleteDraft = ({ id }: Caller, draftId: string) =>
  db.run('DELETE FROM task_drafts WHERE id = ? AND merchant_id = ?', draftId, id)

for (const name of ['POST /task/drafts/del', 'POST /task/drafts/delInfo'] as const) {
  endpoint(name, merchants, (caller, sent) => {
    deleteDraft(caller, text(sent.id))
    return null
  })
}
