/*
 * Lists, opens, adds, renames and deletes a merchant's groups, and gives the other modules of the
 * library their way to look one up. The endpoints reach groups through `owned`, bound to the
 * caller. What is free or already promised to tasks is worked out from the combinations and tasks
 * each time it is asked for, so a deletion is judged by comparing that figure before and after.
 */
import { materialLimits, type MaterialProduct } from '../../../contract/materials'
import { roles } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { owned } from '../../core/owned'
import { allOf, list, needed, text, whole } from '../../core/read'
import { isMember } from '../merchants/merchants'
import { groupLimit } from '../people/memberships'
import { freeCombinations, missing, usage, usageCounts } from './combinations'

/** The groups of a merchant's library, one for each thing that their tasks promote. */

interface Group {
  id: string
  merchant_id: string
  name: string
  create_time: string
}

const groups = owned<Group>('material_products', 'merchant_id')

export const myGroup = (caller: Caller, id: unknown) =>
  groups.of(caller).get(id, '没有找到这个素材类别，可能已被删除。')

/** The name of the merchant's own group; nothing for somebody else's. */
export const productName = (merchantId: string, id: string) =>
  db.one<{ name: string }>('SELECT name FROM material_products WHERE id = ? AND merchant_id = ?', id, merchantId)?.name

/** Ids as the pages send them. */
export const idsOf = (sent: { list?: unknown }) => list(sent.list).map((id) => text(id))

/** What tasks still have to hand out can't be taken away from under them. */
export function keepPromises(productId: string, remove: () => void) {
  // The figure is compared with the one before, not with zero, so a group that is already short
  // can still lose what no task counts on. With 5 combinations unused and 5 seats open nothing is
  // missing; removing one makes it 1, and that is refused. Removing one already used on that
  // platform changes nothing and passes.
  const before = missing(productId)
  remove()
  if (missing(productId) > before) refuse('进行中的工作还需要这些作品组合，请等招满或停止招人后再删除。')
}

/**
 * Each count belongs to the row of `mine` in the outer query. `usage(0)` names no platform, so a
 * combination handed out on any of them is no longer counted in conutData3.
 */
const counts = `
  (SELECT count(*) FROM materials WHERE product_id = mine.id AND type = 0) AS conutData0,
  (SELECT count(*) FROM materials WHERE product_id = mine.id AND type = 1) AS conutData1,
  (SELECT count(*) FROM materials WHERE product_id = mine.id AND type = 2) AS conutData2,
  (SELECT count(*) FROM combinations WHERE product_id = mine.id AND ${usage(0)} = 0) AS conutData3`

endpoint('GET /materialModule/pageMaterialProducts', { for: roles.merchant }, (caller, sent) => {
  const found = groups
    .of(caller)
    .page<Omit<MaterialProduct, 'no_use_combination'>>(
      allOf(sent),
      `SELECT id, name, create_time, ${counts} FROM mine ORDER BY id DESC`,
    )
  // Unlike conutData3 this goes by one platform and leaves out what tasks still have seats for: 10
  // combinations unused there and 4 open seats give 6. It never falls below 0.
  const free = (product: string) => freeCombinations(product, whole(sent.platform))
  return { ...found, records: found.records.map((product) => ({ ...product, no_use_combination: free(product.id) })) }
})

endpoint('GET /materialModule/findMaterialProductsById', { for: roles.merchant }, (caller, sent) => {
  const { id, name } = myGroup(caller, sent.id)
  return { id, name, combination_count_list: usageCounts(id, whole(sent.platform)) }
})

/**
 * Shared by adding and renaming, so both keep the same limit; only the message for an absent name
 * differs.
 */
function nameOf(sent: unknown, missing: string) {
  const name = needed(sent, missing)
  return name.length > materialLimits.name ? refuse(`名称最多${materialLimits.name}个字。`) : name
}

endpoint('POST /materialModule/saveMaterialProducts', { for: roles.merchant }, (caller, sent) => {
  const name = nameOf(sent.name, '请输入新素材库名称')
  const member = isMember(caller.id)
  const most = groupLimit(member)
  // Counted before the new group is added, hence `>=`: with a limit of 3, the third group is still
  // made and the fourth refused.
  if (groups.of(caller).all().length >= most) refuse(`${member ? '' : '非'}VIP商家最多新建${most}个素材!`)
  return groups.of(caller).add({ name, create_time: now() }).id
})

endpoint('POST /materialModule/updateMaterialProducts', { for: roles.merchant }, (caller, sent) => {
  groups.of(caller).change(sent.id, { name: nameOf(sent.name, '请输入新商品名称') })
  return null
})

endpoint('POST /materialModule/delBatchMaterialProducts', { for: roles.merchant }, (caller, sent) => {
  // One id at a time, so each removal is measured against what the ones before it have left.
  // Looking the group up first makes sure the promises checked are those of a group of the caller.
  for (const id of idsOf(sent)) {
    const group = myGroup(caller, id)
    // The combinations go with their group, while the tasks that name it stay and still count on
    // them. That is how deleting a whole group can raise the number missing.
    keepPromises(group.id, () => groups.of(caller).remove(group.id))
  }
  return null
})
