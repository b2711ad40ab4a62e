/*
 * Serves a tiny foreign page from a local HTTP server and opens it in an iframe through the app's
 * web view page, then opens one of the app's static pages the same way. The foreign page must run
 * and be named by its host, while the app's own page must be framed without its origin.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, it } from 'vitest'
import { people, top, useApp } from './app'

const app = useApp()
const site = createServer((_request, response) => {
  response.setHeader('Content-Type', 'text/html')
  // Reading localStorage throws in a frame sandboxed without allow-same-origin, so the text
  // "visited 1" appears only if both scripts and storage work there.
  response.end("<script>localStorage.visits = 1; document.write('visited ' + localStorage.visits)</script>")
}).listen(0)
afterAll(() => void site.close())

it('a foreign site works and is named, and a page of the app’s own origin stays shut off', async () => {
  const { page, close } = await app.phoneOf(people.talent)
  const host = `127.0.0.1:${(site.address() as AddressInfo).port}`
  const open = (url: string) => page.goto(`/components/webview/index?url=${encodeURIComponent(url)}`)
  const frame = () => top(page).locator('iframe')

  await open(`http://${host}/`)
  await page.frameLocator('iframe').getByText('visited 1').waitFor()
  await top(page).getByRole('heading', { name: host }).waitFor()

  await open('/static/html/agreement.html')
  await frame().waitFor()
  expect(await frame().getAttribute('sandbox')).not.toContain('allow-same-origin')
  await close()
})
