/*
 * Follows one invited user from a free partner account to membership in a division, within a
 * single session. The order matters: the account is opened before the division is sought, and the
 * application is sent before it can be accepted. Several steps go back to an earlier page and
 * expect it to show what has changed since.
 */
import { expect, it } from 'vitest'
import { arrive, people, top, useApp } from './app'

const app = useApp()

it('a user opens the partner account, and joins a division', async () => {
  const { invited } = people
  const { page, errors, close } = await app.phoneOf(invited)
  // Whoever has invited enough others is led to the free account from wherever it is offered.
  await page.goto('/pages/tabBar/circle')
  await top(page).getByText('我的好友').waitFor()
  await top(page).getByText('通过我的邀请加入').first().click()
  await page.getByRole('button', { name: '去开通' }).click()
  await top(page).getByRole('button', { name: '免费开通' }).click()
  // Here only the way to the offer is checked. The account itself is opened further down, from the
  // mine tab.
  await arrive(page, '/pages_mine/subsidy/subsidy-info')
  await page.goBack()

  await page.getByText('我的', { exact: true }).click()
  await top(page).getByAltText('开通合伙人').click()
  await top(page).getByRole('button', { name: '免费开通' }).click()
  await page.getByRole('button', { name: '确认' }).click()

  // The mine tab shows it as soon as it comes back.
  await top(page).getByText('客户服务补贴').click()
  await top(page).getByText('新增企业微信客户数').waitFor()
  await page.goBack()

  await top(page).getByText('我加入的部门').click()
  await top(page).getByPlaceholder('请输入部门ID').fill('100001')
  await top(page).getByRole('button', { name: '搜索' }).click()
  await top(page).getByText('高远的部门').click()
  await page.getByRole('button', { name: '是', exact: true }).click()
  await top(page).getByText('结算数据').waitFor()

  // Leaving for the tab and entering again shows that the pending application is known to the
  // backend and not just to the page that sent it.
  await page.getByText('我的', { exact: true }).click()
  await top(page).getByText('我加入的部门').click()
  await top(page).getByText('申请审核中').waitFor()
  await top(page).getByText('加入其他部门', { exact: true }).click()
  await top(page).getByPlaceholder('请输入部门ID').waitFor()
  // The acceptance comes while the search for another division lies on top. Going back must then
  // show the team, so the page beneath has to read its state again.
  await app.backend.operate(`POST divisions/${invited.phone}/accept`)
  await page.goBack()
  await top(page).getByText('团队成员').waitFor()
  await top(page).getByText(invited.realname).first().waitFor()
  expect(errors).toEqual([])
  await close()
})
