/*
 * Runs `keepUp` in a process of its own with small scripts in place of the back end, and compares
 * its exit code and all it printed.
 */
import { execFile } from 'node:child_process'
import { expect, test } from 'vitest'

/** How `keepUp` ends, and what it has said, with a back end that runs this script. */
const run = (script: string) =>
  new Promise<{ code: unknown; lines: string }>((resolve) => {
    const keep = `import('./scripts/keepUp.mjs').then(({ keepUp }) => keepUp(['-e', ${JSON.stringify(script)}]))`
    execFile(process.execPath, ['-e', keep], (error, out, lines) =>
      resolve({ code: error?.code ?? 0, lines: out + lines }),
    )
  })

test('a back end that was up comes back, later each time, and one that can’t start ends with its reason', async () => {
  const place = `/tmp/tarvo-runs-${process.pid}`
  // Each start adds one x to the file. At lengths 1 and 2 it reports that it is up, and kills
  // itself only once that message is sent; at 3 it removes the file and exits with 0.
  const dies = `const { appendFileSync, readFileSync, rmSync } = require('fs')
    appendFileSync('${place}', 'x')
    if (readFileSync('${place}').length === 3) process.exit(rmSync('${place}'))
    process.send('up', () => process.kill(process.pid, 'SIGKILL'))`
  const [mortal, stuck] = await Promise.all([run(dies), run("console.log('Port 80 is in use.'); process.exit(1)")])
  const again = (seconds: number) => `The back end has ended unexpectedly. It starts again in ${seconds} s.\n`
  expect(mortal).toEqual({ code: 0, lines: again(1) + again(2) })
  expect(stuck).toEqual({ code: 1, lines: 'Port 80 is in use.\n' })
})
