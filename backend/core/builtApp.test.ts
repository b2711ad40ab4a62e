/*
 * Serves a small made-up build from a temporary folder through a running back end and checks what
 * arrives over HTTP: status, text, caching, page policy and packing. The environment is set first,
 * then the modules are loaded, then the files are written and the back end starts. All tests share
 * that folder and back end, so a file one test adds stays visible to the next.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

/**
 * One level below the temporary folder, so that the kept builds can lie beside it and one removal
 * of the parent clears both.
 */
const dist = join(mkdtempSync(join(tmpdir(), 'tarvo-dist-')), 'dist')
vi.stubEnv('DIST_DIR', dist)
vi.stubEnv('OPERATOR_NAME', '甲 & <b>乙</b>')
/**
 * Loaded only after the stubs: `dist` is worked out once, while the module loads, and a static
 * import would run before them.
 */
const { startBackend } = await import('../testing')
const { keepBuildIn } = await import('./builtApp')

const script = 'console.log("Tarvo");'.repeat(200)
const files = {
  'index.html': '<title>Tarvo</title>',
  'assets/index-1a2b.js': script,
  'static/my/top.png': 'a picture',
  'static/first.png': 'a larger picture',
  'static/first.webp': 'the same',
  'favicon.svg': '<svg/>',
  'sw.js': 'const VERSION = 1',
  'static/html/agreement.html': '<p>{{operatorName}}</p>',
}

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  for (const [name, content] of Object.entries(files)) {
    mkdirSync(join(dist, name, '..'), { recursive: true })
    writeFileSync(join(dist, name), content)
  }
  backend = await startBackend()
})
afterAll(async () => {
  await backend.stop()
  rmSync(join(dist, '..'), { recursive: true })
})

test.each([
  ['/', 200, files['index.html'], 'no-cache'],
  ['/pages_mine/login/first?type=a.b', 200, files['index.html'], 'no-cache'],
  ['/assets/index-1a2b.js', 200, script, 'immutable'],
  ['/assets/index-gone.js', 404, 'Not found', ''],
  ['/sw.js', 200, files['sw.js'], 'no-cache'],
  ['/static/my/top.png', 200, 'a picture', 'max-age'],
  ['/static/first.png', 200, 'the same', 'max-age'],
  ['/favicon.svg', 200, files['favicon.svg'], 'max-age'],
  ['/files/upFiles/upload/attachment/static/my/top.png-original', 200, 'a picture', 'max-age'],
  ['/static/html/agreement.html', 200, '<p>甲 &#38; &#60;b&#62;乙&#60;/b&#62;</p>', ''],
])('%s answers %i', async (path, status, text, caching) => {
  const answer = await fetch(backend.url + path)
  expect([answer.status, await answer.text()]).toEqual([status, text])
  expect(answer.headers.get('Cache-Control') ?? '').toContain(caching)
  const isPage = answer.headers.get('Content-Type')?.startsWith('text/html')
  expect(answer.headers.get('Content-Security-Policy')?.includes("frame-ancestors 'self'")).toBe(isPage || undefined)
})

test('whoever has the app open while a new build comes still gets the files of theirs, for some days', async () => {
  const kept = join(dist, '../builds')
  const asked = async () =>
    Promise.all(['old', 'new'].map(async (name) => (await fetch(`${backend.url}/assets/page-${name}1.js`)).status))
  // Age is read from the files' modification times, so these are set back and the clock stays as
  // it is.
  const letDaysPass = (days: number) => {
    for (const file of readdirSync(kept).map((name) => join(kept, name))) {
      const then = new Date(statSync(file).mtimeMs - days * 86_400_000)
      utimesSync(file, then, then)
    }
  }
  writeFileSync(join(dist, 'assets/page-old1.js'), script)
  await keepBuildIn(kept)
  letDaysPass(30)
  rmSync(join(dist, 'assets/page-old1.js'))
  writeFileSync(join(dist, 'assets/page-new1.js'), script)
  // The old script is 30 days old here, yet the first round keeps it: it belongs to the latest
  // start, so it is marked as replaced a minute ago. Then it ages 8 days, under the limit of 14,
  // and at 16 it is removed.
  for (const [days, old] of [
    [0, 200],
    [8, 200],
    [8, 404],
  ] as const) {
    letDaysPass(days)
    await keepBuildIn(kept)
    expect(await asked()).toEqual([old, 200])
  }
  rmSync(kept, { recursive: true })
})

test('scripts arrive packed', async () => {
  const answer = await fetch(`${backend.url}/assets/index-1a2b.js`, { headers: { 'Accept-Encoding': 'gzip, br' } })
  expect(answer.headers.get('Content-Encoding')).toBe('br')
  // The script has 4200 characters, so a length below 100 shows that the header counts packed
  // bytes.
  expect(Number(answer.headers.get('Content-Length'))).toBeLessThan(100)
})
