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
