import { expect, it } from 'vitest'
import { people, top, useApp } from './app'

const app = useApp()

it('a half-filled form survives a reload, and is forgotten only when its user says so', async () => {
  const { page, errors, close } = await app.phoneOf(people.newcomer)
  const editor = '/pages_dodadev/myTasks/editresume'
  const name = () => top(page).getByLabel('姓名')
  const back = () => top(page).getByRole('button', { name: '返回' }).tap()
  const question = page.getByText('您的简历还未保存，是否确认返回？')
  await page.goto(editor)
  await name().fill('林一')

  await page.reload()
  expect(await name().inputValue()).toBe('林一')
  await top(page).getByRole('button', { name: '保存' }).tap()
  await top(page).getByText('您还没有选择简历类型哦~').waitFor()

  await back()
  await question.waitFor()
  await page.getByRole('button', { name: '取消' }).tap()
  await expect.poll(() => question.count()).toBe(0)
  expect(await name().inputValue()).toBe('林一')

  await back()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect.poll(() => page.url()).not.toContain(editor)
  await page.goto(editor)
  expect(await name().inputValue()).toBe('')
  expect(errors).toEqual([])
  await close()
})

it("on an iPhone, the keyboard and the page's button leave in sight what is typed in", async () => {
  const userAgent = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) Version/17.4 Mobile/15E148 Safari/604.1'
  const { page, close } = await app.phoneOf(people.newcomer, { userAgent })
  await page.addInitScript(() => {
    const view = Object.assign(new EventTarget(), { width: 390, height: 844 })
    Object.defineProperty(window, 'visualViewport', { value: view })
  })
  // One page scrolls as a whole, the other has a scroller of its own.
  for (const [path, placeholder] of [
    ['/pages_mine/user/user', '请介绍您的工作经历'],
    ['/pages_mine/applyForHelp/add', '请输入您的联系电话'],
  ] as const) {
    await page.goto(path)
    const field = top(page).getByPlaceholder(placeholder)
    await field.evaluate((it) => {
      it.focus({ preventScroll: true })
      Object.assign(visualViewport!, { height: 508 }).dispatchEvent(new Event('resize'))
    })
    const [box, button] = [await field.boundingBox(), await top(page).locator('.mainButton').last().boundingBox()]
    expect(box!.y + box!.height).toBeLessThan(button!.y)
  }

  // On a short page, a button bar that leaves room for the phone's lower edge comes down to the keyboard too.
  await page.goto('/pages_mine/personalInformation/bindInvitationCode')
  await page.addStyleTag({ content: ':root { --home-bar: 34px }' })
  const bar = top(page).locator('footer')
  const ends = async () => {
    const { y, height } = (await bar.boundingBox())!
    return Math.round(y + height)
  }
  await expect.poll(ends).toBe(844)
  await top(page)
    .getByRole('textbox')
    .evaluate((it) => {
      it.focus()
      Object.assign(visualViewport!, { height: 508 }).dispatchEvent(new Event('resize'))
    })
  await expect.poll(ends).toBe(508)
  await close()
})
