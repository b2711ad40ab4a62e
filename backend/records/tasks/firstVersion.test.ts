/*
 * Drives first-version tasks through a running backend, from the merchant's form through the
 * agent's check to the talent's work and its payment. One backend serves all tests, so what a test
 * leaves in the database is there for the next; money is therefore compared as a difference, and
 * tests that move the clock reset it at their end. `form` supplies a valid distribution task, of
 * which each case changes only what it is about. Where waiting or a special account would be
 * needed, rows are written directly.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { FirstTaskForm } from '../../../contract/tasks/firstVersion'
import type { MerchantTake } from '../../../contract/tasks/reviews'
import { answerLimits } from '../../../contract/tasks/steps'
import { after, today } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { firstTasks } from '../../seeds/firstVersion'
import { taskIds } from '../../seeds/tasks'
import { playedWork } from '../../testing/playedWork'
import {
  advanceClock,
  closeAccount,
  msOf,
  newIntention,
  people,
  resetClock,
  setClock,
  startBackend,
} from '../../testing'
import { dayInWords } from '../messages/notifications'
import { changeNumber, createUser, phoneOfNobody } from '../people/users'

let backend: Awaited<ReturnType<typeof startBackend>>
// `void` makes the hook resolve to nothing, as vitest would take a returned function for a
// cleanup.
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { merchant, agent, newcomer, talent } = people
/**
 * Reads the clock at each call, so dates move along once a test has advanced it. A value that must
 * stay put has to be kept in a constant.
 */
const day = (ahead: number) => after(`${ahead}d`, today()).slice(0, 10)

const form = (changes: FirstTaskForm = {}): FirstTaskForm => ({
  task_type: 13,
  task_title: '团购分销',
  task_difficulty: '1',
  overview: '推荐团购券',
  // Formats take more room than words.
  task_requirements: `<p>发布一条${'<span style="color: rgb(51, 51, 51)">推荐</span>'.repeat(600)}</p>`,
  feedback_requirements: '<p>作品链接</p>',
  distribution_platform_id: '1',
  store_name: '茶铺',
  distribution_goods: '双人券',
  product_link: 'www.example.com/1',
  salary_type: 0,
  minimum_wage: '20',
  employed_num: 2,
  start_date: day(0),
  end_date: day(30),
  work_start_date: day(0),
  work_end_date: day(40),
  publication_type: 11,
  ...changes,
})
const add = (changes?: FirstTaskForm) =>
  backend.call(merchant, 'POST /task/info/add', { ...form(changes), intention_key: newIntention() })
const read = async (id: string) => (await backend.call(merchant, 'POST /task/find/info', { id })).result

// Each row pairs a message with the change that causes it. The image has a ">" inside its `alt`
// and an address without a scheme, so neither a simple search for the tag's end nor one for
// "https:" would find the foreign host. The last row breaks two rules: material "x" isn't the
// merchant's, and `materialOf` refuses that before the missing attachment is looked at.
test.each<[string, FirstTaskForm]>([
  ['任务标题不能全部为空格！', { task_title: '   ' }],
  ['任务要求不能为空！', { task_requirements: '<p><br></p>' }],
  [
    '有图片或文件不是在这里上传的，请删除后重新上传。',
    { feedback_requirements: '<p>如图</p><img alt=">" src=//stranger.example/1.png>' },
  ],
  ['分销平台不能为空！', { distribution_platform_id: '99' }],
  ['最高薪资不能小于最低薪资！', { salary_type: 1, minimum_wage: '10', maximum_salary: '8' }],
  ['任务有效开始时间不能小于报名开始时间！', { start_date: day(2) }],
  ['附件不能为空！', { task_type: 11, material_library_id: 'x' }],
])('"%s" keeps a task from being sent', async (told, changes) => {
  const { success, message } = await add(changes)
  expect(success).toBe(false)
  // Somebody else's material is refused before all else.
  expect(changes.task_type === 11 ? '请选择需要推荐分享的商品！' : told).toBe(message)
})

test.each([
  [6, 1],
  [2, 0],
])('for work of type %i the platform has written %i templates', async (value, count) => {
  const searchFields = [{ fieldName: 'task_type', compareSymbols: '=' as const, value }]
  const { result } = await backend.call(merchant, 'POST /application/pageList', { code: 'PTRWMBB', searchFields })
  // Comparing with a filled array checks the number and the type at once: [6] for the first row,
  // [] for the second.
  expect(result.records.map(({ task_type }) => task_type)).toEqual(Array(count).fill(value))
})

test('a task is written, rejected, corrected and worked on by the paths of its version', async () => {
  const before = holdings('funds', merchant.id)
  // No limit of days, and today is a day as well, whatever the time.
  const moments = [`${today()} 00:00:00`, `${day(29)} 08:30:00`].map((release_time) => ({ release_time }))
  const plan = (releases: object[]) => add({ publication_type: 12, publication_json: JSON.stringify(releases) })
  // The moment of day 29 occurs twice here; without the repetition the same plan passes.
  expect(await plan([...moments, moments[1]!])).toMatchObject({ success: false, message: /重复/ })
  const scheduled = await plan(moments)
  expect(scheduled).toMatchObject({ success: true })
  // `before` was read ahead of this task, so the 40_00 expected below also shows that a cancelled
  // task keeps no money frozen.
  await backend.call(merchant, 'POST /task/cancel', { id: scheduled.result })

  const { result: id } = await add()
  // A wage of 20 for 2 people freezes 40 yuan, counted in cents.
  expect(holdings('funds', merchant.id).frozen - before.frozen).toBe(40_00)
  expect(await read(id)).toMatchObject({ ...form(), employed_num: 2, minimum_wage: '20.00', task_function_version: 0 })
  // Status 10 rejects and 20 lets the task through. `version` counts the submissions: 1 here, 2
  // after the edit.
  await backend.call(agent, 'POST /customer/service/task/check', {
    id,
    version: 1,
    task_status: '10',
    review_remarks: '请写清楚',
  })
  const wish = {
    code: 'RWB',
    pageNo: 1,
    pageSize: 999,
    searchFields: [{ fieldName: 'id', compareSymbols: '=' as const, value: id }],
  }
  const [row] = (await backend.call(merchant, 'POST /application/pageList', wish)).result.records
  expect(row).toMatchObject({
    id,
    task_requirements: form().task_requirements,
    store_name: '茶铺',
    review_remarks: '请写清楚',
  })
  // The same search as the merchant's, yet a rejected task stays hidden from talents.
  expect((await backend.call(talent, 'POST /application/pageList', wish)).result.records).toEqual([])

  const again = { ...form({ task_title: '团购分销二' }), id, intention_key: newIntention() }
  expect(await backend.call(merchant, 'POST /task/info/edit', again)).toMatchObject({ success: true })
  await backend.call(agent, 'POST /customer/service/task/check', { id, version: 2, task_status: '20' })

  // Members come first.
  const apply = () =>
    backend.call(talent, 'GET /user/tasks/updateUserApplicationStatus', { taskId: id, isDefaultResume: 1 })
  // Takes the membership away directly, so that the wait of 30 minutes applies; the clock then
  // moves just past it.
  db.run('UPDATE staff SET is_it_a_member = 0, end_time = NULL WHERE id = ?', talent.staffId)
  expect(await apply()).toMatchObject({ success: false, message: '非VIP用户30分钟后可领取该任务' })
  advanceClock(msOf('31m'))
  const { result: feedbackId } = await apply()
  // Takes the talent on by default; `sent` overrides the status, with 40 to return the work and 50
  // to pay for it.
  const change = (sent: object) =>
    backend.call(merchant, 'GET /merchant/tasks/changeTaskUserStatus', {
      taskId: id,
      feedbackId: feedbackId!,
      status: 10,
      ...sent,
    })
  expect(await change({})).toMatchObject({ success: true })

  const handIn = (content: string, account?: string) =>
    backend.call(talent, 'POST /user/tasks/updateUserSubmitInfo/new', {
      feedbackId: feedbackId!,
      content,
      task_feedback: content,
      attachment: '',
      material_video_attachment: '',
      third_party_platform_account: account,
    })
  // One call lacks real content, the next the account, and only both together pass.
  expect((await handIn(' ', 'lin')).success).toBe(false)
  expect((await handIn('www.example.com/2')).message).toMatch(/号不能为空！$/)
  expect(await handIn('www.example.com/2', 'lin')).toMatchObject({ success: true })

  const list = async (tabType: number) =>
    (
      await backend.call(merchant, 'GET /merchant/tasks/findTaskUserByStatus', {
        taskId: id,
        tabType,
        eType: 0,
        pageNo: 1,
        pageSize: 10,
      })
    ).result.records as MerchantTake[]
  for (const tab of [1, 5]) {
    expect(await list(tab)).toMatchObject([
      { taskFeedback: 'www.example.com/2', third_party_platform_account: 'lin', attachment: '' },
    ])
  }
  expect((await change({ status: 40, work_end_date: day(3) })).message).toBe('请输入退回原因')
  expect(await change({ status: 40, work_end_date: day(3), reason: '换一个链接' })).toMatchObject({ success: true })
  // Exactly as long as the limit allows, so the limit itself is still valid.
  expect(await handIn('好'.repeat(answerLimits.content), 'lin')).toMatchObject({ success: true })
  // The server works out the parts, whatever the page has sent.
  const pay = { status: 50, income: '25', moneyFreeze: '0', moneyAvailable: '25', intention_key: newIntention() }
  // Of the 25, 20 were frozen as the wage and 5 are extra, so 0 and 25 are refused although their
  // sum is right. The second call reuses the `intention_key`, so a refused payment must not use it
  // up.
  expect((await change(pay)).success).toBe(false)
  expect(await change({ ...pay, moneyFreeze: '20', moneyAvailable: '5' })).toMatchObject({ success: true })
  expect((await list(4))[0]).toMatchObject({ completionIncome: '25.00', status: 50 })
  resetClock()
})

test('whoever is late with a third task takes on none for seven days, by no other account either', async () => {
  // Reassigned below to a new account with the same phone; `apply` reads it at each call and so
  // follows.
  let who = newcomer
  const publish = async (changes: FirstTaskForm = { work_end_date: day(30) }) => {
    const { result: id } = await add(changes)
    await backend.call(agent, 'POST /customer/service/task/check', { id, version: 1, task_status: '20' })
    // Carries the clock past the 30 minutes that those without membership wait, so whoever applies
    // next isn't held up by them.
    advanceClock(msOf('31m'))
    return id
  }
  const apply = (taskId: string) =>
    backend.call(who, 'GET /user/tasks/updateUserApplicationStatus', { taskId, isDefaultResume: 1 })
  const takeOn = (taskId: string, feedbackId: string) =>
    backend.call(merchant, 'GET /merchant/tasks/changeTaskUserStatus', { taskId, feedbackId, status: 10 })
  // Takes the work on and moves its dates, so that it is overdue once the next day begins. The
  // clock has to be advanced afterwards for it to count.
  const miss = async (taskId: string) => {
    const { result } = await apply(taskId)
    await takeOn(taskId, result!)
    db.run('UPDATE takes SET feedback_deadline = ?, due_time = ? WHERE id = ?', today(), day(1), result!)
  }
  await playedWork(() => backend).saveResume(who)

  // Whom a merchant takes on in the last minute has missed nothing.
  const soonOver = { end_date: day(1), work_end_date: day(1) }
  const late = [await publish(soonOver), await publish(soonOver), await publish(soonOver)]
  const waiting = []
  for (const id of late) waiting.push([id, (await apply(id)).result!] as const)
  setClock(`${day(1)} 23:58:00`)
  for (const [id, take] of waiting) expect((await takeOn(id, take)).success).toBe(true)
  // It is now 00:03 on the day after the last one, and three works lie unfinished. Were they
  // counted, the applications inside `miss` would already be refused.
  advanceClock(msOf('5m'))

  const [first, second, third, next] = [await publish(), await publish(), await publish(), await publish()]
  await miss(first)
  await miss(second)
  advanceClock(msOf('1d'))
  await miss(third)
  advanceClock(msOf('1d'))
  // Kept as a constant so that the new account further down must be told the same day as the old
  // one.
  const refusal = { success: false, message: `您多次没有按时提交任务，${dayInWords(day(7))}起才能再次领取。` }
  expect(await apply(next)).toMatchObject(refusal)
  expect(await backend.openCards(who)).toContain('暂时不能领取任务')

  closeAccount(who)
  // Frees the number, which two others then use in turn: one moves to it with `changeNumber`, the
  // other registers with it. Only the one who registers inherits the missed tasks.
  db.update('users', who.id, { phone: phoneOfNobody(who.id) })
  // Whoever moves to the number has missed nothing.
  const successor = { ...who, id: createUser({ phone: '13900000071' }) }
  changeNumber(successor.id, who.phone)
  expect(await backend.openCards(successor)).not.toContain('暂时不能领取任务')
  // Has to give the number back before an account can be created with it.
  changeNumber(successor.id, '13900000071')
  who = { ...who, id: createUser({ phone: who.phone }) }
  await playedWork(() => backend).saveResume(who)
  expect(await apply(next)).toMatchObject(refusal)
  advanceClock(msOf('7d'))
  expect(await apply(next)).toMatchObject({ success: true })
  expect(await backend.openCards(who)).not.toContain('暂时不能领取任务')
  resetClock()
})

test('the first way to hand in leads past no step of other work', async () => {
  const take = db.one<{ id: string }>(
    'SELECT id FROM takes WHERE task_id = ? AND user_id = ?',
    taskIds.unboxing,
    talent.id,
  )!
  // Content and attachment are both filled, so the refusal can only come from the kind of work.
  const sent = { feedbackId: take.id, content: '好了', attachment: '/files/a.png', material_video_attachment: '' }
  expect(await backend.call(talent, 'POST /user/tasks/updateUserSubmitInfo/new', sent)).toMatchObject({
    success: false,
    message: '请在工作详情中按步骤提交。',
  })
})

test('a promotion hands out files, and leaves the combinations of its material to announcements', async () => {
  const material = async () =>
    (await backend.call(merchant, 'GET /materialModule/pageMaterialProducts', { pageNo: 1, pageSize: 1, platform: '' }))
      .result.records[0]!
  const before = await material()
  const files = 'upFiles/1.png,upFiles/2.pdf'
  const give = (material_attachment_url: string) =>
    add({ task_type: 11, material_library_id: before.id, material_attachment_url })
  // One foreign address among three files is enough to refuse the whole list.
  expect((await give(`${files},https://stranger.example/3.png`)).message).toContain('重新上传')
  const { result: id } = await give(files)
  expect(await read(id)).toMatchObject({ material_attachment_url: files, employed_num: 2 })
  // Compares the whole record with the one read before, so a combination used up by the promotion
  // would show.
  expect(await material()).toEqual(before)
})

test('drafts and collected tasks', async () => {
  const begun = { task_type: 6, task_title: '写到一半', task_requirements: '<p>一</p>' }
  const { id } = (await backend.call(merchant, 'POST /task/add/drafts', begun)).result
  // `toEqual` allows no extra fields: a draft comes back as it was sent, unfinished and unsettled,
  // with nothing but its id added.
  expect((await backend.call(merchant, 'POST /task/drafts/info', { id })).result).toEqual({ ...begun, id })
  expect((await backend.call(merchant, 'GET /task/drafts/deadline/info', { task_type: 6 })).result).toMatchObject({
    id,
  })
  expect((await backend.call(merchant, 'GET /task/drafts/lasttimeInfo', { task_type: 6 })).result?.id).not.toBe(id)

  const taskId = firstTasks.tasting
  // `status` is the state before the switch: 0 collects the task and gives 1, then 1 drops it and
  // gives 0.
  for (const status of [0, 1]) {
    await backend.call(talent, 'GET /user/tasks/updateUserCollectTaskStatus', { taskId, status })
    expect((await backend.call(talent, 'GET /user/tasks/getTaskInfo', { taskId })).result.isCollect).toBe(1 - status)
  }
})
