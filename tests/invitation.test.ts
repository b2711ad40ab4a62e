import { expect, it } from 'vitest'
import { taskTypes } from '../contract/tasks/tasks'
import { playedWork } from '../backend/testing/playedWork'
import { arrive, people, see, tap, top, useApp } from './app'

const app = useApp()
const { publish, accepted } = playedWork(() => app.backend)

it('a friend who was sent a link counts for the work, however late and whichever way they register', async () => {
  const taskId = await publish({
    task_type: taskTypes.invitation,
    do_you_want_to_invite_tasks: 1,
    share_link: JSON.stringify([{ src: 'www.example.com/join' }, { src: 'www.example.com/gifts' }]),
    minimum_wage: '5',
  })
  const feedbackId = await accepted(people.partner, taskId)
  const { page, errors, close } = await app.phoneOf(people.partner)
  await page.addInitScript(() => {
    navigator.share = async (sent) => localStorage.setItem('shared', sent!.url!)
  })
  const open = () => page.goto(`/pages_dodadev/myTasks/detailsnew?taskId=${taskId}&feedbackId=${feedbackId}`)
  await open()
  await see(page, '第二条：www.example.com/gifts')
  await top(page).getByRole('button', { name: '微信' }).first().tap()
  const link = await page.evaluate(() => localStorage.getItem('shared')!)

  const friend = await app.newPhone()
  await friend.page.goto(link)
  await see(friend.page, '好友邀请您加入')
  // Not now. Days later the app is opened by itself.
  await friend.page.goto('/pages_mine/login/first')
  await tap(friend.page, '手机号登录')
  await friend.page.getByPlaceholder('本机号码').fill('13900000011')
  await friend.page.getByRole('checkbox', { name: '我已阅读并同意', exact: true }).check()
  await friend.page.getByRole('button', { name: '本机号码一键登录' }).tap()
  await tap(friend.page, '注册并登录')
  await arrive(friend.page, '/pages/tabBar/message/index')

  await open()
  await top(page)
    .getByText(/邀请成功：\s*1\s*人/)
    .waitFor()
  expect([...errors, ...friend.errors]).toEqual([])
  await friend.close()
  await close()
})
