/*
 * Walks a partner through the figures and orders of their store and then renames it, with the
 * first attempt refused. The refusal is made up in the browser and the second attempt goes to the
 * back end, so the name read at the end is the one that was saved.
 */
import { expect, it } from 'vitest'
import { people, top, useApp } from './app'

const app = useApp()

it('a partner reads how their store does, and renames it, also after a refusal', async () => {
  const { page, errors, close } = await app.phoneOf(people.partner)
  await page.goto('/pages_mine/wechatDistribution/index')
  await top(page).getByText('订单总额').waitFor()

  await top(page).getByRole('button', { name: '订单查询' }).click()
  await top(page).getByText('实际佣金').first().waitFor()
  await page.goBack()

  await top(page).getByRole('button', { name: '店铺小程序管理' }).click()
  const name = top(page).getByPlaceholder('请输入店铺名称')
  await name.fill('一帆的茶铺')
  const refusal = { success: false, code: 400, message: '该名称已被使用', result: null }
  // Only one request gets this answer; the next save passes through.
  await page.route('**/editStoreName*', (route) => route.fulfill({ json: refusal }), { times: 1 })
  await top(page).getByRole('button', { name: '保存' }).click()
  await page.getByText(refusal.message).waitFor()
  // The refused name must stay in the field, since the second save sends it without typing it
  // again.
  expect(await name.inputValue()).toBe('一帆的茶铺')
  await top(page).getByRole('button', { name: '保存' }).click()
  await top(page).getByText('带货数据分析').waitFor()
  await top(page).getByRole('button', { name: '店铺小程序管理' }).click()
  await expect.poll(() => top(page).getByPlaceholder('请输入店铺名称').inputValue()).toBe('一帆的茶铺')
  expect(errors).toEqual([])
  await close()
})
