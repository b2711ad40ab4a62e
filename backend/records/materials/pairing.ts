/*
 * Makes combinations either from two saved materials or from content written on the spot, and
 * lists, opens, changes and deletes them. Both ways copy text and addresses into the combination,
 * so it lives on without its materials, and each half carries a note of who added it. Whether a
 * combination is used isn't stored with it but worked out by `usage` from the takes. Deleting goes
 * through `keepPromises`, so that tasks don't lose what they still have to hand out.
 */
import {
  materialKinds,
  materialLimits,
  viewKinds,
  type Combination,
  type CombinationDetail,
  type Material,
} from '../../../contract/materials'
import { roles } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { owned } from '../../core/owned'
import { containing, fields, list, text, whole } from '../../core/read'
import { merchantRow } from '../merchants/merchants'
import { dictText } from '../system/dictionaries'
import { usage, type StoredCombination } from './combinations'
import { idsOf, keepPromises, myGroup } from './groups'
import { copyOf, longContent, myMaterial, newestFirst, titleOf, viewOf } from './materials'

/** Merchants pair their materials, or write a whole combination at once. */

const combinations = owned<StoredCombination>('combinations', 'merchant_id')
const mine = (caller: Caller, id: unknown) => combinations.of(caller).get(id, '没有找到这个组合，可能已被删除。')

/** Whom the pages name as the source of one half. */
type Source = Pick<Material, 'resume_name' | 'resume_avatar' | 'create_time'>
/**
 * Picks the three fields by name, because a whole material can be passed in and the rest of it
 * must not end up in the JSON.
 */
const sourceOf = ({ resume_name, resume_avatar, create_time }: Source) =>
  JSON.stringify({ resume_name, resume_avatar, create_time })
/**
 * Combinations carried over from the earlier table have {} as their source. The blanks fill in for
 * them, and since the stored values are spread last, they win wherever there are any.
 */
const readSource = (source: string): Source => ({
  resume_name: '',
  resume_avatar: '',
  create_time: '',
  ...(JSON.parse(source) as Partial<Source>),
})

/**
 * `usage` refers to its row as `combinations`, so each query with these columns has to read a
 * table of that name or use it as an alias.
 */
const columns = (platform: number) =>
  `id, product_id AS material_product_id, combination_name, copywriting_content, type, view_id, view_content,
   ${usage(platform)} AS usage_status, update_time`

endpoint('GET /materialModule/pageCombination', { for: roles.merchant }, (caller, sent) => {
  const wanted = containing(sent.combination_name)
  const platform = whole(sent.platform)
  // The alias gives the caller's rows the name that `usage` expects. A state left empty is bound
  // as it is and matches the '' in the list, so all combinations pass. A state sent as '0' is a
  // text that isn't empty, so it becomes the number 0, which it must be: SQLite wouldn't find the
  // text '0' equal to the number `usage` gives.
  return combinations.of(caller).page<Combination>(
    sent,
    `SELECT ${columns(platform)} FROM mine AS combinations
     WHERE product_id = ? AND (combination_name LIKE ? ESCAPE '\\' OR copywriting_content LIKE ? ESCAPE '\\')
       AND ? IN ('', ${usage(platform)})
     ORDER BY id ${newestFirst(sent.sort)}`,
    text(sent.material_product_id),
    wanted,
    wanted,
    text(sent.usage_status) && whole(sent.usage_status),
  )
})

/**
 * Only takes that have been handed in are listed, the oldest first. Since a combination goes to
 * one take on each platform, no platform appears twice. The joins drop a use whose take, user or
 * staff row is missing.
 */
function usersOf(id: string) {
  return db
    .all<CombinationDetail['userList'][number]>(
      `SELECT realname AS user_nickname, coalesce(photo, '') AS user_profile_picture, platform, feedback_time AS usage_time
       FROM taken_combinations JOIN takes ON takes.id = take_id JOIN users ON users.id = takes.user_id JOIN staff ON staff.id = staff_id
       WHERE combination_id = ? AND feedback_time IS NOT NULL ORDER BY feedback_time`,
      id,
    )
    .map((use) => ({ ...use, platform: dictText('dict_ttddb_platform', use.platform) }))
}

endpoint('GET /materialModule/findCombinationById', { for: roles.merchant }, (caller, sent) => {
  // `mine` has to come first, as the query after it goes by id alone and doesn't ask whose
  // combination it is. That second read adds the state over all platforms, which the stored row
  // doesn't have.
  const { id, copy_source, view_source } = mine(caller, sent.id)
  const combination = db.one<Combination>(`SELECT ${columns(0)} FROM combinations WHERE id = ?`, id)!
  const [copy, view] = [readSource(copy_source), readSource(view_source)]
  return {
    ...combination,
    copyResumeName: copy.resume_name,
    copyresumeAvatar: copy.resume_avatar,
    copyTime: copy.create_time,
    viewResumeName: view.resume_name,
    viewresumeAvatar: view.resume_avatar,
    viewTime: view.create_time,
    userList: usersOf(id),
  }
})

/** The half beside the copy, which has to stand in the same group. */
function viewColumns(caller: Caller, id: unknown, groupId: string) {
  // Materials know three kinds and combinations two, so the type is translated, not copied. The
  // four columns belong together: whoever changes the view has to change its type, content and
  // source with it.
  const view = myMaterial(caller, id)
  if (view.type === materialKinds.copy || view.product_id !== groupId) refuse('请选择视频或图片')
  const type = view.type === materialKinds.video ? viewKinds.video : viewKinds.pictures
  return { type, view_id: view.id, view_content: view.material_content, view_source: sourceOf(view) }
}

endpoint('POST /materialModule/saveCombination', { for: roles.merchant }, (caller, sent) => {
  const copy = myMaterial(caller, sent.copyid)
  if (copy.type !== materialKinds.copy) refuse('请先选择一个文案再进行组合')
  // The text decides the group and gives the combination its name, which stays empty if the text
  // has none. `viewColumns` then insists that the other half is from that same group.
  combinations.of(caller).add({
    product_id: copy.product_id,
    combination_name: copy.copy_name,
    copywriting_content: copy.material_content,
    copy_source: sourceOf(copy),
    ...viewColumns(caller, sent.view_id, copy.product_id),
    create_time: now(),
    update_time: now(),
  })
  return null
})

const long = { copywriting_content: longContent }

endpoint('POST /materialModule/updateCombination', { for: roles.merchant, long }, (caller, sent) => {
  const { id, product_id } = mine(caller, sent.id)
  // Only what was sent changes. A new view brings its type and source along, while a rewritten
  // text keeps the source noted before. Talents who already hold this combination keep the content
  // they were given, since their take has its own copy.
  combinations.of(caller).change(id, {
    ...(sent.combination_name !== undefined && {
      combination_name: titleOf(sent.combination_name, '请输入新组合名称'),
    }),
    ...(sent.copywriting_content !== undefined && { copywriting_content: copyOf(sent.copywriting_content) }),
    ...(sent.view_id !== undefined && viewColumns(caller, sent.view_id, product_id)),
    update_time: now(),
  })
  return null
})

endpoint('POST /materialModule/delBatchCombination', { for: roles.merchant }, (caller, sent) => {
  // The group is read before the row goes, because the promises are measured for the group. Each
  // removal is weighed by itself: with 3 unused combinations and 2 open seats on a platform, the
  // first can go and the second is refused.
  for (const id of idsOf(sent)) {
    const { product_id } = mine(caller, id)
    keepPromises(product_id, () => combinations.of(caller).remove(id))
  }
  return null
})

const longList = { combination_list: longContent, copywriting_content: longContent, view_content: longContent }

endpoint('POST /task/announce/saveCombination', { for: roles.merchant, long: longList }, (caller, sent) => {
  const group = myGroup(caller, sent.material_product_id)
  const written = list(sent.combination_list).map(fields)
  if (!written.length) refuse('组合内容不能为空')
  if (written.length > materialLimits.combinations) refuse('最多只能创建七个组合!')
  const merchant = merchantRow(caller.id)
  // Text and files come from the same merchant at the same moment, so one note serves as the
  // source of both halves, and for the whole batch.
  const source = sourceOf({
    resume_name: merchant?.shown_name ?? '',
    resume_avatar: merchant?.shown_avatar_url ?? '',
    create_time: now(),
  })
  for (const { copywriting_content, type, view_content } of written) {
    // Whatever isn't the number for a video is taken as pictures, so the type stored is one of the
    // two the table allows. `viewOf` then checks the files against this kind.
    const kind = whole(type) === viewKinds.video ? viewKinds.video : viewKinds.pictures
    // No materials are made along the way: view_id and combination_name are left to their empty
    // defaults, and the name can be given later through updateCombination.
    combinations.of(caller).add({
      product_id: group.id,
      copywriting_content: copyOf(copywriting_content),
      type: kind,
      view_content: viewOf(view_content, kind === viewKinds.video),
      copy_source: source,
      view_source: source,
      create_time: now(),
      update_time: now(),
    })
  }
  return null
})
