/*
 * Drives staff records through their approval over the API, as four people with different roles.
 * One record, made by `talent` before the tests, is passed, voided and at last deleted by
 * successive tests, so their order matters. The helpers reduce each answer to a success flag or a
 * single value, which lets a test list several steps in one array; the awaits inside it run from
 * left to right.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { applyStatus } from '../../../contract/forms/descriptions'
import { roles } from '../../../contract/people/roles'
import { advanceClock, msOf, people, startBackend } from '../../testing'
import { grantRole, revokeRole } from '../people/users'

const { talent, merchant, agent, senior } = people
let backend: Awaited<ReturnType<typeof startBackend>>
let id: string
beforeAll(async () => {
  backend = await startBackend()
  const fields = { staff_name: '林晓', staff_number: 'A1', department: '2', post: '201' }
  id = (await backend.call(talent, 'POST /application/add', { code: 'YGXX', fields })).result.id
})
afterAll(() => backend.stop())

type Person = typeof talent
const audit = async (who: Person, status: keyof typeof applyStatus) =>
  (await backend.call(who, 'GET /application/audit', { id, code: 'YGXX', dictApplyStatusId: applyStatus[status] }))
    .success
const edit = async (who: Person, fields: object) =>
  (await backend.call(who, 'POST /application/edit', { code: 'YGXX', fields: { id, ...fields } })).success
/**
 * Gives undefined to whoever may not see the record, otherwise 0 while it is under way, 1 once it
 * has passed and 99 when voided.
 */
const read = async (who: Person) =>
  (await backend.call(who, 'GET /application/queryById', { code: 'YGXX', id })).result?.is_end
const log = async (who: Person) =>
  (await backend.call(who, 'GET /application/buActApplyAuditLog/findListByDataId', { dataId: id })).result.map(
    (entry) => entry.auditTypeStr,
  )

test('a record goes through its approval, and only those whose turn it is move it', async () => {
  expect([await read(talent), await read(agent), await read(merchant)]).toEqual([0, undefined, undefined])
  // A draft can't be sent back, taken back or voided, not even by its applicant.
  for (const status of ['back', 'revoke', 'void'] as const) expect(await audit(talent, status)).toBe(false)
  // The same "pass" means handing in when the applicant sends it, and approving when an approver
  // does. On a draft only the first is possible.
  expect([await audit(agent, 'pass'), await audit(talent, 'pass')]).toEqual([false, true])

  // It waits: the applicant only takes it back, and the approver sees and corrects it.
  expect([await audit(talent, 'pass'), await edit(talent, { staff_name: '他人' }), await read(merchant)]).toEqual([
    false,
    false,
    undefined,
  ])
  expect([await read(agent), await edit(agent, { address: '郑州' }), await audit(merchant, 'pass')]).toEqual([
    0,
    true,
    false,
  ])
  // Sending it back makes the record editable for the applicant again, who then hands it in a
  // second time.
  expect([
    await audit(agent, 'back'),
    await edit(talent, { staff_name: '林小晓' }),
    await audit(talent, 'pass'),
  ]).toEqual([true, true, true])
  expect(await backend.cards(talent)).toContainEqual(
    expect.objectContaining({ title: '您提交的资料被退回', button_name: '去修改' }),
  )
  // Two approvals are needed: after the first the record is still at 0, after the second at 1. The
  // agent may give both here.
  expect([await audit(agent, 'pass'), await read(talent), await audit(agent, 'pass'), await read(talent)]).toEqual([
    true,
    0,
    true,
    1,
  ])
  expect([await edit(talent, { staff_name: '他人' }), await audit(talent, 'revoke')]).toEqual([false, false])
  // The newest entry comes first. Read from the end: handed in, sent back, handed in, passed,
  // passed. The edits in between leave no entry.
  expect(await log(talent)).toEqual(['通过', '通过', '提交申请', '退回', '提交申请'])
  expect(await log(merchant)).toEqual([])
})

test('whoever holds the role approves a record, and nobody their own', async () => {
  const fields = { staff_name: '许宁', staff_number: 'A2' }
  const { id: own } = (await backend.call(agent, 'POST /application/add', { code: 'YGXX', fields })).result
  const pass = async (who: Person) =>
    (await backend.call(who, 'GET /application/audit', { id: own, code: 'YGXX', dictApplyStatusId: applyStatus.pass }))
      .success
  // Counts only cards for this very record that are not completed yet.
  const asked = async (who: Person) =>
    (await backend.cards(who)).filter((card) => card.button_path.endsWith(`?id=${own}`) && !card.complete_status).length
  // Where nobody else could decide it stays a draft.
  revokeRole(senior.id, roles.operations)
  // With the role taken from `senior`, the agent would be the only one to decide, so handing in
  // fails and no card appears.
  expect([await pass(agent), await asked(agent)]).toEqual([false, 0])
  grantRole(senior.id, roles.operations)
  // The agent's first pass hands the record in; the second would approve their own and is refused.
  // Only `senior` is asked.
  expect([await pass(agent), await pass(agent), await asked(agent), await asked(senior)]).toEqual([true, false, 0, 1])

  // Somebody who joins takes over from somebody who leaves.
  revokeRole(senior.id, roles.operations)
  grantRole(merchant.id, roles.operations)
  // The record was handed in before the roles changed hands, so the right to approve is judged by
  // who holds the role at the moment of the decision.
  expect([await pass(senior), await pass(merchant)]).toEqual([false, true])
  // Puts the roles back as they were, because the next test needs `senior` as an approver.
  revokeRole(merchant.id, roles.operations)
  grantRole(senior.id, roles.operations)
})

test('a button decides about its own step alone, and writes nothing back over what others have corrected', async () => {
  const fields = { staff_name: '周宁', staff_number: 'A3' }
  const { id: record } = (await backend.call(merchant, 'POST /application/add', { code: 'YGXX', fields })).result
  const about = { id: record, code: 'YGXX' }
  const pass = async (who: Person, button = '') => {
    const decision = { ...about, dictApplyStatusId: applyStatus.pass, spObjectNodeButtonConfigId: button }
    return (await backend.call(who, 'GET /application/audit', decision)).success
  }
  // Takes the last button offered to this person for the step at which the record stands now.
  const buttonOf = async (who: Person) =>
    (await backend.call(who, 'GET /application/getTableInfo', about)).result.listButtons?.at(-1)?.id
  expect(await pass(merchant, 'btn-pass')).toBe(true)
  // Both have opened it, and one is quicker.
  const button = await buttonOf(agent)
  const write = async (who: Person, address: string, more: object) => {
    const sent = { code: 'YGXX', fields: { id: record, address }, ...more }
    return (await backend.call(who, 'POST /application/edit', sent)).success
  }
  const read = async () => (await backend.call(agent, 'GET /application/queryById', about)).result!
  const { version } = await read()
  // Both send the version they have read. The first write makes it outdated, so the agent's empty
  // address can't wipe out the correction.
  expect([await write(senior, '郑州', { version }), await write(agent, '', { version })]).toEqual([true, false])
  // Both hold the button of the first step. If the agent's late press counted for whatever step is
  // current, it would approve the second one unseen.
  expect([await pass(senior, button), await pass(agent, button)]).toEqual([true, false])
  // A former page names no version, and the button that it was pressed with.
  expect(await write(agent, '', { spObjectNodeButtonConfigId: button })).toBe(false)
  // The version has gone up by exactly one: one write succeeded, and the approval in between did
  // not raise it.
  expect(await read()).toMatchObject({ address: '郑州', version: Number(version) + 1 })
  // A button fetched anew belongs to the second step and is accepted.
  expect(await pass(agent, await buttonOf(agent))).toBe(true)
})

test('what has passed is voided within its month alone', async () => {
  // 32 days are longer than any calendar month. The clock is set back afterwards, so that the same
  // record can be voided in time.
  advanceClock(msOf('32d'))
  expect(await audit(talent, 'void')).toBe(false)
  advanceClock(-msOf('32d'))
  // Voiding is up to the applicant, and the merchant, who has no part in the record, is refused.
  expect([await audit(merchant, 'void'), await audit(talent, 'void'), await read(talent)]).toEqual([false, true, 99])
})

test('a post has to belong to its department, and a record passes on to no address but its own', async () => {
  expect(await edit(talent, { department: '1', post: '201' })).toBe(false)
  // Even an address on the backend's own host is refused, as it isn't registered for this form.
  const outside = { apiUrl: `${backend.url}/api/sys/common/getUUID`, code: 'YGXX' }
  const { success, message } = await backend.call(talent, 'POST /application/externalApi', outside)
  expect([success, message]).toEqual([false, '这张表没有登记这个外部地址。'])
})

test('with a record that is deleted go the people to call, and only those', async () => {
  const contact = { contact_name: '林母', contact_phone: '13900001111' }
  const contacts = async () =>
    (await backend.call(talent, 'GET /application/list', { code: 'YGLXR' })).result.map((row) => row.staff_form_id)
  // One contact belongs to the record and one to "77"; the second has to survive the deletion.
  for (const staff_form_id of [id, '77'])
    await backend.call(talent, 'POST /application/add', { code: 'YGLXR', fields: { ...contact, staff_form_id } })
  expect((await backend.call(talent, 'DELETE /application/delete', { code: 'YGXX', id })).success).toBe(true)
  expect(await contacts()).toEqual(['77'])
})

test('staff are asked for their form until they have handed it in, not only begun', async () => {
  const isAsked = async () => {
    await backend.operate('POST clock', { advance: '1m' })
    return (await backend.openCards(senior, '紧急联系人')).length > 0
  }
  expect(await isAsked()).toBe(true)
  const fields = { staff_name: '高原', staff_number: 'A9', department: '2', post: '201' }
  const { id: own } = (await backend.call(senior, 'POST /application/add', { code: 'YGXX', fields })).result
  // The draft exists by now, but the card stays until the form is handed in.
  expect(await isAsked()).toBe(true)
  const handIn = { id: own, code: 'YGXX', dictApplyStatusId: applyStatus.pass }
  expect((await backend.call(senior, 'GET /application/audit', handIn)).success).toBe(true)
  expect(await isAsked()).toBe(false)
})
