/*
 * Takes one group of materials from its creation to the work a talent receives from it. A merchant
 * builds the group in the browser, pairing two copies with a video and a picture, and the task
 * wizard then adds two works more. From there the test goes on through backend calls: a task is
 * saved with the group, checked by the agent and taken by the talent. Each stage needs the one
 * before, since the counts, the refused deletion and the copy handed out all follow from it.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { announcement } from '../backend/seeds/tasks/works'
import { newIntention } from '../backend/testing'
import { people, see, tap, top, useApp } from './app'

const app = useApp()
const { merchant, agent, talent } = people

/**
 * Searches the whole page and takes the last match, so where several buttons bear the name, the
 * one latest in the document gets the tap.
 */
const answer = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().tap()
/**
 * Waits until the tab is marked as selected, so that the next step doesn't act on the panel of the
 * tab before.
 */
async function tab(page: Page, name: string) {
  await top(page).getByRole('tab', { name, exact: true }).tap()
  await top(page).getByRole('tab', { name, exact: true, selected: true }).waitFor()
}

/**
 * The text may be any part of the label, but it has to fit one label only: Playwright refuses to
 * tap when two buttons match.
 */
const open = (page: Page, label: string) => top(page).locator('label', { hasText: label }).getByRole('button').tap()
/**
 * Confirms without choosing, so it takes what the dialog offers at first. It waits for the dialog
 * to go, because a later answer could otherwise hit a button of the one that is closing.
 */
async function pickFirst(page: Page, label: string) {
  await open(page, label)
  await answer(page, '确定')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
}

async function upload(page: Page, kind: string, files: string[]) {
  await tab(page, kind)
  // The wait for the chooser starts before the tap, as the event would be missed if it came first.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, '新增')])
  await chooser.setFiles(files.map((file) => `src/dev/sample/${file}`))
  await top(page).getByRole('button', { name: '查看文件' }).first().waitFor()
}

it('a merchant fills a group, pairs its materials, and a talent gets one of them to publish', async ({ task }) => {
  // A second try doesn't mistake the group of the first for its own.
  const name = `冬日暖饮${task.result?.retryCount || ''}`
  const { page, errors, close } = await app.phoneOf(merchant)
  await page.goto('/pages_task/missionCenterHome/materialLibrary')
  await tap(page, '新建素材')
  await answer(page, '确定')
  await page.getByText('请输入新素材库名称').waitFor()
  await page.getByRole('dialog', { name: '商品名称' }).getByRole('textbox').fill(name)
  await answer(page, '确定')
  await top(page).locator('article', { hasText: name }).getByRole('button', { name: '查看详情' }).tap()

  await upload(page, '图片', ['wide.jpg', 'tall.jpg'])
  await upload(page, '视频', ['video.mp4'])
  await tab(page, '文案')
  for (const text of ['一杯热可可，正好是下雪天。', '围炉煮茶，等你来。']) {
    await tap(page, '新增')
    await top(page).getByPlaceholder('请输入内容').fill(text)
    await tap(page, '保存')
    await see(page, text)
  }

  // Each copy gets its view, and the group then shows what has come of it.
  for (const [text, kind] of [
    ['围炉煮茶', '视频'],
    ['一杯热可可', '图片'],
  ] as const) {
    // Each turn begins at the copies again, wherever confirming the pair before has led.
    await tab(page, '文案')
    await top(page).getByText(text).tap()
    await tap(page, '添加组合')
    await tab(page, kind)
    await top(page).getByRole('checkbox').first().tap()
    await tap(page, '确认组合')
    await see(page, '全部( ')
    await see(page, text)
  }
  // Two pairs were made and no task has used either of them yet.
  await see(page, '未使用( 2 )')
  await top(page).getByText('一杯热可可').tap()
  await tap(page, '修改名称')
  await page.getByRole('dialog', { name: '组合名称' }).getByRole('textbox').fill('下雪天')
  await answer(page, '确定')
  await see(page, '下雪天')
  await tap(page, '返回')
  await tap(page, '返回')
  await see(page, name)

  // The wizard offers the group, with two works more that are written on the way.
  await page.goto('/pages_task/missionCenterHome/index')
  await tap(page, '创建工作')
  await top(page).getByRole('radio', { name: '官宣/作品' }).tap()
  await top(page)
    .getByRole('button', { name: /^下一步/ })
    .tap()
  await top(page).getByText('新建工作').tap()
  await top(page)
    .getByRole('button', { name: /^下一步/ })
    .tap()
  await pickFirst(page, '平台类型')
  await tap(page, '编辑官宣要求')
  await pickFirst(page, '是否需要用户自己制作作品')
  await tap(page, '添加作品组合')
  await open(page, '素材类别')
  // The number is that of the works in the group, here the two pairs made above. With the two
  // written in the wizard it becomes 4.
  await page.getByText(`${name}（2）`).tap()
  await answer(page, '确定')
  // Saving without any content has to be refused and leave the form open, because the next steps
  // fill in that same form.
  await tap(page, '保存')
  await page.getByText('组合内容不能为空').waitFor()
  await top(page).getByPlaceholder('请认真填写').fill('热红酒，暖到心里。')
  await tap(page, '上传图片或视频')
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByText('上传视频', { exact: true }).last().tap(),
  ])
  // A second video begins a work of its own.
  await chooser.setFiles(Array(2).fill('src/dev/sample/video.mp4'))
  // Counting starts at zero, so this waits for the second button. Only when both videos have their
  // work is there a 组合二 to write a copy for.
  await top(page).getByRole('button', { name: '编辑图片或视频' }).nth(1).waitFor()
  await top(page).getByRole('textbox', { name: '组合二的文案' }).fill('姜枣茶，喝完就出门。')
  await tap(page, '保存')
  await open(page, '需要推荐分享的商品')
  await page.getByText(`${name}（4）`).waitFor()

  // A task hands out one of them, which stays with its talent when the group is gone.
  const { result: groups } = await app.backend.call(merchant, 'GET /materialModule/pageMaterialProducts', {
    pageNo: 1,
    pageSize: 9,
  })
  // The name is all the browser part knows of the group, while the calls need its id. It has to be
  // among the first nine records, or the next use of group throws.
  const group = groups.records.find((one) => one.name === name)!
  const form = announcement()
  // This changes the nested object in place, so the shallow copy made for work carries the group
  // along.
  Object.assign(form.announcement_requires_conrtent!, { commodity: group.name, commodity_id: group.id })
  const work = { ...form, employed_num: 1, is_register_review: 1, intention_key: newIntention() }
  const { result: taskId } = await app.backend.call(merchant, 'POST /task/info/save', work)
  await app.backend.call(agent, 'POST /customer/service/task/check', { id: taskId, version: 1, task_status: '20' })
  // Called twice: refused while the task still has its work to hand out, and accepted once the
  // talent has taken it.
  const remove = () => app.backend.call(merchant, 'POST /materialModule/delBatchMaterialProducts', { list: [group.id] })
  expect((await remove()).message).toContain('进行中的工作还需要这些作品组合')
  const { result: feedbackId } = await app.backend.call(talent, 'GET /user/tasks/updateUserApplicationStatus', {
    taskId,
    isDefaultResume: 1,
  })
  expect(await remove()).toMatchObject({ success: true })
  const { result: take } = await app.backend.call(talent, 'GET /user/tasks/findMyTaskInfo', { feedbackId: feedbackId! })
  // The copy expected is that of the pair made first, 围炉煮茶 with the video, and not one of those
  // from the wizard.
  expect(take.combination_info).toMatchObject({ type: 1, copywriting_content: '围炉煮茶，等你来。' })
  expect(errors).toEqual([])
  await close()
})
