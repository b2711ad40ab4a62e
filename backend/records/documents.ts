/*
 * Serves the HTML documents of the build with their {{name}} gaps filled from settings, escaped
 * for HTML. A file that can't be read is left to the next handler.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { compress } from 'hono/compress'
import { app } from '../core/app'
import { dist } from '../core/builtApp'
import { setting } from '../core/setting'

/** What the legal documents leave open. OPERATOR_NAME in the environment fills {{operatorName}}, and so on. */
const known: Record<string, string> = {
  operatorName: '（运营者名称）',
  operatorAddress: '（运营者地址）',
  operatorPhone: '400-000-2026',
  operatorEmail: 'service@tarvo.example',
  carrierOneName: '运营商一',
  carrierTwoName: '运营商二',
}
/**
 * operatorName becomes operator_Name and then OPERATOR_NAME.
 */
const variableOf = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter}`).toUpperCase()
const escaped = (value: string) => value.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`)

app.get('/static/html/:document{\\w+\\.html}', compress(), async (c, next) => {
  const document = await readFile(join(dist, c.req.path), 'utf8').catch(() => undefined)
  if (document === undefined) return next()
  // A name with neither a setting nor a default here shows as '#'.
  const filled = document.replace(/{{(\w+)}}/g, (_, name: string) =>
    escaped(setting(variableOf(name), known[name] ?? '#')),
  )
  return c.html(filled)
})
