import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { TestProjectInlineConfiguration } from 'vitest/config'

const clock = './scripts/testClock.mjs'
const folders = ['src', 'contract', 'backend', 'scripts']

/**
 * Replaces modules, draws in a document, or adds to the back end: the next file would find it changed. Or it looks at the
 * books alone: records that another file has loaded would write to owners who aren't there.
 */
const needsOwnProcess =
  /\bvi\.(mock|resetModules)\(|\bawait import\(|@vitest-environment|\b(endpoint|schema|asTimePasses|openDatabase)\(/

/** Loading the back end takes longer than most tests, so files share it where they can. */
export function unitTests(root: string): TestProjectInlineConfiguration[] {
  const files = folders.flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map((file) => join(folder, file)),
  )
  const alone = files.filter(
    (file) => file.endsWith('.test.ts') && needsOwnProcess.test(readFileSync(join(root, file), 'utf8')),
  )
  const together = {
    include: [`{${folders}}/**/*.test.ts`],
    exclude: alone,
    setupFiles: [clock, './scripts/tidyUp.ts'],
  }
  return [
    { extends: true, test: { name: 'alone', include: alone, setupFiles: clock } },
    { extends: true, test: { name: 'together', isolate: false, ...together } },
  ]
}
