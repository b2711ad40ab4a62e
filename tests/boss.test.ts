/*
 * Goes through the BOSS pages of a partner and of a talent: taking somebody into the team, buying
 * and renewing a membership, and putting a code on a poster. Pages are worked by taps, while the
 * back end is told directly to accept an invitation, to answer late or to move its clock. Several
 * checks compare the page with what the server knows, above all in the moments when the page has
 * not heard of a change yet. The poster is read back from its pixels, so the test covers the
 * picture that is really drawn.
 */
import decodeQR from 'qr/decode.js'
import sharp from 'sharp'
import { expect, it } from 'vitest'
import { codePicture } from '../backend/beside/codePicture'
import { people, top, useApp } from './app'

const app = useApp()

it('takes a talent into the team from the BOSS page, and sees what the team brings', async () => {
  const { page, errors, close } = await app.phoneOf(people.partner)
  await page.goto('/pages/tabBar/bossIndex')
  await top(page).getByAltText('BOSS店铺收益排行').waitFor()
  await top(page).getByRole('button', { name: '团队' }).click()
  await top(page).getByText('预估BOSS收益').first().waitFor()
  await top(page).getByRole('button', { name: '人才广场' }).click()

  await top(page).getByPlaceholder('搜索').fill('田小棠')
  await top(page).getByRole('button', { name: '搜索', exact: true }).click()
  await top(page).getByRole('button', { name: '加入', exact: true }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).click()
  await top(page).getByText('审核中').waitFor()
  // Stands for the talent's own consent; until then the request shows as 审核中.
  await app.backend.operate('POST talents/13800000717/accept', {})

  // Going back must show the new member without the page being loaded anew by hand.
  await page.goBack()
  await top(page).getByText('田小棠').waitFor()
  await top(page).getByRole('button', { name: '成员管理' }).click()
  await top(page).getByPlaceholder('搜索').fill('田小棠')
  await top(page).getByRole('button', { name: '搜索', exact: true }).click()
  // The member joined only moments ago on the back end's clock, so removal has to be refused.
  await top(page).getByRole('button', { name: '移除', exact: true }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).click()
  await page.getByText('加入不满一个月的成员不能移除。').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('sells a membership to whoever meets the conditions, once', async () => {
  const { page, errors, close } = await app.phoneOf(people.talent)
  await page.goto('/pages_boss/bossVip')
  await top(page).getByRole('button', { name: '去审核' }).click()
  // The upload button is looked up in `#overlays`, because the sheet lies outside the page that
  // `top` finds.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.locator('#overlays').getByRole('button', { name: /上传/ }).first().click(),
  ])
  await chooser.setFiles('src/dev/sample/tall.jpg')
  await page.getByText('上传成功').waitFor()
  await page.getByRole('button', { name: '确认上传审核' }).click()
  // The picture meets the last condition, and the purchase is tried only when the count is full.
  await top(page).getByText('(3/3)').waitFor()

  await top(page).getByRole('button', { name: '开通会员' }).click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  // Delays the user's data by two seconds, which opens a gap between the payment and the moment
  // when the page learns of the membership.
  await app.backend.operate('POST fault', { path: '/user/getStaff', late: '2s' })
  await page.getByRole('button', { name: '确认支付' }).click()
  await top(page).getByRole('button', { name: /^完成/ }).click()
  // As long as the page doesn't know of the membership, it must not sell it again.
  expect(await top(page).getByRole('button', { name: '开通会员' }).isDisabled()).toBe(true)
  // The late answer has arrived once the button offers a renewal instead of a first purchase.
  await top(page).getByRole('button', { name: '立即续费' }).waitFor()
  // Asks the back end itself as the same person, so the membership isn't judged by the page alone.
  expect(
    (await app.backend.call(people.talent, 'GET /boss/page/findTeam', { startDate: '', endDate: '', type: '' })).result,
  ).toBeTruthy()

  // Once it has run out, a renewal is known at once where the wage is told.
  await app.backend.operate('POST fault', { path: '/user/getStaff', clear: true })
  // Moves past the end of the membership, and the wage page has to close again.
  await app.backend.operate('POST clock', { advance: '31d' })
  await page.goto('/pages_boss/bossDailyMission')
  // A locator is looked up anew at each use, so this one serves both before and after the renewal.
  const closed = top(page).getByText('开通BOSS会员后，每天的工作才会累计')
  await closed.waitFor()
  await page.goto('/pages_boss/bossRenew')
  await top(page).getByText('已阅读并确认').click()
  await top(page)
    .getByRole('button', { name: /^续费并支付/ })
    .click()
  await page.getByRole('button', { name: '确认支付' }).click()
  await top(page).getByRole('button', { name: /^完成/ }).waitFor()
  await page.goto('/pages_boss/bossDailyMission')
  await top(page).getByText('获得工资').waitFor()
  // `count` doesn't wait, and on a page still loading it would be 0 anyway. The wait for 获得工资 just
  // before gives it meaning.
  expect(await closed.count()).toBe(0)
  expect(errors).toEqual([])
  await close()
})

it("draws a partner's code on a poster once the server has taken it", async () => {
  const { page, errors, close } = await app.phoneOf(people.partner)
  const card = 'https://work.weixin.qq.com/u/vc0123456789'
  async function upload(text: string) {
    // `codePicture` gives a data URL; what follows its comma is the picture in base64, which
    // becomes the file to choose.
    const buffer = Buffer.from(codePicture(text).split(',')[1]!, 'base64')
    const [chooser] = await Promise.all([
      page.waitForEvent('filechooser'),
      page.getByRole('button', { name: '上传', exact: true }).click(),
    ])
    await chooser.setFiles({ name: 'card.png', mimeType: 'image/png', buffer })
    await page.getByRole('dialog', { name: '裁剪图片' }).getByRole('button', { name: '确定' }).click()
  }
  await page.goto('/pages_boss/material/index')
  await top(page).getByRole('button', { name: '上传企业微信二维码' }).click()
  // A readable code with a foreign address, so it is the address that gets it refused.
  await upload('https://elsewhere.example/')
  await page.getByText('非企业微信官方二维码').waitFor()
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).click()

  // Answered in place of the server, which never sees this request. The page must say that nothing
  // was saved, and the same code must still be accepted after a reload.
  await page.route(
    '**/application/edit*',
    (route) => route.fulfill({ json: { success: false, code: 400, message: '', result: null } }),
    { times: 1 },
  )
  await upload(card)
  await page.getByText('没有保存成功').waitFor()
  await page.reload()
  await top(page).getByRole('button', { name: '上传企业微信二维码' }).click()
  await upload(card)
  await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).click()

  await top(page).getByRole('button', { name: '新人专享福利海报' }).click()
  const address = await top(page).getByAltText('新人专享福利海报').getAttribute('src')
  const poster = sharp(await (await page.request.get(address!)).body())
  // The decoder needs raw pixels with their width and height. `info` supplies the size, and
  // `ensureAlpha` makes sure that there are four values to a pixel.
  const { data, info } = await poster.ensureAlpha().raw().toBuffer({ resolveWithObject: true })
  expect(decodeQR({ ...info, data })).toBe(card)

  // Whoever posts it by hand has done the day's work, also where the report of an article was lost at first.
  const shared = async () => (await app.backend.call(people.partner, 'GET /boss/member/wage')).result.today.toSorted()
  await top(page).getByRole('button', { name: '下载', exact: true }).click()
  // Polled, because the report may reach the server after the tap has returned. `shared` sorts the
  // list, so the order of the reports doesn't matter.
  await expect.poll(shared).toEqual(['poster'])
  await page.goto('/pages_mine/friendCircleMaterial/index?type=1')
  const [lost, copy] = [
    '**/momentsMaterials/useCount*',
    top(page).getByRole('button', { name: '复制公众号链接' }).first(),
  ]
  // Only the first report gets this refusal; the next one goes through to the server.
  await page.route(lost, (route) => route.fulfill({ json: { success: false, code: 400, message: '', result: null } }), {
    times: 1,
  })
  // The refused answer is awaited before the second tap, which keeps the two reports apart. The
  // second has to add `article` to the day's work.
  await Promise.all([page.waitForResponse(lost), copy.click()])
  await copy.click()
  await expect.poll(shared).toEqual(['article', 'poster'])
  expect(errors).toEqual([])
  await close()
})
