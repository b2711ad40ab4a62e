/*
 * Stores half-written tasks for merchants and hands them back in the shapes that two generations
 * of requests expect, told apart by `task_function_version` 1 and 0. `saveDraft` is the one way
 * in: it keeps the form as JSON in `others` and copies title and type into columns for the lists.
 * Reading goes through `draftAnswer` or `recordOf`, and lookups start from the caller's own rows.
 */
import { roles } from '../../../contract/people/roles'
import { draftGone, type DraftRow, type TaskDraft } from '../../../contract/tasks/drafts'
import type { FirstTaskForm } from '../../../contract/tasks/firstVersion'
import type { TaskForm } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { owned } from '../../core/owned'
import { text, whole } from '../../core/read'
import { limited } from '../../core/room'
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
limited('task_drafts', { of: 'merchant_id', most: 100, full: '最多保存100份草稿，请先删除不用的。' })

interface StoredDraft extends DraftRow {
  others: string
}

const drafts = owned<StoredDraft>('task_drafts', 'merchant_id')

function draftAnswer({
  id,
  task_number,
  task_title,
  task_type,
  task_function_version,
  create_time,
  others,
}: StoredDraft): TaskDraft {
  // `merchant_id` and `change_time` stay behind. The fields from `asTexts` repeat parts of the
  // form as strings beside the whole of it.
  const row = { id, task_number, task_title, task_type, task_function_version, create_time }
  return { ...row, others, ...asTexts(JSON.parse(others) as TaskForm) }
}

const merchants = { for: roles.merchant } as const

endpoint('GET /task/drafts/page', merchants, (caller, sent) =>
  drafts.of(caller).page<DraftRow>(
    sent,
    `SELECT id, task_number, task_title, task_type, task_function_version, create_time
     FROM mine ORDER BY change_time DESC, id DESC`,
  ),
)

/** More than everything that the wizard takes. */
const longestDraft = 300_000

/** Whatever is half written is kept as it is; only a submission is checked. */
export function saveDraft(
  caller: Caller,
  { id, ...form }: { readonly [field: string]: unknown },
  task_function_version = 1,
) {
  const mine = drafts.of(caller)
  const { task_title, task_type } = form
  const others = JSON.stringify(form)
  // Checked before anything is written, so the draft saved last survives a refusal.
  if (others.length > longestDraft) refuse('草稿内容太长，请缩短后再保存。')
  const written = {
    task_title: text(task_title),
    task_type: whole(task_type),
    others,
    change_time: now(),
  }
  // An id finds its draft by itself alone. Without one, `begun` does: a second save with `begun` 1
  // finds the first one's row. If both are missing, -1 is compared and a new draft is added, as
  // also happens for an id that is gone.
  const [known] = mine.all(
    `SELECT * FROM mine WHERE id = ? OR (? = '' AND json_extract(others, '$.begun') = ?)`,
    text(id),
    text(id),
    whole(form.begun, -1),
  )
  // A known draft keeps its number, its `create_time` and its version, even if it is saved through
  // the other request.
  return draftAnswer(
    known
      ? mine.change(known.id, written)
      : mine.add({ task_function_version, task_number: newTaskNumber(), create_time: now(), ...written }),
  )
}
endpoint('POST /task/drafts/save', { ...merchants, long: longTexts }, (caller, sent) => saveDraft(caller, sent))
// Saves as version 0 and answers with the row alone, without the contents.
endpoint('POST /task/add/drafts', { ...merchants, long: longTexts }, (caller, sent) => {
  const { id, task_number, task_title, task_type, task_function_version, create_time } = saveDraft(caller, sent, 0)
  return { id, task_number, task_title, task_type, task_function_version, create_time }
})

endpoint('POST /task/drafts/getInfo', merchants, (caller, sent) =>
  draftAnswer(drafts.of(caller).get(sent.id, draftGone)),
)

/**
 * The id isn't part of the stored form, so it is added from the row.
 */
const recordOf = ({ id, others }: StoredDraft) => ({ ...(JSON.parse(others) as FirstTaskForm), id })

endpoint('POST /task/drafts/info', merchants, (caller, sent) => recordOf(drafts.of(caller).get(sent.id, draftGone)))

// Each path sees drafts of its own version only. The latest change wins, the higher id if times
// are equal, and without a draft the answer is null.
for (const [version, path] of [
  [1, 'GET /task/drafts/lasttimeInfo'],
  [0, 'GET /task/drafts/deadline/info'],
] as const) {
  endpoint(path, merchants, (caller, sent) => {
    const [draft] = drafts
      .of(caller)
      .all(
        'SELECT * FROM mine WHERE task_type = ? AND task_function_version = ? ORDER BY change_time DESC, id DESC LIMIT 1',
        whole(sent.task_type),
        version,
      )
    return draft ? recordOf(draft) : null
  })
}

/** Whether it was still there. */
export function deleteDraft(caller: Caller, id: string) {
  // Looked up among the caller's rows first, because `db.remove` is given nothing but the id.
  const [draft] = drafts.of(caller).all('SELECT * FROM mine WHERE id = ?', id)
  if (draft) db.remove('task_drafts', draft.id)
  return !!draft
}
// Whether the draft was there is ignored, so deleting it twice succeeds both times.
for (const name of ['POST /task/drafts/del', 'POST /task/drafts/delInfo'] as const) {
  endpoint(name, merchants, (caller, sent) => {
    deleteDraft(caller, text(sent.id))
    return null
  })
}
