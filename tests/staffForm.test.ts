/*
 * Takes one staff form through refusals, submission, withdrawal, approval, return and voiding, in
 * the browsers of the person concerned and of an approver. It is a single chain: later steps build
 * on what earlier ones left on the back end, so they can't be reordered or run alone. The helpers
 * look for a field by its label inside a given place, because page and drawer hold similar fields.
 * `backend` acts for people without a browser and decides behind the back of an open page.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { loseAnswer, people, tap, top, useApp } from './app'

const app = useApp()
const { talent, newcomer, agent, senior } = people

const see = (place: Locator, text: string | RegExp) => place.getByText(text).first().waitFor()
/**
 * The pattern is tied to the start of the label, with an optional star before it: 姓名 finds "*姓名"
 * but not 联系人姓名 in the drawer.
 */
const row = (place: Locator, label: string) => place.locator('label', { hasText: new RegExp(`^\\*?${label}`) })
const type = (place: Locator, label: string, text: string) => row(place, label).getByRole('textbox').fill(text)

/** Picks an entry of a wheel by its text. */
async function choose(page: Page, place: Locator, label: string, text: string) {
  await row(place, label).getByRole('button').tap()
  const sheet = page.getByRole('dialog', { name: `选择${label}` })
  await sheet.getByRole('option', { name: text, exact: true }).tap()
  await sheet.getByRole('button', { name: '确定' }).tap()
  // Waits until the row shows the choice, so that the next step doesn't start on the old value.
  await expect.poll(() => row(place, label).innerText()).toContain(text)
}

/** Gives the words that go with a decision. */
async function decide(page: Page, name: string, opinion: string) {
  await tap(page, name)
  await page.getByRole('dialog').getByRole('textbox').fill(opinion)
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
}

it('a staff form is filled in, approved, sent back, withdrawn and voided', async () => {
  const { backend } = app
  const form = '/pages_mine/user/user'
  const taken = { staff_name: '赵小满', staff_number: 'T001' }
  // Somebody else must hold number T001 before the form is opened, or the refusal of the duplicate
  // below can't come.
  await backend.call(newcomer, 'POST /application/add', { code: 'YGXX', fields: taken })
  const { page, errors, close } = await app.phoneOf(talent)
  await page.goto(form)

  await tap(page, '提交审批')
  await see(top(page), '【姓名】为必填项！')
  await type(top(page), '姓名', '林晓')
  const number = row(top(page), '工号').getByRole('textbox')
  await number.fill('T001')
  // Leaving the field is what brings the answer about the number; the taken one is then removed
  // from it.
  await number.blur()
  await page.getByText('系统中已存在【T001】工号').waitFor()
  await expect.poll(() => number.inputValue()).toBe('')
  // It may begin like another one.
  await number.pressSequentially('T0012', { delay: 200 })
  // On its way to T0012 the field held T001, which is taken, for about 200 ms. Emptying it at that
  // moment would have lost the rest of the typing.
  expect(await number.inputValue()).toBe('T0012')

  // What hangs on a choice is chosen anew after it.
  await choose(page, top(page), '部门', '客服部')
  await choose(page, top(page), '岗位', '客服主管')
  await choose(page, top(page), '部门', '技术部')
  await expect.poll(() => row(top(page), '岗位').innerText()).toContain('请选择')
  await choose(page, top(page), '岗位', '测试工程师')

  // What the server's scripts say of these fields.
  await expect.poll(() => row(top(page), '试用期至').innerText()).toMatch(/\d{4}-\d\d-\d\d/)
  // The school is asked for only after 实习 has been chosen, so the row must be absent first and can
  // be filled in after the choice.
  expect(await row(top(page), '在读学校').count()).toBe(0)
  await choose(page, top(page), '用工形式', '实习')
  await type(top(page), '在读学校', '郑州大学')

  // The wait for the chooser begins before the tap; begun after it, it could miss the event.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, '上传图片')])
  await chooser.setFiles('src/dev/sample/wide.jpg')
  await expect.poll(() => top(page).getByText('【证件照】为必填项！').count()).toBe(0)
  await tap(page, '增加紧急联系人')
  const drawer = page.locator('.sheet-drawer')
  await type(drawer, '联系人姓名', '林母')
  await type(drawer, '联系人手机号', '13900001111')
  await drawer.getByRole('button', { name: '保存' }).tap()
  await see(top(page), '姓名：林母')

  // Pictures, rows and what was typed are there again although nothing has been saved.
  await page.reload()
  await see(top(page), '姓名：林母')
  // The contact was saved in the drawer and the name only typed, so both kinds of entry are
  // checked after the reload.
  expect(await row(top(page), '姓名').getByRole('textbox').inputValue()).toBe('林晓')
  await tap(page, '提交审批')
  await page.getByText('提交成功！').waitFor()

  await page.goto(form)
  await see(top(page), '部门审核')
  await see(top(page), '测试工程师')
  // Withdrawing makes the form editable again, with the reason in sight, so the number can be
  // corrected and submitted once more.
  await decide(page, '撤回', '工号写错了')
  await see(top(page), '工号写错了')
  await type(top(page), '工号', 'T003')
  await tap(page, '提交审批')
  await page.getByText('提交成功！').waitFor()

  // Whoever approves it is led there by a card, and finds the picture and the contacts that the form demands.
  const approver = await app.phoneOf(agent)
  await approver.page.goto('/')
  await top(approver.page).getByText('有职工信息等您审批').tap()
  await tap(approver.page, '去审批')
  await see(top(approver.page), '姓名：林母')
  expect(await top(approver.page).getByText('增加紧急联系人').count()).toBe(0)
  const pass = async () => {
    await tap(approver.page, '通过')
    await approver.page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  }
  // Two of them correct it at once, and both corrections stay.
  const id = new URL(approver.page.url()).searchParams.get('id')
  const written = (label: string) => row(top(approver.page), label).getByRole('textbox').inputValue()
  await type(top(approver.page), '在读学校', '河南大学')
  // The school has been changed in the approver's page but not sent when another approver changes
  // the address. The first pass() must therefore end in a notice instead of an approval, with the
  // new address taken over and 河南大学 still in its field.
  await backend.call(senior, 'POST /application/edit', { code: 'YGXX', fields: { id, address: '郑州' } })
  await pass()
  await approver.page.getByText('内容已有更新').waitFor()
  await expect.poll(() => written('常住地址')).toBe('郑州')
  expect(await written('在读学校')).toBe('河南大学')
  // The same approver has the next step, too, and must not take it by trying again.
  for (const _try of ['first', 'again']) await loseAnswer(approver.page, '**/application/audit?*')
  await pass()
  await approver.page.getByText('已通过！').waitFor()

  await approver.page.goto(`${form}?id=${id}`)
  await see(top(approver.page), '人事审核')
  expect(await written('在读学校')).toBe('河南大学')
  // The form is sent back while the approver's page still offers 通过, so the pass() that follows
  // comes too late and must be told so.
  await backend.operate(`POST approval/${talent.phone}`, { pass: false, opinion: '请补充个人简介' })
  await pass()
  await approver.page.getByText('这份资料已由其他人处理').waitFor()
  expect(approver.errors).toEqual([])
  await approver.close()
  await page.goto(form)
  await see(top(page), '请补充个人简介')
  await type(top(page), '个人简介', '五年测试经验')
  await tap(page, '提交审批')
  await page.getByText('提交成功！').waitFor()
  // Approval has two steps, so the back end is asked twice; the names of the steps only count the
  // rounds.
  for (const _node of ['部门审核', '人事审核']) await backend.operate(`POST approval/${talent.phone}`, { pass: true })

  await page.goto(form)
  await see(top(page), '五年测试经验')
  await decide(page, '申请作废', '离职')
  // A voided form can be submitted anew, which the return of this button shows.
  await top(page).getByRole('button', { name: '提交审批' }).waitFor()
  await see(top(page), '离职')
  expect(errors).toEqual([])
  await close()
})
