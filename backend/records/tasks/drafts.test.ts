/*
 * Runs the draft requests, and then others of the wizard and the workbench, against a started
 * backend. The first tests follow a draft from its first save to its deletion or publication, with
 * repeated and outdated requests in between. All tests share one backend and its data, so they
 * compare with what they have read before or look for their own ids instead of counting on empty
 * tables.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { draftGone } from '../../../contract/tasks/drafts'
import { reviewRequests } from '../../../contract/tasks/reviews'
import { sentInBefore, type TaskForm } from '../../../contract/tasks/tasks'
import { holdings } from '../../core/ledger'
import { newIntention, people, startBackend } from '../../testing'
import { form, playedWork } from '../../testing/playedWork'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { merchant, agent, talent } = people
const step = {
  content: '第一行\n第二行',
  src: '',
  inputStatus: true,
  feedbackType: 0,
  examineSelect: 0,
  examineStatus: 0,
} as const
/**
 * The wage ends in a bare point, as somebody leaves it in the middle of typing. A draft has to
 * give it back unchanged, so it is compared as a string below.
 */
const begun: TaskForm = { task_type: 6, task_title: '写到一半', minimum_wage: '12.', task_requirements_content: [step] }

const drafts = async () =>
  (await backend.call(merchant, 'GET /task/drafts/page', { pageNo: 1, pageSize: 20 })).result.records

test('a draft keeps everything as it was left, until it is sent or deleted', async () => {
  const { result: draft } = await backend.call(merchant, 'POST /task/drafts/save', begun)
  // With the id of the first save this changes the same row, which is why the id turns up only
  // once in the list below.
  await backend.call(merchant, 'POST /task/drafts/save', { ...begun, overview: '再写一点', id: draft.id })
  const [first, ...others] = await drafts()
  expect(first).toMatchObject({ id: draft.id, task_title: '写到一半', task_function_version: 1 })
  expect(others.map(({ id }) => id)).not.toContain(draft.id)

  const found = (await backend.call(merchant, 'POST /task/drafts/getInfo', { id: draft.id })).result
  // `saveDraft` takes the id out before it stores the form, so `others` equals what was typed and
  // nothing more.
  expect(JSON.parse(found.others)).toEqual({ ...begun, overview: '再写一点' })
  // The steps come back as JSON in a string, on top of the copy inside `others`.
  expect(JSON.parse(found.task_requirements_content)).toEqual([step])
  // This request gives the form itself with its fields at the top level, not packed into `others`.
  const last = (await backend.call(merchant, 'GET /task/drafts/lasttimeInfo', { task_type: 6 })).result
  expect(last).toMatchObject({ id: draft.id, minimum_wage: '12.' })

  expect((await backend.call(merchant, 'POST /task/drafts/delInfo', { id: draft.id })).success).toBe(true)
  expect((await backend.call(merchant, 'POST /task/drafts/getInfo', { id: draft.id })).success).toBe(false)
  // Having no draft of this type is an answer of null, not a refusal as for the deleted id above.
  expect((await backend.call(merchant, 'GET /task/drafts/lasttimeInfo', { task_type: 6 })).result).toBeNull()
})

test('a draft whose answer got lost is saved again as the same one', async () => {
  const save = async (form: object) =>
    (await backend.call(merchant, 'POST /task/drafts/save', { ...begun, ...form })).result.id
  const id = await save({ begun: 1 })
  // No id is sent, as the phone never got one; the equal `begun` leads to the first draft.
  expect(await save({ begun: 1, overview: '又写了一点' })).toBe(id)
  expect(await save({ begun: 2 })).not.toBe(id)
  // Without `begun` there is nothing to recognise a draft by, so two equal saves make two drafts.
  expect(await save({})).not.toBe(await save({}))
})

test('a draft that is open on two phones goes out once, and so does a cancelled task', async () => {
  const { publish, submitted, ask } = playedWork(() => backend)
  const frozen = () => holdings('funds', merchant.id).frozen
  const { result: draft } = await backend.call(merchant, 'POST /task/drafts/save', form({}))
  // Each call has a new intention key, so a refusal below comes from the draft or the version and
  // not from a repeated key.
  const save = (changes: TaskForm & { draftsID?: string }) =>
    backend.call(merchant, 'POST /task/info/save', { ...form({}), ...changes, intention_key: newIntention() })
  // An empty title is refused and must leave the draft in place, or the next line couldn't send
  // it.
  expect(await save({ draftsID: draft.id, task_title: '' })).toMatchObject({ success: false })
  expect(await save({ draftsID: draft.id })).toMatchObject({ success: true })
  const had = frozen()
  expect(await save({ draftsID: draft.id })).toMatchObject({ success: false, message: draftGone })
  // The refused repeat must not freeze the merchant's money a second time.
  expect(frozen()).toBe(had)
  // The same form without a draft's id is a new task and goes out.
  expect(await save({})).toMatchObject({ success: true })

  // Somebody has worked on it, so it stays as it was, and another one goes out.
  const id = await publish({ is_multiple_settlement: 1 })
  // The talent has handed in work before the merchant asks to stop, so the task has a take when it
  // is cancelled.
  await ask(id, await submitted(talent, id), reviewRequests.stopWork)
  expect(await backend.call(merchant, 'POST /task/cancel', { id })).toMatchObject({ success: true })
  const { version } = (await backend.call(merchant, 'POST /task/info/query', { id })).result
  const again = (read?: number) =>
    backend.call(merchant, 'POST /task/info/update', { ...form({}), id, version: read, intention_key: newIntention() })
  expect(await again(version)).toMatchObject({ success: true })
  // The first update has used up this version, so the same number is now outdated. Leaving it out,
  // as below, skips the comparison.
  expect(await again(version)).toMatchObject({ success: false, message: sentInBefore })
  expect(await again()).toMatchObject({ success: true })
})

test('what the wizard and the workbench offer', async () => {
  const page = { pageNo: 1, pageSize: 999 }
  const materials = await backend.call(merchant, 'GET /materialModule/pageMaterialProducts', { ...page, platform: 3 })
  // Six combinations, of which the sample task has promised three.
  expect(materials.result.records).toMatchObject([{ name: '秋茶礼盒', no_use_combination: 3 }])
  const goods = { ...page, search: '茶', source_type: 1 } as const
  expect(
    (await backend.call(merchant, 'GET /wxdistribution/distributionGoodsList', goods)).result.total,
  ).toBeGreaterThan(0)
  const kinds = await backend.call(merchant, 'GET /dict/dictDictionary/findDict', { tableName: 'dict_jfrw_task_type' })
  // Only these four values are required, so other types can be added to the dictionary without
  // breaking the test.
  expect(kinds.result.map(({ value }) => value)).toEqual(expect.arrayContaining([5, 11, 12, 13]))
  expect((await backend.call(merchant, 'POST /task/task/level/data')).result.records).toHaveLength(4)

  const own = { code: 'KFXX', key: 'user_id', value: agent.id }
  const record = async () => (await backend.call(agent, 'GET /application/queryByKey', own)).result
  const { id, working_state } = (await record())!
  // The agent has to start at 0, else the change to 1 below would prove nothing.
  expect(working_state).toBe(0)
  await backend.call(agent, 'POST /customer/service/working/state/edit', { id, working_state: 1 })
  expect(await record()).toMatchObject({ working_state: 1, name: agent.realname })
  const revenue = await backend.call(agent, 'GET /customer/service/anticipatedRevenue', { customer_service_id: id })
  expect(Number(revenue.result.incomes)).toBeGreaterThan(0)
  // The average is null here and not 0, which would read as a bad rating.
  expect((await backend.call(agent, 'GET /customer/service/favorableRate')).result.scoreAvg).toBeNull()
  // Both the state '0' and the empty one have to be accepted by the two lists.
  for (const state of ['0', ''] as const) {
    const wish = { ...page, state, search: '' }
    expect((await backend.call(agent, 'POST /customer/service/task/list', wish)).result.total).toBeGreaterThan(1)
    expect((await backend.call(agent, 'POST /customer/service/enter/list', wish)).success).toBe(true)
  }
})
