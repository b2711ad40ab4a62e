/*
 * Keeps pictures, videos and copies made for goods, and what each take chooses among them. A take
 * first collects materials in one of two lists, recommended or for download, and then marks them
 * as downloaded, which counts as a citation; one row in `material_picks` carries both flags.
 * Reading needs a take that isn't withdrawn (`workOn`), changing needs one still being worked on
 * (`openWork`). `keepWork` closes the circle: it turns finished work into new materials, and what
 * a copy's author had downloaded as recommended becomes that copy's recommendations.
 */
import {
  goodsMaterialKinds as types,
  mostMaterials,
  promotionKinds,
  selections,
  type GoodsMaterial,
  type PromotionWork,
  type Selection,
} from '../../../contract/goods/promotion'
import { isIn } from '../../../contract/states'
import { atWork } from '../../../contract/tasks/takes'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { containing, page, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { myTake, taken, withdrawn, type Take } from '../tasks/takes'
import { taskById } from '../tasks/tasks'
import { storedTerms } from './promotions'

/** What talents have made of goods for others to work with, and what each take has chosen of it. */
schema('goodsMaterials', [
  `CREATE TABLE goods_materials (
    id TEXT PRIMARY KEY,
    product_id TEXT NOT NULL,
    -- 1 pictures, 2 a video, 3 a copy.
    type INTEGER NOT NULL CHECK (type IN (1, 2, 3)),
    feedback_content TEXT NOT NULL,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    -- The work in which it was made.
    take_id TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL,
    number_citations INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX materials_of_goods ON goods_materials (product_id, type);
  CREATE INDEX materials_of_work ON goods_materials (take_id);
  CREATE TABLE material_recommendations (
    copy_id TEXT NOT NULL REFERENCES goods_materials (id) ON DELETE CASCADE,
    material_id TEXT NOT NULL REFERENCES goods_materials (id) ON DELETE CASCADE,
    PRIMARY KEY (copy_id, material_id)
  ) STRICT, WITHOUT ROWID;
  CREATE TABLE material_picks (
    take_id TEXT NOT NULL REFERENCES takes (id) ON DELETE CASCADE,
    -- 3 recommended, 4 for download.
    type INTEGER NOT NULL CHECK (type IN (3, 4)),
    material_id TEXT NOT NULL REFERENCES goods_materials (id) ON DELETE CASCADE,
    place INTEGER NOT NULL,
    collected INTEGER NOT NULL,
    downloaded INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (take_id, type, material_id)
  ) STRICT, WITHOUT ROWID`,
])

/** The caller's work on a task, the latest where there was an earlier one. */
function workOn(caller: Caller, taskId: unknown) {
  // The latest is the one with the highest id, so this relies on ids that rise with time.
  const [take] = taken
    .of(caller)
    .all(`SELECT * FROM mine WHERE task_id = ? AND status <> ${withdrawn} ORDER BY id DESC LIMIT 1`, text(taskId))
  return take ?? refuse('您还没有领取该任务。')
}

/** Once it is handed in, nobody chooses any more. */
function openWork(caller: Caller, taskId: unknown) {
  const take = workOn(caller, taskId)
  return isIn(atWork, take.status) ? take : refuse('该任务已提交反馈，不能再更换素材。')
}

/**
 * Turns what was sent into one of the known lists or refuses, so the code after it can tell the
 * two apart by comparing with `selections`.
 */
const selectionOf = (sent: unknown): Selection =>
  Object.values(selections).find((type) => type === whole(sent)) ?? refuse('请重新打开页面后再试。')

/**
 * Shared by the queries below. Each must also join `madeBy`, for the name and photo, and add a
 * `download_status` of its own to make a whole `GoodsMaterial`.
 */
const shown = `goods_materials.id, feedback_content, goods_materials.user_id, staff.name, coalesce(photo, '') AS avatar,
  goods_materials.create_time, number_citations`
const madeBy = 'JOIN users ON users.id = goods_materials.user_id JOIN staff ON staff.id = staff_id'

endpoint('GET /materialModule/pageQueryMaterials', { for: 'user' }, (caller, sent) => {
  const take = workOn(caller, sent.task_id)
  const goods = storedTerms(take.task_id)?.product_id ?? ''
  const [copy, wanted] = [text(sent.citation_copy_id), containing(sent.search_content)]
  // The values follow the order of the placeholders, with the take first because its subquery
  // stands in the SELECT. The copy is bound twice: once to see whether to filter by it at all,
  // once to match. A search looks at the author's name, and at the content only for copies, since
  // for pictures and videos that holds the attachment.
  return page<GoodsMaterial>(
    sent,
    `SELECT ${shown}, EXISTS (SELECT 1 FROM material_picks WHERE take_id = ? AND type = ${selections.download}
         AND material_id = goods_materials.id AND downloaded = 1) AS download_status
     FROM goods_materials ${madeBy}
     WHERE goods_materials.product_id = ? AND type = ?
       AND (? = '' OR EXISTS (SELECT 1 FROM material_recommendations WHERE copy_id = ? AND material_id = goods_materials.id))
       AND (staff.name LIKE ? ESCAPE '\\' OR (type = ${types.copies} AND feedback_content LIKE ? ESCAPE '\\'))
     ORDER BY goods_materials.id DESC`,
    take.id,
    goods,
    whole(sent.type),
    copy,
    copy,
    wanted,
    wanted,
  )
})

type Picked = GoodsMaterial & { type: number }

/**
 * `which` becomes a column name in the SQL, so it must stay one of these two literals and never
 * come from a request. The order is that in which the ids were sent when they were collected.
 */
function picked(takeId: string, type: Selection, which: 'collected' | 'downloaded') {
  const all = db.all<Picked>(
    `SELECT ${shown}, goods_materials.type, downloaded AS download_status
     FROM material_picks JOIN goods_materials ON goods_materials.id = material_id ${madeBy}
     WHERE material_picks.take_id = ? AND material_picks.type = ? AND ${which} = 1 ORDER BY place`,
    takeId,
    type,
  )
  // `type` is read only to sort the materials into the two groups, and is taken off again before
  // they are sent.
  const of = (kind: number) =>
    all.filter((one) => one.type === kind).map(({ type: _, ...material }): GoodsMaterial => material)
  return { video: of(types.videos), picture: of(types.pictures) }
}

endpoint('GET /materialModule/listCollectionMaterials', { for: 'user' }, (caller, sent) =>
  picked(workOn(caller, sent.task_id).id, selectionOf(sent.type), 'collected'),
)

/**
 * Gives a list of one copy, or an empty one if it has been deleted.
 */
const copyById = (id: string) =>
  db.all<GoodsMaterial>(
    `SELECT ${shown}, 0 AS download_status FROM goods_materials ${madeBy} WHERE goods_materials.id = ? AND type = ${types.copies}`,
    id,
  )

endpoint('GET /materialModule/listDownloadMaterials', { for: 'user' }, (caller, sent) => {
  const chosen = picked(workOn(caller, sent.task_id).id, selectionOf(sent.type), 'downloaded')
  return text(sent.citation_copy_id) ? { ...chosen, copy_content: copyById(text(sent.citation_copy_id)) } : chosen
})

/** Only pictures and videos of the task's own goods. */
function idsFor({ task_id }: Take, sent: unknown, refusalCode?: number) {
  // Blanks and repeats go before the limit is checked: 'a,,b,a' counts as two. Nothing sent gives
  // an empty list, which passes every check here; collecting then clears the choice, while
  // downloading refuses it.
  const ids = [...new Set(text(sent).split(',').filter(Boolean))]
  if (ids.length > mostMaterials) refuse(`最多只能选择${mostMaterials}个素材!`, refusalCode)
  const goods = storedTerms(task_id)?.product_id ?? ''
  const fits = (id: string) =>
    db.one(`SELECT 1 FROM goods_materials WHERE id = ? AND product_id = ? AND type <> ${types.copies}`, id, goods)
  return ids.every(fits) ? ids : refuse('有素材已被删除，请刷新后重新选择。', refusalCode)
}

/** Ids alone can be longer than a short text. */
const long = { material_id: 500 }

const collected = (takeId: string, type: Selection) =>
  db.one<{ count: number }>(
    'SELECT count(*) AS count FROM material_picks WHERE take_id = ? AND type = ? AND collected = 1',
    takeId,
    type,
  )!.count

endpoint('POST /materialModule/collectionMaterials', { for: 'user', long }, (caller, sent) => {
  const [take, type] = [openWork(caller, sent.task_id), selectionOf(sent.type)]
  const ids = idsFor(take, sent.material_id, 400)
  // What is downloaded can't be put back. A recommendation lasts until another one takes its place.
  const staying = type === selections.download ? 'downloaded = 0' : 'true'
  // The ids sent replace the whole list: everything that may go is unmarked first, then the ids
  // are marked again. Rows are kept rather than deleted, because they still carry `downloaded`.
  db.run(`UPDATE material_picks SET collected = 0 WHERE take_id = ? AND type = ? AND ${staying}`, take.id, type)
  // A material chosen before keeps its `downloaded` flag and only moves to its new place; a new
  // one starts as not downloaded.
  ids.forEach((id, place) =>
    db.run(
      `INSERT INTO material_picks VALUES (?, ?, ?, ?, 1, 0)
       ON CONFLICT (take_id, type, material_id) DO UPDATE SET collected = 1, place = excluded.place`,
      take.id,
      type,
      id,
      place,
    ),
  )
  // The limit on the ids alone isn't enough, as downloaded materials stay in the list for
  // download. With three of those and five new ids, eight are counted here.
  if (collected(take.id, type) > mostMaterials) refuse(`最多只能选择${mostMaterials}个素材!`, 400)
  return null
})

endpoint('POST /materialModule/cancleCollectionMaterials', { for: 'user', long }, (caller, sent) => {
  const [take, type] = [openWork(caller, sent.task_id), selectionOf(sent.type)]
  const isKept = type === selections.download ? 'AND downloaded = 0' : ''
  // A downloaded material in the list for download matches no row, which leads to the refusal
  // below. One that is no longer collected still matches, so cancelling twice does no harm.
  const done = db.run(
    `UPDATE material_picks SET collected = 0 WHERE take_id = ? AND type = ? AND material_id = ? ${isKept}`,
    take.id,
    type,
    text(sent.material_id),
  )
  return done ? null : refuse('您已下载过该素材!')
})

function markDownloaded(takeId: string, type: Selection, id: string) {
  // Only a change from 0 to 1 counts, so sending the same download again doesn't raise the
  // citations a second time.
  const changed = db.run(
    'UPDATE material_picks SET downloaded = 1 WHERE take_id = ? AND type = ? AND material_id = ? AND collected = 1 AND downloaded = 0',
    takeId,
    type,
    id,
  )
  if (changed) db.run('UPDATE goods_materials SET number_citations = number_citations + 1 WHERE id = ?', id)
}

endpoint('POST /materialModule/downloadMaterials', { for: 'user', long }, (caller, sent) => {
  const [take, type] = [openWork(caller, sent.task_id), selectionOf(sent.type)]
  const ids = idsFor(take, sent.material_id)
  const isCollected = (id: string) =>
    db.one(
      'SELECT 1 FROM material_picks WHERE take_id = ? AND type = ? AND material_id = ? AND collected = 1',
      take.id,
      type,
      id,
    )
  // `every` is true for an empty list, so that case needs its own test.
  if (!ids.length || !ids.every(isCollected)) refuse('所选素材已变化，请刷新后重新选择。')
  // Recommended materials are replaced as a set, whereas downloads add up. If A and B were marked
  // and B and C are sent, A loses its mark and a citation, B stays as it is, and C gains both.
  if (type === selections.recommended) {
    const dropped = db
      .all<{ id: string }>(
        'SELECT material_id AS id FROM material_picks WHERE take_id = ? AND type = ? AND downloaded = 1',
        take.id,
        type,
      )
      .filter(({ id }) => !ids.includes(id))
    for (const { id } of dropped) {
      db.run(
        'UPDATE material_picks SET downloaded = 0 WHERE take_id = ? AND type = ? AND material_id = ?',
        take.id,
        type,
        id,
      )
      db.run('UPDATE goods_materials SET number_citations = max(number_citations - 1, 0) WHERE id = ?', id)
    }
  }
  ids.forEach((id) => markDownloaded(take.id, type, id))
  return null
})

endpoint('GET /user/tasks/choose/copying', { for: 'user' }, (caller, sent) => {
  // `feedbackId` only leads to the task. The work that gets the copy is the caller's latest on
  // that task, and it must still be open.
  const take = openWork(caller, myTake(caller, sent.feedbackId).task_id)
  const copy = text(sent.copying_id)
  const goods = storedTerms(take.task_id)?.product_id ?? ''
  if (
    !db.one(`SELECT 1 FROM goods_materials WHERE id = ? AND product_id = ? AND type = ${types.copies}`, copy, goods)
  ) {
    refuse('这篇文案已被删除，请重新选择。')
  }
  if (taskById(take.task_id).task_classification !== promotionKinds.clips) refuse('该任务不需要选择文案。')
  // The answer can get lost, and the same choice is then sent again.
  const chosen = db.run(
    "UPDATE promotion_works SET copying_id = ? WHERE take_id = ? AND copying_id IN ('', ?)",
    copy,
    take.id,
    copy,
  )
  // No row matches once a different copy has been chosen, and the first choice stands.
  return chosen ? null : refuse('文案只能选择一次。')
})

/** What was made in a work that the platform has approved is there for everybody. */
export function keepWork(take: Take, work: PromotionWork, product_id: string) {
  // Every call makes a new row with a new id, so `keepWork` must run only once for a work, or its
  // materials appear twice.
  const add = (type: number, feedback_content: string) => {
    const id = newId()
    db.insert('goods_materials', {
      id,
      product_id,
      type,
      feedback_content,
      user_id: take.user_id,
      take_id: take.id,
      create_time: now(),
    })
    return id
  }
  const { task_classification: kind } = taskById(take.task_id)
  // The attachment becomes one picture material as it stands, while each video in the
  // comma-separated text becomes a material of its own: 'a,b' makes two.
  if (kind === promotionKinds.source) {
    if (work.attachment) add(types.pictures, work.attachment)
    for (const video of work.material_video_attachment.split(',').filter(Boolean)) add(types.videos, video)
  }
  if (kind !== promotionKinds.copy) return
  // `add` runs while the arguments are gathered, so the new copy is in the table before the
  // recommendations refer to it by foreign key.
  db.run(
    `INSERT INTO material_recommendations SELECT ?, material_id FROM material_picks
     WHERE take_id = ? AND type = ${selections.recommended} AND downloaded = 1`,
    add(types.copies, work.task_feedback),
    take.id,
  )
}
