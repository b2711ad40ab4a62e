import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { arrive, people, top, useApp } from './app'

const app = useApp()
const home = '/pages/tabBar/homeIndex'
const mine = '/pages/tabBar/mineIndex'

const menu = (page: Page) => top(page).locator('.menu button')
const menuTexts = async (page: Page) => (await menu(page).allInnerTexts()).map((text) => text.replace(/\s+/g, ' '))

const common = ['发布动态', '上传照片', 'Tarvo学堂', '我的部门', '我加入的部门']
const help = '帮助与反馈'

describe('the mine tab', () => {
  it.each([
    ['talent', 'L1', []],
    ['merchant', 'L0', ['zu商家']],
    ['agent', 'L0', ['运营中心', '客服中心']],
    ['partner', 'L0', []],
    ['newcomer', 'L0', []],
  ] as const)('fits the %s', async (who, level, more) => {
    const person = people[who]
    const { page, errors, close } = await app.phoneOf(person)
    await page.goto(mine)
    // What waits behind an entry stands beside it.
    const { taskCentre, service, operation } = (await app.backend.call(person, 'GET /global/pending')).result
    const waiting: Record<string, number> = { zu商家: taskCentre, 客服中心: service, 运营中心: operation }
    const entries = more.map((entry) => (waiting[entry] ? `${entry} ${waiting[entry]}` : entry))
    await expect.poll(() => menuTexts(page)).toEqual([...common, ...entries, help])
    const { result } = await app.backend.call(person, 'GET /vl/buVlPersonalIncomeStatement/queryById', {
      id: person.id,
    })
    await top(page)
      .getByText(`￥${result.balance.toFixed(2)}`)
      .waitFor()
    await top(page).getByText(person.realname).waitFor()
    await top(page).getByText(level, { exact: true }).waitFor()
    expect(errors).toEqual([])
    await close()
  })

  it('opens what stands behind its entries, also on a slow line', async () => {
    const { page, close } = await app.phoneOf(people.merchant)
    await page.goto(mine)
    await menu(page).getByText('我加入的部门').click()
    await arrive(page, '/pages_circle/division/searchDivision')
    await page.goBack()
    await menu(page).getByText('我的部门', { exact: true }).click()
    await page.getByText('创建团队需要升级为主管级合伙人').waitFor()

    await app.backend.operate('POST fault', { path: '/task/merchant/info', late: '1s' })
    await menu(page).getByText('zu商家').click()
    await page.getByText('跳转中').waitFor()
    await arrive(page, '/pages_task/missionCenterHome/index')
    await app.backend.operate('POST fault', { clear: true })
    await close()
  })

  it('shows the next user nothing of the last one', async () => {
    const { page, close } = await app.phoneOf(people.agent)
    await page.goto(mine)
    await menu(page).getByText('客服中心').waitFor()
    await top(page).getByRole('button', { name: '设置' }).click()
    await top(page).getByText('退出登录').click()
    await page.getByRole('button', { name: '确认' }).click()

    await top(page).getByText('密码登录').click()
    await top(page).getByPlaceholder('请输入账号').fill(people.talent.phone)
    await top(page).getByPlaceholder('请输入密码').fill('Tarvo2026')
    await top(page).getByRole('button', { name: '登录', exact: true }).click()
    await page.getByRole('button', { name: '同意并登录' }).click()
    await arrive(page, '/pages/tabBar/message/index')

    // What is shown before any answer has come is what the phone remembers.
    await app.backend.operate('POST fault', { path: '/api/', late: '2s' })
    await page.getByRole('button', { name: '我的', exact: true }).click()
    await top(page).getByText(people.talent.realname).waitFor()
    expect(await menuTexts(page)).toEqual([...common, help])
    await app.backend.operate('POST fault', { clear: true })
    await close()
  })
})

describe('the home tab', () => {
  it('shows guests the figures and asks them to sign in for more', async () => {
    const { page, errors, close } = await app.newPhone()
    await page.addInitScript(() => localStorage.setItem('tourist_pattern', '1'))
    await page.goto(home)
    await top(page).getByText('山野集').waitFor()
    await top(page).getByRole('tab', { name: '全部' }).click()
    await top(page).getByText('累计活跃客户').waitFor()
    // The day's own figures begin at nothing each midnight.
    const customers = async () => (await top(page).locator('dd').allInnerTexts()).slice(0, 6)
    await expect.poll(customers).not.toContain('0')
    await top(page).getByPlaceholder('请输入商品名称以搜索...').fill('100% 棉&麻')
    await page.keyboard.press('Enter')
    await arrive(page, '/pages_mine/commodityLibrary/commodityLibrary')
    expect(new URL(page.url()).searchParams.get('searchValue')).toBe('100% 棉&麻')
    await page.goBack()
    expect(await top(page).getByPlaceholder('请输入商品名称以搜索...').inputValue()).toBe('')

    await top(page).getByRole('button', { name: '热销排行榜' }).click()
    await arrive(page, '/pages_mine/login/first')
    expect(errors).toEqual([])
    await close()
  })

  it('shows a letter once, until there is a new one', async () => {
    const { page, close } = await app.phoneOf(people.newcomer)
    const envelope = page.getByRole('button', { name: '打开公告' })
    await page.goto(home)
    await envelope.click()
    await page.getByText('致每一位伙伴').waitFor()
    await page.getByRole('button', { name: '关闭公告' }).click()
    await page.reload()
    await top(page).getByText('山野集').waitFor()
    await page.waitForTimeout(300)
    expect(await envelope.count()).toBe(0)

    await app.backend.operate('POST announcement', {
      html: '<p>国庆放假安排</p><img src=x onerror="document.title=\'hit\'">',
    })
    await page.reload()
    await envelope.click()
    await page.getByText('国庆放假安排').waitFor()
    expect(await page.title()).not.toBe('hit')
    await close()
  })

  it('warns of a default password once the letter has been put away', async () => {
    const { page, close } = await app.phoneOf(people.partner)
    await page.addInitScript(() => localStorage.setItem('passwordIsDefault', '{"data":true}'))
    await page.goto(home)
    await page.getByRole('button', { name: '打开公告' }).click()
    const warning = page.getByText('系统检测到您的密码为默认密码')
    expect(await warning.count()).toBe(0)
    await page.getByRole('button', { name: '关闭公告' }).click()
    await warning.waitFor()
    await page.getByRole('button', { name: '确认' }).click()
    await arrive(page, '/pages_mine/accountSecurity/setPassword')
    await close()
  })

  it('opens on the oldest phones, which lack what browsers have learned since', async () => {
    const { page, errors, close } = await app.newPhone()
    await page.addInitScript(() => {
      const drop = (owner: object, ...names: string[]) => names.forEach((name) => Reflect.deleteProperty(owner, name))
      drop(Array.prototype, 'findLast', 'findLastIndex', 'toSorted', 'toReversed', 'toSpliced', 'with')
      drop(AbortSignal.prototype, 'throwIfAborted')
      drop(AbortSignal, 'timeout', 'any')
      drop(Object, 'groupBy')
      drop(Promise, 'withResolvers')
      drop(URL, 'canParse')
      drop(globalThis, 'structuredClone')
    })
    await page.goto(home)
    await top(page).getByText('山野集').waitFor()
    expect(errors).toEqual([])
    await close()
  })

  it('tells a section that failed from an empty one, and loads it on demand', async () => {
    const { page, close } = await app.newPhone()
    await app.backend.operate('POST fault', { path: 'hotGoodsAndBrands', answer: 500 })
    await page.goto(home)
    await top(page).getByText('加载失败，点击重试').first().waitFor()
    await app.backend.operate('POST fault', { clear: true })
    await top(page).getByText('加载失败，点击重试').first().click()
    await top(page).getByText('山野集').waitFor()
    expect(await top(page).getByText('加载失败，点击重试').count()).toBe(0)
    await close()
  })
})
