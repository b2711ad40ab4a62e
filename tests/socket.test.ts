/*
 * Follows the app's websocket in a real page: opened, greeted over, used for news, cut, opened
 * again and given up at logout. The test sits between page and server, so it can count connections
 * in `lines`, read the page's messages in `sent` and cut a line itself. Both lists grow through
 * the whole test, so the counts include what came before.
 */
import type { WebSocketRoute } from 'playwright-core'
import { expect, it } from 'vitest'
import type { App } from 'vue'
import { tell } from '../backend/records/system/socket'
import { people, useApp } from './app'

const app = useApp()
const reconnection = 3_000

it('keeps one line to the back end until the user leaves, and hears there that the user has changed', async () => {
  const { page, errors, close } = await app.phoneOf(people.talent)
  const lines: WebSocketRoute[] = []
  const sent: string[] = []
  await page.routeWebSocket(/\/websocket\//, (line) => {
    lines.push(line)
    const server = line.connectToServer()
    // With a handler here, the page's messages no longer pass by themselves, so they are sent on
    // by hand.
    line.onMessage((message) => {
      sent.push(`${message}`)
      server.send(message)
    })
  })
  await page.goto('/pages/tabBar/mineIndex')
  const store = <Result>(use: string) =>
    page.evaluate<Result>(
      `(($store) => ${use})(document.getElementById('app').__vue_app__.config.globalProperties.$store)`,
    )
  type Store = App['config']['globalProperties']['$store']

  await store('$store.websocket.onSocketOpen()')
  // A second call must open nothing: a second line here would make the final count 3 instead of 2.
  await store('$store.websocket.onSocketOpen()')
  await expect.poll(() => sent, { timeout: 8000 }).toEqual([`{"type":"心跳","userUid":"${people.talent.id}"}`])
  tell(people.talent.id, { code: 101, result: { realname: '新名字' } })
  await expect
    .poll(() => store<Store['userInfo']>('$store.userInfo'))
    .toMatchObject({ id: people.talent.id, realname: '新名字' })

  await lines[0]!.close()
  await expect.poll(() => lines.length, { timeout: 2 * reconnection }).toBe(2)
  await store('$store.Logout()')
  // Waits 3.5 s, longer than the 3 s of `reconnection`, so that a line opened again after logout
  // would be counted.
  await page.waitForTimeout(reconnection + 500)
  expect(lines).toHaveLength(2)
  expect(errors).toEqual([])
  await close()
})
