/*
 * Keeps the texts, picture sets and videos of a merchant's groups, and holds the checks on content
 * that pairing uses as well. All three kinds share one column: a text stands there as written,
 * files as their addresses joined by commas. Saving goes from the group to the kind, then to the
 * room left, and last to the content, whose check depends on the kind. A text can be changed
 * later; pictures and videos can only be deleted and added anew.
 */
import { materialKinds as kinds, materialLimits as limits, type Material } from '../../../contract/materials'
import { roles } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse, refuseUnknown } from '../../core/endpoint'
import { owned } from '../../core/owned'
import { containing, needed, text, whole } from '../../core/read'
import { addressesOf } from '../files/addresses'
import { merchantRow } from '../merchants/merchants'
import { isMember } from '../merchants/merchants'
import { idsOf, myGroup } from './groups'

/** The texts, picture sets and videos of a group. */

interface StoredMaterial extends Omit<Material, 'material_product_id'> {
  merchant_id: string
  product_id: string
}

const materials = owned<StoredMaterial>('materials', 'merchant_id')
export const myMaterial = (caller: Caller, id: unknown) =>
  materials.of(caller).get(id, '没有找到这个素材，可能已被删除。')

/**
 * Takes the owner out of what is sent and gives product_id the name the pages use.
 */
const read = ({ merchant_id: _owner, product_id, ...material }: StoredMaterial): Material => ({
  ...material,
  material_product_id: product_id,
})

/** 1 turns a list around. */
export const newestFirst = (sort: unknown) => (whole(sort) === 1 ? 'ASC' : 'DESC')

endpoint('GET /materialModule/pageMaterial', { for: roles.merchant }, (caller, sent) => {
  const wanted = containing(sent.name)
  // The name is searched for every kind, the content only for texts, since for the others it holds
  // addresses that a search word could match by chance. The doubled backslash reaches SQL as a
  // single one, which is what ESCAPE asks for.
  const found = materials.of(caller).page(
    sent,
    `SELECT * FROM mine WHERE product_id = ? AND type = ?
       AND (copy_name LIKE ? ESCAPE '\\' OR (type = ${kinds.copy} AND material_content LIKE ? ESCAPE '\\'))
     ORDER BY id ${newestFirst(sent.sort)}`,
    text(sent.material_product_id),
    whole(sent.type),
    wanted,
    wanted,
  )
  return { ...found, records: found.records.map(read) }
})

endpoint('GET /materialModule/findMaterialById', { for: roles.merchant }, (caller, sent) =>
  read(myMaterial(caller, sent.id)),
)

export function copyOf(sent: unknown) {
  // Trimmed before it is measured, so blanks at either end don't count towards the limit and
  // aren't stored.
  const copy = needed(sent, '请先输入要新增的文本').trim()
  return copy.length > limits.copy ? refuse(`文案最多${limits.copy}个字。`) : copy
}

/** Pictures or a video, as the uploader has left them on the file host. */
export function viewOf(sent: unknown, isVideo: boolean) {
  const files = addressesOf(sent, limits.pictures)
  if (!files.length) refuse(isVideo ? '请先上传视频。' : '请先上传图片。')
  // A video is exactly one file, and its ending may be in capitals: a.MP4 passes, while a.mov or
  // two mp4 files are refused.
  if (isVideo && (files.length > 1 || !/\.mp4$/i.test(files[0]!))) refuse('视频格式必须为mp4。')
  // Two pictures become a.jpg,b.jpg in the one column.
  return files.join()
}

/**
 * Counts within one group, not over the whole library, and picture sets share the limit with
 * videos. A set takes one place however many pictures it has. The limit itself is the last place
 * that can be filled: with 5 allowed, a count of 4 lets one more in and a count of 5 doesn't.
 */
function needRoom(caller: Caller, groupId: string) {
  const { count } = db.one<{ count: number }>(
    'SELECT count(*) AS count FROM materials WHERE product_id = ? AND type > 0',
    groupId,
  )!
  const member = isMember(caller.id)
  if (count < (member ? limits.views.member : limits.views.ordinary)) return
  refuse(
    member
      ? `VIP商家视频和图片总数量最多${limits.views.member}个!`
      : `普通用户只能增加${limits.views.ordinary}条视频，加入VIP会员可以添加更多视频。`,
  )
}

/** How many characters the addresses of a whole set may need. */
export const longContent = 5000

endpoint(
  'POST /materialModule/saveMaterial',
  { for: roles.merchant, long: { material_content: longContent } },
  (caller, sent) => {
    const group = myGroup(caller, sent.material_product_id)
    // 0 is one of the types the table takes, so only `??` will do here: `||` would refuse it as
    // unknown. -1 is none of them.
    const type = Object.values(kinds).find((kind) => kind === whole(sent.type, -1)) ?? refuseUnknown()
    if (type !== kinds.copy) needRoom(caller, group.id)
    const material_content =
      type === kinds.copy ? copyOf(sent.material_content) : viewOf(sent.material_content, type === kinds.video)
    const merchant = merchantRow(caller.id)
    const moments = { create_time: now(), update_time: now() }
    // The merchant's name and picture are copied as they are now, so a later change of the profile
    // doesn't reach materials already saved. An absent shown name gives way to the plain one, but
    // an empty one stays, as `??` passes over null and undefined only.
    const source = {
      resume_name: merchant?.shown_name ?? merchant?.name ?? '',
      resume_avatar: merchant?.shown_avatar_url ?? '',
    }
    materials.of(caller).add({ product_id: group.id, type, material_content, ...source, ...moments })
    return null
  },
)

/** A title has to be there, whatever it is made of. */
export const titleOf = (sent: unknown, missing: string) =>
  text(sent) ? (text(sent).length > limits.name ? refuse(`名称最多${limits.name}个字。`) : text(sent)) : refuse(missing)

endpoint(
  'POST /materialModule/updateMaterial',
  { for: roles.merchant, long: { material_content: longContent } },
  (caller, sent) => {
    const { id, type } = myMaterial(caller, sent.id)
    if (type !== kinds.copy) refuse('图片和视频不能修改，可以删除后重新添加。')
    // A field that wasn't sent is left out of the change and keeps its value, while one sent empty
    // goes through its check. Combinations made from this text hold a copy of their own and stay
    // as they are.
    materials.of(caller).change(id, {
      ...(sent.copy_name !== undefined && { copy_name: titleOf(sent.copy_name, '请输入新文案名称') }),
      ...(sent.material_content !== undefined && { material_content: copyOf(sent.material_content) }),
      update_time: now(),
    })
    return null
  },
)

endpoint('POST /materialModule/delBatchMaterial', { for: roles.merchant }, (caller, sent) => {
  // No promise to a task needs checking here: combinations carry copies of the content, and their
  // view_id is no foreign key.
  for (const id of idsOf(sent)) materials.of(caller).remove(id)
  return null
})
