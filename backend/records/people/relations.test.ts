/*
 * Checks follows, blocks, pins and invitations through the endpoints, as the pages call them. One
 * backend serves the whole file and keeps what earlier tests have written, so the order of tests
 * and of steps within them matters. The people and their first relations come with the test data.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import {
  regardLists,
  relationChanges as changes,
  type RelationChange,
  type RegardList,
} from '../../../contract/people/relations'
import { people, startBackend } from '../../testing'

const { agent, merchant, nameless, partner, talent } = people

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  backend = await startBackend()
})
afterAll(() => backend.stop())

const search = { page: 1, pageSize: 99_999, name: '' }

test('talents follow, pin and block merchants, and find them by letter', async () => {
  const change = async (type: RelationChange) =>
    (await backend.call(partner, 'GET /user/tasks/updateUserAttentionStatus', { merchantId: merchant.id, type }))
      .success
  const follows = async (name = '') =>
    (await backend.call(partner, 'POST /mine/user/attention', { ...search, name, attentionType: 1 })).result
  const blacklist = async () => (await backend.call(partner, 'POST /mine/user/blacklist', search)).result

  // Pinning is possible only from following, so this also shows that the partner follows the
  // merchant from the start.
  expect(await change(changes.pin)).toBe(true)
  expect(await follows('小店')).toMatchObject({
    totalAttentionMerchant: 1,
    iPage: { records: [{ merchant_id: merchant.id, is_top: 1, isAttention: 0, is_released_in_seven: 1 }] },
  })
  // A percent sign is searched for as a character; as a wildcard it would find the merchant.
  expect((await follows('%')).iPage.records).toEqual([])
  // Blocking replaces the follow in the same row, and a blocked merchant can't be pinned.
  expect([await change(changes.block), await change(changes.pin)]).toEqual([true, false])
  expect((await follows()).totalAttentionMerchant).toBe(0)
  expect(await blacklist()).toMatchObject({ total: 1, Z: [{ merchant_id: merchant.id }] })
  expect(await change(changes.cancel)).toBe(true)
  // Cancelling deletes the row, so the merchant doesn't return to the follows either.
  expect(await blacklist()).toEqual({ total: 0 })
})

test('a merchant sees who follows back, and pins only whom they follow', async () => {
  const list = async (attnType: RegardList, userName = '') =>
    (
      await backend.call(merchant, 'GET /merchant/tasks/findMerchantAttentionList', {
        pageNo: 1,
        pageSize: 10,
        sortType: 1,
        attnType,
        userName,
      })
    ).result.records
  const change = async (userId: string, type: RelationChange) =>
    (await backend.call(merchant, 'GET /merchant/tasks/changeManagementRegardStatus', { userId, type })).success
  const fans = await list(regardLists.fans)
  // Whom their fans have pinned doesn't order a merchant's list.
  await backend.call(talent, 'GET /user/tasks/updateUserAttentionStatus', {
    merchantId: merchant.id,
    type: changes.pin,
  })
  expect((await list(regardLists.fans)).map(({ user_id }) => user_id)).toEqual(fans.map(({ user_id }) => user_id))
  const [fan] = await list(regardLists.fans, '何静')
  expect(fan).toMatchObject({ isAttention: 0 })
  // The merchant can't pin a fan they don't follow yet, but may follow them, because the fan has
  // come to them first.
  expect([await change(fan!.user_id, changes.pin), await change(fan!.user_id, changes.follow)]).toEqual([false, true])
  expect((await list(regardLists.fans, '何静'))[0]).toMatchObject({ isAttention: 1 })
  await change(fan!.user_id, changes.pin)
  // The latest pin comes first among the follows, ahead of those without one.
  expect((await list(regardLists.follows))[0]).toMatchObject({ user_id: fan!.user_id, is_top: 1, isAttention: 1 })
  await change(fan!.user_id, changes.block)
  // The fan still follows the merchant, but the block ends the mutual relation, hence 0.
  expect(await list(regardLists.blacklist)).toMatchObject([{ user_id: fan!.user_id, isAttention: 0 }])
  // Who has never come to the merchant isn't theirs to read about.
  const synopsis = () =>
    backend.call(merchant, 'GET /resume/findUserSynopsisById', { user_id: nameless.id, evaluator: '' })
  // The nameless user neither follows this merchant nor has taken work there, so both calls are
  // refused.
  expect([await change(nameless.id, changes.follow), (await synopsis()).success]).toEqual([false, false])
})

test('whoever accepts an invitation becomes a friend, once', async () => {
  const { invitation_code: invitationCode } = (await backend.call(agent, 'GET /user/getStaff')).result
  const bind = () => backend.call(merchant, 'GET /user/bindInvitationCode', { invitationCode })
  expect((await bind()).result).toMatchObject({ director_id: agent.staffId })
  // A second invitation is refused even with the same code, so the director stays as first bound.
  expect((await bind()).success).toBe(false)
  expect((await backend.call(agent, 'POST /mine/user/friend', search)).result).toMatchObject({
    total: 1,
    Z: [{ id: merchant.id }],
  })
  expect((await backend.call(talent, 'POST /mine/user/friend', { ...search, name: '何' })).result.total).toBe(1)
})
