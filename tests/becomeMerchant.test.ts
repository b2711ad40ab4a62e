/*
 * Follows a user's application to become a merchant, with the applicant on one phone and the staff
 * member who decides on another. The long test is one story in which each step needs the state
 * left by the one before: pictures, fee, rejection, correction, approval and then a change of the
 * details. The short test sends the same form twice and shows that the record in the database
 * decides where it leads. Some states are written straight into the database instead of being
 * reached through pages.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { db } from '../backend/core/database'
import { loseAnswer, people, see, tap, top, useApp } from './app'

const app = useApp()
const { agent, almost, newcomer } = people
const picture = 'src/dev/sample/wide.jpg'

const field = (page: Page, label: string) => top(page).getByRole('textbox', { name: label })

async function upload(page: Page, label: string) {
  // Tapping the label opens the file chooser, so the wait for it has to start no later than the
  // tap.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, label)])
  await chooser.setFiles(picture)
}

async function typeCode(page: Page) {
  // Reads the latest message to the newcomer's number from the back end, so it fits only the phone
  // of that user.
  const { code } = (await app.backend.operate(`GET sms/${newcomer.phone}`)) as { code: string }
  await top(page).getByPlaceholder('请输入验证码').fill(code)
}

it('a user applies, pays once, is rejected with a reason, corrects and becomes a merchant', async () => {
  const { page, errors, close } = await app.phoneOf(newcomer)
  await page.goto('/pages_mine/user/setting')
  await top(page).getByText('商家入驻').tap()
  await tap(page, '下一步')
  // The second tap sends the form while it is still empty, which the demand for the first picture
  // answers.
  await tap(page, '下一步')
  await see(page, '请上传身份证头像面！')

  // What the server reads on the card fills the fields, and never what has been corrected by hand.
  await upload(page, '上传您的身份证头像面')
  // Polled, because the name is filled in only after the upload has been read.
  await expect.poll(() => field(page, '姓名').inputValue()).toBe('赵小满')
  await field(page, '姓名').fill('赵晓满')
  await upload(page, '上传您的身份证国徽面')
  // `nth(1)` is the second mark, so both pictures are in before the corrected name is looked at.
  // Checked earlier, the name might not yet have been put to the test.
  await top(page).getByText('已上传').nth(1).waitFor()
  expect(await field(page, '姓名').inputValue()).toBe('赵晓满')
  await field(page, '联系电话').fill(newcomer.phone)
  await tap(page, '获取验证码')
  await page.getByText('发送成功').waitFor()
  await typeCode(page)
  await tap(page, '下一步')
  // The form is complete except for the consent, and that alone must hold it back.
  await page.getByText('请同意并阅读').waitFor()
  await top(page).getByRole('checkbox').check()
  await tap(page, '下一步')
  await field(page, '商家简介').fill('分享身边的好东西')
  await tap(page, '下一步')
  await see(page, '个人商家支付入驻费用：')

  // The app is closed on the way to the fee, and finds its way back there.
  await page.reload()
  await see(page, '￥100')
  await tap(page, '确认付款')
  await page.getByRole('button', { name: '确认支付' }).tap()
  await see(page, '￥100')
  await page.goto('/pages_mine/user/setting')
  await top(page).getByText('商家入驻').tap()
  await see(page, '申请提交成功，请等待审核～')

  // A second phone with its own session, so applicant and staff stay signed in side by side.
  const desk = await app.phoneOf(agent)
  const audit = `/pages_mine/entryAudit/entryAudit?id=${newcomer.id}`
  await desk.page.goto(audit)
  await see(desk.page, '赵晓满')
  await tap(desk.page, '不通过')
  await desk.page.getByPlaceholder('请描述审核不通过的原因').fill('头像面模糊')
  await desk.page.getByRole('button', { name: '确定' }).tap()
  await see(desk.page, '未通过原因：头像面模糊')

  await page.goto('/pages_mine/user/setting')
  await top(page).getByText('商家入驻').tap()
  // The reason typed by staff has to reach the applicant word for word.
  await see(page, '失败原因：头像面模糊')
  await tap(page, '重新提交')
  await upload(page, '重新上传国徽面')
  await field(page, '身份证号').waitFor()
  // The number has been proven, so the code of before still does.
  await typeCode(page)
  await top(page).getByRole('checkbox').check()
  await tap(page, '下一步')
  await tap(page, '提交审核')
  await page.getByText('已提交成功').waitFor()

  // The desk still shows its own rejection; loading anew brings up the corrected application.
  await desk.page.reload()
  await tap(desk.page, '通过')
  await desk.page.getByRole('button', { name: '确定' }).tap()
  await desk.page.getByAltText('审核通过').waitFor()

  await page.goto('/pages/tabBar/mineIndex')
  await see(page, 'zu商家')
  await page.goto('/pages_task/missionCenterHome/businessInfo')
  await see(page, '赵晓满')
  await top(page).getByText('分享身边的好东西').tap()
  await field(page, '请输入简介').fill('只推荐用过的')
  await top(page).getByText('经营信息').tap()
  await page.getByText('修改简介成功').waitFor()

  // A change whose answer gets lost has arrived all the same, and waits.
  await tap(page, '修改')
  // A wrong code first: the form must stay usable, so that the right one can be typed into the
  // same field.
  await top(page).getByPlaceholder('请输入验证码').fill('0000')
  await top(page).getByRole('checkbox').check()
  await tap(page, '下一步')
  await page.getByText('验证码错误或已失效').waitFor()
  await typeCode(page)
  await tap(page, '下一步')
  await loseAnswer(page, '**/task/merchant/info/saveOrUpdate?*')
  await tap(page, '提交审核')
  await see(page, '申请提交成功，请等待审核～')

  // A change that staff reject keeps no merchant from the talents who wait for pay.
  db.update('merchants', newcomer.id, { state: 1, tmp_state: '1', remark: '姓名与证件不符' })
  await page.goto('/pages/tabBar/mineIndex')
  await top(page).getByText('zu商家').tap()
  await see(page, '失败原因：姓名与证件不符')
  await tap(page, '先去处理工作')
  await see(page, '创建工作')
  expect([...errors, ...desk.errors]).toEqual([])
  await Promise.all([close(), desk.close()])
})

it('the application on one page waits for its audit, or for the fee of an entry that was begun in steps', async () => {
  const { page, errors, close } = await app.phoneOf(almost)
  // Starts by opening the page afresh, so that the whole form can be filled in a second time.
  const apply = async () => {
    await page.goto('/pages_task/index?state=-1')
    await tap(page, '确定')
    await field(page, '姓名').fill('钱多多')
    await field(page, '联系电话').fill(almost.phone)
    await field(page, '身份证号').fill('410105199403160012')
    await upload(page, '上传您的身份证头像面')
    await upload(page, '上传您的身份证国徽面')
    await top(page).getByText('已上传').nth(1).waitFor()
    await top(page).getByRole('checkbox').check()
    await tap(page, '提交审核')
  }
  await apply()
  await see(page, '申请提交成功，请等待审核～')
  await tap(page, '确认')
  await see(page, '帮助与反馈')

  // The same form as before, but with a fee marked as due it leads to the payment instead of the
  // wait for the audit.
  db.update('merchants', almost.id, { is_fee_due: 1 })
  await apply()
  await see(page, '个人商家支付入驻费用：')
  expect(errors).toEqual([])
  await close()
})
