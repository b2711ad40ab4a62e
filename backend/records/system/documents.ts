import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { compress } from 'hono/compress'
import { operator } from '../../../contract/operator'
import { app } from '../../core/app'
import { dist, pagePolicy } from '../../core/builtApp'
import { endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { setting } from '../../core/setting'

/** What the legal documents leave open. OPERATOR_NAME in the environment fills {{operatorName}}, and so on. */
const known: Record<string, string> = {
  operatorName: operator.name,
  operatorAddress: operator.address,
  operatorPhone: '400-000-2026',
  operatorEmail: 'service@tarvo.example',
  carrierOneName: '运营商一',
  carrierTwoName: '运营商二',
}
const variableOf = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter}`).toUpperCase()
const escaped = (value: string) => value.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`)

/** In the built app or, while it is being worked on, where the build takes them from. */
const folders = [dist, join(import.meta.dirname, '../../../public')]

function read(document: string) {
  const file = folders.map((folder) => join(folder, 'static/html', document)).find(existsSync)
  return (
    file &&
    readFileSync(file, 'utf8').replace(/{{(\w+)}}/g, (_, name: string) =>
      escaped(setting(variableOf(name), known[name] ?? '')),
    )
  )
}

app.get('/static/html/:document{\\w+\\.html}', compress(), (c, next) => {
  const document = read(c.req.param('document'))
  return document ? c.html(document, 200, pagePolicy) : next()
})

/** The agreements by the titles under which pages open them. */
const agreements = new Map([
  ['用户协议', 'userAgreement.html'],
  ['隐私协议', 'privacyPolicy.html'],
  ['任务中心入驻协议', 'merchantAgreement.html'],
])

/** What follows the heading, which the page shows as its own title. Links are good anywhere in the app, or gone. */
const contentOf = (document: string) =>
  document
    .slice(document.indexOf('</h1>') + '</h1>'.length, document.indexOf('</body>'))
    .replace(/<a href="">.*?<\/a>/gs, '')
    .replace(/href="(\w+\.html)"/g, 'href="/static/html/$1"')
    .trim()

endpoint('GET /commmon/public/agreement', { for: 'everybody' }, (_caller, sent) => {
  const title = text(sent.title)
  const document = read(agreements.get(title) ?? refuse('没有找到这份协议。')) ?? refuse('没有找到这份协议。')
  return { title, content: contentOf(document) }
})
