/*
 * Checks the message tab, the notifications and the saved phrases as different people meet them.
 * What counts as done or read is kept by the backend, so the tests change it by a tap or a direct
 * call and then watch whether cards, order and badge follow. Through spoil they make the backend
 * answer late, wrongly or with an error, and the hook after each test clears that, so a fault
 * can't reach the next one even when a test fails halfway.
 */
import type { Page } from 'playwright-core'
import { afterEach, describe, expect, it } from 'vitest'
import { arrive, people, top, useApp } from './app'

const app = useApp()
const messages = '/pages/tabBar/message/index'

/**
 * Waits for a text of digits only, so it returns a number or, if none appears, fails by its
 * timeout.
 */
const badge = (page: Page) => page.getByRole('navigation').getByText(/^\d+$/).innerText()
/**
 * Reads the titles as they stand, in the order of the page and without waiting, which is why most
 * callers poll it.
 */
const titles = (page: Page) => top(page).locator('button b').allInnerTexts()
const press = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true }).click()
const openCard = (page: Page, title: string) => top(page).getByText(title, { exact: true }).click()
const isDone = (page: Page) => top(page).getByText('已处理', { exact: true }).waitFor()

const spoil = (fault: object) => app.backend.operate('POST fault', fault)
afterEach(() => spoil({ clear: true }))

describe('the message tab', () => {
  it('has a newcomer read, do what a card says, and see it done', async () => {
    const { page, errors, close } = await app.phoneOf(people.newcomer)
    await page.goto('/')
    await arrive(page, messages)
    await top(page).getByText('欢迎加入Tarvo合伙').waitFor()
    await expect.poll(() => badge(page)).toMatch(/^\d+$/)
    // The count to start from, whatever it is: the test expects one less for each card that gets
    // done.
    const open = Number(await badge(page))

    await openCard(page, '欢迎加入Tarvo合伙')
    // Reading is all this card asks, so opening it is enough.
    await isDone(page)
    await press(page, '返回')
    await top(page).getByText('以下为已处理消息').waitFor()
    expect((await titles(page)).at(-1)).toBe('欢迎加入Tarvo合伙')
    expect(await badge(page)).toBe(`${open - 1}`)

    await openCard(page, '完善个人资料')
    await press(page, '去完善')
    await arrive(page, '/pages_mine/personalInformation/personalInformationDetails')
    // A look at the form without filling it in must leave the card open.
    await page.goBack()
    expect(await top(page).getByText('已处理').count()).toBe(0)
    await press(page, '去完善')
    const profile = { id: people.newcomer.staffId, gender: '2', staff_age: '26', region: '杭州市' }
    // The profile is saved past the page, which therefore has to learn of it when it is returned
    // to.
    await app.backend.call(people.newcomer, 'POST /user/edit/info', profile)
    await page.goBack()
    await isDone(page)
    await press(page, '返回')
    await expect.poll(() => badge(page)).toBe(`${open - 2}`)
    // Which of the two done cards comes first isn't laid down, so they are sorted. The expected
    // list stands in the order that sort gives, 完 before 欢.
    const lastTwo = async () => (await titles(page)).slice(-2).sort()
    await expect.poll(lastTwo).toEqual(['完善个人资料', '欢迎加入Tarvo合伙'])
    expect(errors).toEqual([])
    await close()
  })

  it('keeps a card open when the server refuses what its button does', async () => {
    const { page, close } = await app.phoneOf(people.merchant)
    await page.goto(messages)
    const title = '把未读通知全部标为已读'
    await openCard(page, title)
    await spoil({ path: '/sms/clear/unread', answer: 500 })
    await press(page, '确认')
    await page.getByText('是否确认？').waitFor()
    await page.getByRole('button', { name: '是', exact: true }).click()
    await page.getByText('网络请求错误').waitFor()
    expect(await top(page).getByText('已处理').count()).toBe(0)

    await spoil({ clear: true })
    await press(page, '确认')
    await page.getByRole('button', { name: '是', exact: true }).click()
    await arrive(page, messages)
    // A missing title would give -1, so this asks for the card to be there still, but in third
    // place or later.
    await expect.poll(async () => (await titles(page)).indexOf(title)).toBeGreaterThan(1)
    // The badge and cards could be right by themselves; this asks the backend whether the notices
    // have really been read.
    const unread = await app.backend.call(people.merchant, 'POST /sms/type/count', { receiver: '' })
    expect(unread.result).toEqual([])
    await close()
  })

  it('drops the cards of a tab that has been left, and offers to try again', async () => {
    const { page, close } = await app.phoneOf(people.partner)
    await page.goto(messages)
    await top(page).getByText('回访客户张丽').waitFor()
    const tab = (name: string) => top(page).getByRole('tab', { name }).click()

    await spoil({ path: '/page_list', late: '1s' })
    await tab('待跟踪客户')
    // Gives the request time to reach the backend while the delay holds. Clearing it then lets the
    // next tab be answered at once and overtake the first.
    await page.waitForTimeout(200)
    await spoil({ clear: true })
    await tab('系统通知')
    await top(page).getByText('确认指标').waitFor()
    // Longer than the second the first answer was held back, so it has arrived by now and its
    // cards must not show under the other tab.
    await page.waitForTimeout(1200)
    expect(await top(page).getByText('回访客户张丽').count()).toBe(0)

    await spoil({ path: '/page_list', answer: 'broken' })
    await tab('待跟踪客户')
    await top(page).getByText('加载失败，点击重试').waitFor()
    await spoil({ clear: true })
    await press(page, '加载失败，点击重试')
    await top(page).getByText('回访客户张丽').waitFor()
    expect(await top(page).getByText('确认指标').count()).toBe(0)
    await close()
  })

  it('shows guests the way in, and nothing of whoever was here before', async () => {
    const { page, errors, close } = await app.phoneOf(people.talent)
    await page.goto(messages)
    await top(page).getByText('任务大厅上新了').waitFor()
    await expect.poll(() => badge(page)).not.toBe('')
    // The session ends while the app is closed: no answer under way may hear of it before the next start.
    await page.goto('about:blank')
    await app.backend.call(people.talent, 'POST /sys/logout', { token: app.backend.tokenOf(people.talent) })
    // The browser still holds the token of the session just ended, and has to find that out at
    // this start.
    await page.goto(messages)
    await arrive(page, '/pages_mine/login/first')

    await press(page, '返回')
    await arrive(page, messages)
    await top(page).getByText('登录后，这里会告诉您接下来做什么').waitFor()
    // A number left in the navigation would be that of the person who was signed in before.
    expect(await page.getByRole('navigation').getByText(/\d/).count()).toBe(0)
    await press(page, '登录 / 注册')
    await arrive(page, '/pages_mine/login/first')
    expect(errors).toEqual([])
    await close()
  })
})

describe('notifications', () => {
  it('show the newest of each kind, and lead where their button says', async () => {
    // The counts below need unread notices, and a test above has marked all of this merchant's as
    // read.
    await app.backend.operate('POST reset')
    const { page, errors, close } = await app.phoneOf(people.merchant)
    await page.goto('/pages_message/tabMessage?msgSkip=1')
    const entry = (title: string) => top(page).getByRole('button', { name: title })
    await entry('工作中心消息').getByText('林晓提交了').waitFor()
    await entry('用户消息').getByText('系统升级').waitFor()

    await entry('工作中心消息').click()
    await arrive(page, '/pages_message/taskCenter/taskCenter')
    const unread = top(page).locator('.unread')
    await expect.poll(() => unread.count()).toBe(2)
    // Both clicks hit the same notice, yet a single step back has to return to the list, so the
    // page may be opened only once.
    await top(page).getByText('收到新的工作成果').dblclick()
    await arrive(page, '/pages_task/missionCenterHome/index')
    await page.goBack()
    await arrive(page, '/pages_message/taskCenter/taskCenter')
    expect(await unread.count()).toBe(1)
    await press(page, '全部标为已读')
    await expect.poll(() => unread.count()).toBe(0)
    expect(errors).toEqual([])
    await close()
  })
})

it('phrases that were put in another order keep it while another app is open, until it is saved', async () => {
  const { page, errors, close } = await app.phoneOf(people.newcomer)
  await page.goto('/pages_message/usefulExpressions/quickReplyList')
  const rows = top(page).getByRole('listitem')
  for (const [at, text] of ['您好', '请稍等'].entries()) {
    await press(page, '添加常用语')
    await top(page).getByRole('textbox').fill(text)
    await press(page, '保存')
    await expect.poll(() => rows.count()).toBe(at + 1)
  }
  await press(page, '排序')
  const { x, y } = (await top(page).getByRole('img', { name: '拖动排序' }).first().boundingBox())!
  // Takes hold 9 pixels inside the handle of the first row and drags it 141 down, past the second.
  // The steps let the page see the movement on its way.
  await page.mouse.move(x + 9, y + 9)
  await page.mouse.down()
  await page.mouse.move(x + 9, y + 150, { steps: 5 })
  await page.mouse.up()
  await expect.poll(() => rows.allInnerTexts()).toEqual(['请稍等', '您好'])

  for (const state of ['hidden', 'visible']) {
    // Nothing really covers the page here, so the state is overridden and the event sent by hand,
    // first as hidden and then as visible again.
    await page.evaluate((value) => {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, state)
    // Time for whatever the page does on its return, such as loading the old order over the new
    // one.
    await page.waitForTimeout(500)
  }
  await press(page, '完成')
  // The order shown after a reload can't come from the memory of the page, so it must have been
  // saved.
  await page.reload()
  await expect.poll(() => rows.locator('span').allInnerTexts()).toEqual(['请稍等', '您好'])
  expect(errors).toEqual([])
  await close()
})
