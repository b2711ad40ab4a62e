import variant from '@jitl/quickjs-wasmfile-release-sync'
import { beforeAll, expect, it } from 'vitest'
import { isMainPath } from './address'
import { openSandbox, type Operations } from './sandbox'

let run: Awaited<ReturnType<typeof openSandbox>>
beforeAll(async () => {
  run = await openSandbox(variant)
})

const written: unknown[] = []
const operations: Operations = {
  setValue: (...given) => void written.push(given),
  getFromValue: () => ({ start: '2026-01-31', count: 2 }),
  '$Router.push': (...given) => void written.push(given),
}

// January 31 plus 2 days gives February 2, over the end of the month. The text 'null' counts as
// empty, so the push happens, and diff without a unit answers in days.
it('a script reads and writes the form, and counts with dates', () => {
  run(
    "var form = getFromValue('start'); setValue('end', moment(form.start).add(form.count).format('YYYY-MM-DD'))",
    operations,
  )
  run(
    "if (isEmpty('null')) $Router.push({ name: 'webView' }); return setValue('late', moment('2026-02-01').diff(moment('2026-01-30')))",
    operations,
  )
  expect(written).toEqual([['end', '2026-02-02'], [{ name: 'webView' }], ['late', 2]])
  expect(run("return ['姓名']", operations)).toEqual(['姓名'])
})

it('a script sees nothing but the language and its operations, and nothing of the run before', () => {
  // A run without operations gives the names of the bare language and the prelude; what the second
  // run has beyond them comes from its operations and its own script.
  const known = new Set(run('return Object.getOwnPropertyNames(globalThis)', {}) as string[])
  const given = run('globalThis.left = 1; return Object.getOwnPropertyNames(globalThis)', operations) as string[]
  expect(given.filter((name) => !known.has(name)).sort()).toEqual(['$Router', 'getFromValue', 'left', 'setValue'])
  const outside = [
    'window',
    'document',
    'fetch',
    'localStorage',
    'XMLHttpRequest',
    'WebSocket',
    'process',
    'require',
    'prepare',
    'left',
    'call',
  ]
  expect(run(`return ${JSON.stringify(outside)}.filter((name) => name in globalThis)`, operations)).toEqual([])
  // A function's constructor compiles new code, but inside the interpreter's own globals, so fetch
  // is an unknown name there too.
  expect(() => run("return setValue.constructor('return fetch')()", operations)).toThrow('fetch')
  expect(() => run("moment().constructor; return [].constructor.constructor('return document')()", operations)).toThrow(
    'document',
  )
})

it.each([
  ['has no end', 'for (;;);'],
  ['takes all memory', "var text = 'x'; for (;;) text += text"],
  ['keeps whatever it makes', "const all = []; for (;;) all.push('x'.repeat(1e5))"],
  ['sorts for ever', 'const all = Array.from({ length: 3e5 }, (_, at) => (at * 7919) % 1e5); for (;;) all.sort()'],
  ['calls itself for ever', '(function f() { f() })()'],
  ['does not compile', 'var = 1'],
])('a script that %s is stopped, and the next one runs', (_name, script) => {
  expect(() => run(script, operations)).toThrow()
  // The same sandbox has to answer again, which shows that the stopped run left nothing behind
  // that blocks it.
  expect(run('return 1 + 1', operations)).toBe(2)
})

// URL parsers read %2e%2e as two dots and a backslash as a slash, so these spellings climb out of
// a path just as /../ does.
it.each([
  ['/sys/office/list?type=1', true],
  ['https://elsewhere.test/x', false],
  ['//elsewhere.test/x', false],
  ['/../partner/x', false],
  ['/%2e%2e/partner/x', false],
  ['/a\\..\\..\\x', false],
  ['/tarvoPartner/public/x', false],
  ['sys/list', false],
])('of addresses for choices, %s leads to the main back end: %s', (address, allowed) => {
  expect(isMainPath(address)).toBe(allowed)
})
