/*
 * Each case loads a page, changes the same record through a backend call or a direct database
 * write, and then lets the page act on what it read earlier. The page must have shown its data
 * before the change, or it would load the new state and nothing would be out of date. Afterwards
 * the message, the refreshed display and, where it matters, the stored record are checked. A
 * refusal is an expected outcome here, so the collected page errors must stay empty.
 */
import { expect, it } from 'vitest'
import { agentStates } from '../contract/people/agents'
import { draftGone } from '../contract/tasks/drafts'
import { takeStates } from '../contract/tasks/takes'
import { db } from '../backend/core/database'
import { taskIds } from '../backend/seeds/tasks'
import { newIntention } from '../backend/testing'
import { form } from '../backend/testing/playedWork'
import { people, see, tap, top, useApp } from './app'

/** Somebody else is quicker while a page is open: it says so, and shows how things stand. */

const app = useApp()
const { agent, senior, merchant, talent, partner } = people
const page = { pageNo: 1, pageSize: 20 }

it('staff neither take back what a colleague has decided, nor lose what they have typed', async () => {
  const { page: desk, errors, close } = await app.phoneOf(agent)
  const { result } = await app.backend.call(agent, 'POST /customer/service/list', { ...page, search: '罗佳' })
  const { id } = result.records[0]!
  await desk.goto(`/pages_mine/customerServiceManagement/authorityManagementEdit?id=${id}`)
  // Once this is visible the desk holds the record as it was before the colleague's edit below.
  await see(desk, '离职')
  // Reads through the backend as another member of staff, so it tells what is stored, whatever the
  // desk shows.
  const read = async () => (await app.backend.call(senior, 'POST /customer/service/info', { id })).result
  const known = await read()
  // The edit sends the whole record back with the state alone replaced, so the other values stay
  // as they were read.
  await app.backend.call(senior, 'POST /customer/service/edit', { ...known, state: agentStates.left })
  const money = top(desk).getByRole('textbox').first()
  await money.fill('3')
  await tap(desk, '确认')
  await desk.getByRole('alertdialog').getByRole('button', { name: '确认' }).tap()
  await desk.getByText('其他人员已修改这位客服的资料').waitFor()
  // After the refusal the page takes over the colleague's state but keeps the amount typed into
  // the field. Polling allows for the time the refresh takes.
  await expect.poll(() => top(desk).getByRole('button', { name: '离职', pressed: true }).count()).toBe(1)
  expect(await money.inputValue()).toBe('3')
  // The stored state is still the colleague's, so the refused save has not written over it.
  expect(await read()).toMatchObject({ state: agentStates.left })
  // What a colleague has saved is read before it is written over.
  await tap(desk, '在职')
  await tap(desk, '确认')
  const question = desk.getByRole('alertdialog')
  await question.getByText('资料已更新为：离职').waitFor()
  await question.getByRole('button', { name: '取消' }).tap()

  const entries = await app.backend.call(agent, 'POST /customer/service/enter/list', {
    ...page,
    state: '0',
    search: '',
  })
  const entry = entries.result.records[0]!
  await desk.goto(`/pages_mine/entryAudit/entryAudit?id=${entry.id}`)
  await top(desk).getByRole('button', { name: '不通过' }).waitFor()
  // The row changes after the buttons are on screen, so the approval that follows rests on an
  // outdated record.
  db.update('merchants', entry.id, { state: 2 })
  await tap(desk, '通过')
  await desk.getByRole('alertdialog').getByRole('button', { name: '确定' }).tap()
  await desk.getByText('已由其他人员处理').waitFor()
  // The decision buttons have to go as well, or the page would go on offering what is already
  // decided.
  await top(desk).getByRole('button', { name: '不通过' }).waitFor({ state: 'detached' })
  expect(errors).toEqual([])
  await close()
})

it('what was done on another phone is not offered again', async () => {
  const shop = await app.phoneOf(merchant)
  const { result: task } = await app.backend.call(merchant, 'POST /task/info/query', { id: taskIds.visit })
  const { end_date, work_end_date, employed_num } = task
  await shop.page.goto(
    `/pages_task/missionCenterHome/taskRenew?tasksId=${task.id}&end_date=${end_date}&work_end_date=${work_end_date}`,
  )
  await top(shop.page).getByPlaceholder('请输入增加录用人数').fill('1')
  // The price is on screen before the other renewal is made, so the page has worked from the old
  // number of people.
  await see(shop.page, '￥60.00')
  // Stands for the other phone: it adds one person under an intention key of its own, so it is a
  // renewal separate from the one on the page.
  await app.backend.call(merchant, 'POST /task/renewal/task', {
    task_id: task.id,
    increased_number: '1',
    registration_end_date: end_date,
    work_end_date,
    intention_key: newIntention(),
  })
  await tap(shop.page, '续费')
  // The first tap renews nothing but reports the new number. If employed_num was 5 when read, the
  // page must say 6: the other renewal counts, its own is still to come. The second tap then goes
  // through.
  await shop.page.getByText(`现在录用${employed_num + 1}人`).waitFor()
  await tap(shop.page, '续费')
  await shop.page.getByText('续费成功').waitFor()

  const phone = await app.phoneOf(talent)
  // The seeds must hold a settled take for this user. Its two ids serve both the page address and
  // the evaluation sent from elsewhere.
  const take = db.one<{ id: string; task_id: string }>(
    'SELECT id, task_id FROM takes WHERE user_id = ? AND status = ?',
    talent.id,
    takeStates.settled,
  )!
  const about = { feedbackId: take.id, taskId: take.task_id }
  await phone.page.goto(`/pages_dodadev/myTasks/evaluate?${new URLSearchParams(about).toString()}`)
  await top(phone.page).getByRole('textbox').fill('沟通顺畅')
  // The evaluation is stored while the text is still unsent on the page, so the page's own attempt
  // comes second.
  await app.backend.call(talent, 'POST /user/tasks/saveEvaluateInfo', { ...about, evaluateList: [] })
  await tap(phone.page, '提交')
  await see(phone.page, '您已评价过这项工作。')
  expect(await top(phone.page).getByRole('button', { name: '提交' }).isDisabled()).toBe(true)

  const circle = await app.phoneOf(partner)
  const customer = db.one<{ id: string }>(
    "SELECT id FROM customers WHERE standing = 'assigned' AND partner_id = ?",
    partner.id,
  )!
  await circle.page.goto(`/pages_circle/circleFriendClaimDetails?id=${customer.id}`)
  await tap(circle.page, '认领')
  // The first tap has already opened the question. The customer changes hands between that and the
  // confirmation, the last moment at which the claim can be overtaken.
  db.update('customers', customer.id, { standing: 'kept', partner_id: senior.id })
  await circle.page.getByRole('button', { name: '确认认领' }).tap()
  await circle.page.getByText('该客户已被其他合伙人认领。').waitFor()
  // The page is left some time after the message appears, so the address is polled.
  await expect.poll(() => circle.page.url()).not.toContain('ClaimDetails')
  for (const { errors, close } of [shop, phone, circle]) {
    expect(errors).toEqual([])
    await close()
  }
})

it('a draft that has gone out from another phone is told of once, and what was typed stays', async () => {
  const { page: phone, errors, close } = await app.phoneOf(merchant)
  const { result: draft } = await app.backend.call(merchant, 'POST /task/drafts/save', form({ minimum_wage: '1' }))
  await phone.goto(`/pages_createtask/postTask/index?draftsID=${draft.id}&unused_gift_money=0`)
  for (let on = 0; on < 2; on++)
    await top(phone)
      .getByRole('button', { name: /^下一步/ })
      .tap()
  await tap(phone, '提交审核')
  // Sending with draftsID uses up the draft that the phone still has open. The phone has already
  // tapped 提交审核 and waits at a notice by then.
  const sent = { ...form({ minimum_wage: '1' }), draftsID: draft.id, intention_key: newIntention() }
  expect(await app.backend.call(merchant, 'POST /task/info/save', sent)).toMatchObject({ success: true })
  await phone.getByRole('button', { name: '已知晓' }).tap()
  await phone.getByText('费用会另外冻结').waitFor()
  // The count does not wait by itself, so it is taken after the fee question has appeared. One
  // match means the notice was given and not repeated.
  expect(await phone.getByText(draftGone).count()).toBe(1)
  // Listening starts before the tap, because the answer could otherwise arrive before anyone waits
  // for it.
  const read = phone.waitForResponse('**/task/find/blance*')
  await phone.getByRole('button', { name: '取消' }).tap()
  await read
  await phone.getByText('费用会另外冻结').waitFor({ state: 'detached' })
  // With the question gone and the balance read again, nothing about the draft may be left on
  // screen.
  expect(await phone.getByText('这份草稿').count()).toBe(0)
  expect(errors).toEqual([])
  await close()
})
