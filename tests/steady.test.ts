/*
 * Opens pages as different people on an artificially slow line and adds up how far their content
 * shifts without being touched. The observer has to be installed before the page loads, and the
 * sum is read only once the network is quiet and no loading sign is left. A new page that loads
 * data late can be covered by a further row in the table.
 */
import { expect, it } from 'vitest'
import { db } from '../backend/core/database'
import { people, top, useApp } from './app'

const app = useApp()
const goods = 'productId=1780000000000030001'

/** How far things on the screen have moved by themselves, as browsers count it. */
const moved = `new PerformanceObserver((list) => {
  for (const { value } of list.getEntries()) window.moved = (window.moved ?? 0) + value
}).observe({ type: 'layout-shift', buffered: true })`

it.each<[keyof typeof people, string]>([
  ['talent', '/pages/tabBar/mineIndex'],
  ['merchant', '/pages_task/missionCenterHome/index'],
  ['partner', '/pages_circle/circleFriendDynamics?type=2'],
  ['newcomer', '/pages/tabBar/bossMyStore'],
  ['partner', '/pages/tabBar/mineIndex'],
  ['partner', '/pages/tabBar/message/index'],
  ['newcomer', '/pages/tabBar/message/index'],
  ['talent', '/pages_mine/vipLevel/index'],
  ['invited', '/pages_mine/subsidy/subsidy-info'],
  ['talent', '/pages_mine/school/schoolDetails?id='],
  ['partner', `/pages_mine/wechatDistribution/distributionDetail?${goods}`],
])('on a slow line nothing moves under the thumb of a %s: %s', async (who, path) => {
  const { page, close } = await app.phoneOf(people[who])
  await page.addInitScript(moved)
  // Data come late, and pictures later.
  await page.route(/\/(api|partner|stats)\//, (route) => setTimeout(() => void route.continue().catch(() => {}), 300))
  // A timer can fire after the page has closed; continue() then fails, and the empty catch keeps
  // this from becoming an unhandled rejection.
  await page.route(/\.(png|jpe?g)/, (route) => setTimeout(() => void route.continue().catch(() => {}), 600))
  // A path that ends in "=" gets the id of a course from the database appended; the others get an
  // empty string and stay as they are.
  const course = path.endsWith('=') ? db.one<{ id: string }>('SELECT id FROM courses')!.id : ''
  await page.goto(path + course, { waitUntil: 'networkidle' })
  await expect.poll(() => top(page).locator('.van-loading').count()).toBe(0)
  // Without any shift `window.moved` is never set, which counts as 0.
  expect(await page.evaluate('window.moved ?? 0')).toBeLessThan(0.02)
  await close()
})
